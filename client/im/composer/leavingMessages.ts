/** What has left the composers of this page and isn't answered yet; each tells whether it arrived. */
const leaving = new Set<Promise<boolean>>()

export function followMessage(sending: Promise<boolean>): Promise<boolean> {
  leaving.add(sending)
  void sending.then(() => leaving.delete(sending))
  return sending
}

export const isAnyLeaving = (): boolean => leaving.size > 0

/** Whether all of them have arrived, once that is known. */
export const haveAllArrived = async (): Promise<boolean> =>
  (await Promise.all(leaving)).every(Boolean)
