import { afterLostAnswer } from '@/client/core/http/afterLostAnswer'

/** For a request whose outcome the server tells the order's room too, perhaps a moment later. */
export const onceHeardInRoom = (isHeard: () => boolean) =>
  afterLostAnswer(async () => {
    // A look that fails is repeated for a while.
    if (!isHeard()) throw new Error('The room has not heard of it')
    return true
  })
