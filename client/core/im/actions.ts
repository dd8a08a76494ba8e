import { type ZodType, z } from 'zod'
import {
  type ConversationSummary,
  ImAction,
  type ImFileTransfer,
  type ImGroupJoin,
  type ImGroupMemberPage,
  type ImMessageListPage,
  type ImSentMessage,
} from './vocabulary'

interface ActionRules<Sent, Received, Answer> {
  /** Without a schema the action takes no payload, and one that comes is ignored. */
  payload?: ZodType<Received, Sent>
  /** Exists for the compiler only. */
  answers?: Answer
}

const answering =
  <Answer>() =>
  <Sent = undefined, Received = Sent>(
    payload?: ZodType<Received, Sent>,
  ): ActionRules<Sent, Received, Answer> => ({ payload })

/** For actions whose answer says no more than that they are done. */
const act = answering<void>()
const join = answering<ImGroupJoin>()
const send = answering<ImSentMessage>()

const id = z.string().trim().min(1)
const group = z.object({ groupID: id })
const cloudCustomData = z.string().max(1024).optional()
const disablePush = z.boolean().optional()
const toPeer = z.object({ userID: id, cloudCustomData })
const toGroup = group.extend({ cloudCustomData, disablePush })
const text = { text: z.string() }
const face = { index: z.int().min(1).max(255), data: z.string().min(1).max(4096) }
const file = {
  localMessageId: z.string().min(1).optional(),
  file: z.object({
    name: z.string(),
    type: z.string(),
    bytes: z.custom<ImFileTransfer['bytes']>(ArrayBuffer.isView),
  }),
}
/** In seconds. */
const video = { ...file, duration: z.number().min(1) }
/** In milliseconds. */
const audio = { ...file, duration: z.number().min(1000) }
const conversation = z.object({ conversationKey: id })
const inConversation = z.object({ conversationType: z.enum(['C2C', 'GROUP']), conversationId: id })

/**
 * All that pages can ask of the IM host. Only the host imports the table itself: for the pages the
 * types are enough, which keeps the schemas out of their start.
 */
export const imActions = {
  [ImAction.LOGIN]: answering<{ userId: string }>()(
    z.object({
      sdk_app_id: z.number(),
      user_id: z.string().min(1),
      user_sig: z.string().min(1),
      expire_at: z.number().optional().catch(undefined),
    }),
  ),
  [ImAction.LOGOUT]: act(),
  [ImAction.UPDATE_MY_PROFILE]: act(
    z.object({ nick: z.string().trim().optional(), avatar: z.string().trim().optional() }),
  ),

  [ImAction.JOIN_GROUP]: join(group),
  [ImAction.JOIN_PUBLIC_GROUP]: join(group),
  [ImAction.QUIT_GROUP]: act(group),
  [ImAction.GET_GROUP_MEMBER_LIST]: answering<ImGroupMemberPage>()(
    group.extend({
      count: z.int().min(1).max(100).optional(),
      offset: z.union([z.int().min(0), z.string()]).optional(),
    }),
  ),

  [ImAction.SEND_GROUP_TEXT]: send(toGroup.extend(text)),
  [ImAction.SEND_GROUP_TEXT_AT]: send(
    toGroup.extend({ ...text, atUserList: z.array(z.string()).optional() }),
  ),
  [ImAction.SEND_C2C_TEXT]: send(toPeer.extend(text)),
  [ImAction.SEND_GROUP_FACE]: send(toGroup.extend(face)),
  [ImAction.SEND_C2C_FACE]: send(toPeer.extend(face)),
  [ImAction.SEND_GROUP_IMAGE]: send(toGroup.extend(file)),
  [ImAction.SEND_C2C_IMAGE]: send(toPeer.extend(file)),
  [ImAction.SEND_GROUP_VIDEO]: send(toGroup.extend(video)),
  [ImAction.SEND_C2C_VIDEO]: send(toPeer.extend(video)),
  [ImAction.SEND_GROUP_AUDIO]: send(toGroup.extend(audio)),
  [ImAction.SEND_C2C_AUDIO]: send(toPeer.extend(audio)),
  [ImAction.SEND_GROUP_CUSTOM]: act(group.extend({ disablePush, data: z.string().min(1) })),

  [ImAction.GET_MESSAGE_LIST]: answering<ImMessageListPage>()(
    inConversation.extend({
      nextReqMessageID: z.string().trim().optional(),
      count: z.int().min(1).max(50).optional(),
    }),
  ),
  [ImAction.REVOKE_MESSAGE]: act(inConversation.extend({ messageID: id })),
  [ImAction.DELETE_MESSAGE]: act(inConversation.extend({ messageIDList: z.array(id).min(1) })),

  [ImAction.GET_CONVERSATION_LIST]: answering<{ list: ConversationSummary[] }>()(),
  [ImAction.SET_MESSAGE_READ]: act(conversation),
  [ImAction.PIN_CONVERSATION]: act(conversation.extend({ isPinned: z.boolean() })),
  [ImAction.SET_MESSAGE_REMIND_TYPE]: act(conversation.extend({ messageRemindType: z.number() })),
  [ImAction.DELETE_CONVERSATION]: act(
    conversation.extend({ clearHistoryMessage: z.boolean().default(true) }),
  ),
}

type Actions = typeof imActions
export type ImActionName = keyof Actions

/** What a page sends with an action. */
export type ImPayload<Name extends ImActionName> =
  Actions[Name] extends ActionRules<infer Sent, infer _Received, infer _Answer> ? Sent : never
/** The same as the IM host's handler gets it: checked, trimmed, with its defaults. */
export type ImCheckedPayload<Name extends ImActionName> =
  Actions[Name] extends ActionRules<infer _Sent, infer Received, infer _Answer> ? Received : never
/** What follows the action's name in a call. */
export type ImSent<Name extends ImActionName> =
  undefined extends ImPayload<Name> ? [] : [payload: ImPayload<Name>]
export type ImAnswer<Name extends ImActionName> =
  Actions[Name] extends ActionRules<infer _Sent, infer _Received, infer Answer> ? Answer : never
