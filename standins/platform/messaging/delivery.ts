import { written } from '../api/manners'
import type { World } from '../world'
import { addMessage, audienceOf, conversationsOf, viewOf } from './conversations'
import type { Message } from './records'

export const tellConversations = (world: World, userIds: string[]): void =>
  world.clients.push(userIds, 'CONVERSATION_LIST_UPDATED', (id) => conversationsOf(world, id))

/** A message reaches everybody but its sender, whose client knows it already. */
export function deliver(world: World, message: Message): void {
  const audience = audienceOf(world, message)
  const others = audience.filter((id) => id !== message.from)
  world.clients.push(others, 'MESSAGE_RECEIVED', (userId) => [viewOf(world, message, userId)])
  tellConversations(world, audience)
}

/** The one who does it knows already. */
export function revoke(world: World, message: Message, userId: string): void {
  message.isRevoked = true
  const audience = audienceOf(world, message)
  const others = audience.filter((id) => id !== userId)
  world.clients.push(others, 'MESSAGE_REVOKED', (id) => [viewOf(world, message, id)])
  tellConversations(world, audience)
}

interface PlatformMessage {
  /** Either a user or a messaging group. */
  uid?: number
  group?: string
  from?: string
  text?: string
  /** Its text is what lists show of it. */
  signal?: object
}

/** Writes as the platform: signals into rooms and halls, notices to users. */
export function post(world: World, message: PlatformMessage): void {
  const { uid, group, text, signal, from = group ? 'administrator' : 't_9000002' } = message
  const content = signal
    ? {
        type: 'TIMCustomElem',
        payload: { data: JSON.stringify(message.from ? signal : written(world, signal)), text },
      }
    : { type: 'TIMTextElem', payload: { text } }
  const target = group
    ? { conversationType: 'GROUP' as const, to: group }
    : { conversationType: 'C2C' as const, to: `t_${uid}` }
  deliver(world, addMessage(world, from, { ...target, ...content }))
}
