/*
 * Turns a raw statistics record of the SDK into an object with fixed field names.
 * normalizeTrtcStatistics finds where the figures lie and sends each stream record through
 * readStream, and both use positive for losses, sizes and rates. The exported types are derived
 * from what these functions return, so a changed field changes the types as well.
 */
import { isRecord, pickNumber, pickString, type SdkRecord } from './sdk/callbackRecord'

export type TrtcStreamStatistics = ReturnType<typeof readStream>
export type TrtcStatistics = ReturnType<typeof normalizeTrtcStatistics>

/** Versions of the SDK differ in their fields' names. */
export function normalizeTrtcStatistics(record: SdkRecord) {
  // The figures may be nested under statistics or lie in the record itself.
  const statistics = isRecord(record.statistics) ? record.statistics : record
  // A negative value counts as unknown and gives way to the gateway's: with only gateway_rtt 42.6,
  // the result is 43.
  const rtt = pickNumber(statistics, ['rtt', 'RTT'], -1)
  // The first array found wins, even an empty one, and the inner record is searched before the
  // outer. Entries that are no records are dropped.
  const streams = (...fields: string[]) =>
    [statistics, record]
      .flatMap((place) => fields.map((field) => place[field]))
      .find(Array.isArray)
      ?.filter(isRecord)
      .map(readStream) ?? []
  return {
    /** Milliseconds; -1 when unknown. */
    rtt: Math.round(rtt < 0 ? pickNumber(statistics, ['gatewayRtt', 'gateway_rtt'], -1) : rtt),
    upLoss: positive(statistics, 'upLoss', 'up_loss'),
    downLoss: positive(statistics, 'downLoss', 'down_loss'),
    localStreams: streams('localStatisticsArray', 'localStatistics'),
    remoteStreams: streams('remoteStatisticsArray', 'remoteStatistics'),
  }
}

const readStream = (stream: SdkRecord) => ({
  userId: pickString(stream, ['userId', 'user_id']),
  /** -1 when the SDK names none. */
  streamType: pickNumber(stream, ['streamType', 'stream_type'], -1),
  width: positive(stream, 'width'),
  height: positive(stream, 'height'),
  frameRate: positive(stream, 'frameRate', 'frame_rate'),
  videoBitrate: positive(stream, 'videoBitrate', 'video_bitrate'),
  videoPacketLoss: positive(stream, 'videoPacketLoss', 'video_packet_loss'),
  remoteNetworkUplinkLoss: positive(
    stream,
    'remoteNetworkUplinkLoss',
    'remote_network_uplink_loss',
  ),
  remoteNetworkRtt: positive(stream, 'remoteNetworkRTT', 'remoteNetworkRtt', 'remote_network_rtt'),
  videoBlockRate: positive(stream, 'videoBlockRate', 'video_block_rate'),
})

/**
 * A missing or negative figure becomes 0, so callers can't tell unknown from none.
 */
const positive = (record: SdkRecord, ...fields: string[]) =>
  Math.max(0, pickNumber(record, fields, 0))
