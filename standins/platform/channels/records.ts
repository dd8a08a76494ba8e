/**
 * Channels sit inside their group and carry no club id, so a channel's club is found through its
 * group.
 */
interface ChannelGroup {
  id: number
  club_id: number
  name: string
  sort: number
  channels: Channel[]
}

interface Channel {
  id: number
  name: string
  /** 1 reception (text), 2 voice. */
  type: number
  is_private: number
  is_default: number
  max_count: number
  sort: number
  /**
   * Key into the world's rooms; 0 if the channel was seeded without a room.
   */
  room_id: number
}

export const initialChannels = () => ({ channelGroups: [] as ChannelGroup[] })
