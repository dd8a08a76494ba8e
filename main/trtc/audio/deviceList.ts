import type { AudioDevice } from '@/shared/ipc/TrtcIpc'

type Members = Record<string, unknown>

const isObject = (value: unknown): value is Members => typeof value === 'object' && value !== null

const call = (owner: Members, name: string, ...args: unknown[]) =>
  (owner[name] as (...args: unknown[]) => unknown)(...args)

/** Versions of the SDK answer with a list, or with a collection that is asked item by item. */
function entriesOf(answer: unknown): unknown[] {
  if (Array.isArray(answer)) return answer
  if (!isObject(answer)) return []
  const counter = ['getCount', 'getDeviceCount', 'count', 'size'].find((name) =>
    ['function', 'number'].includes(typeof answer[name]),
  )
  const getter = ['getDevice', 'getDeviceInfo', 'getDeviceByIndex', 'item'].find(
    (name) => typeof answer[name] === 'function',
  )
  if (!counter || !getter) return []
  const count = typeof answer[counter] === 'function' ? call(answer, counter) : answer[counter]
  const length = Math.max(0, Math.floor(Number(count)) || 0)
  return Array.from({ length }, (_, index) => call(answer, getter, index))
}

/** The first field that says something; some versions want to be asked. */
export function pickDeviceField(entry: unknown, fields: string[]): string {
  if (!isObject(entry)) return ''
  for (const field of fields) {
    const value = typeof entry[field] === 'function' ? call(entry, field) : entry[field]
    if (typeof value === 'string' || typeof value === 'number') return String(value).trim()
  }
  return ''
}

const idFields = ['deviceId', 'device_id', 'id', 'deviceID']
const nameFields = ['deviceName', 'device_name', 'name', 'deviceNameUTF8']

export const normalizeAudioDevices = (answer: unknown): AudioDevice[] =>
  entriesOf(answer)
    .map((entry, position) => ({
      deviceId: pickDeviceField(entry, idFields),
      deviceName: pickDeviceField(entry, nameFields) || `设备 ${position + 1}`,
    }))
    .filter(({ deviceId }) => deviceId)
