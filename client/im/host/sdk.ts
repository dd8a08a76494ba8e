import { type create, GROUP_TYPE } from 'im-sdk'

type Sdk = ReturnType<typeof create>

/** Releases of the SDK differ in these. */
type Optional =
  | 'createTextAtMessage'
  | 'createFaceMessage'
  | 'createImageMessage'
  | 'createVideoMessage'
  | 'createAudioMessage'
  | 'createCustomMessage'
  | 'getGroupMemberList'
  | 'deleteMessage'
  | 'pinConversation'
  | 'setMessageRemindType'
  | 'deleteConversation'

export type ImSdk = Omit<Sdk, Optional> &
  Partial<Pick<Sdk, Optional>> & {
    updateMyProfile?: (profile: { nick?: string; avatar?: string }) => Promise<unknown>
  }

/** The SDK's own name for each kind of group. */
export const ImGroupType = GROUP_TYPE

export { CONVERSATION_TYPE, create, EVENT, REMIND_TYPE } from 'im-sdk'

/** The SDK with an operation that its release may lack. */
export function offering<Name extends Optional>(
  sdk: ImSdk,
  operation: Name,
  what: string,
): ImSdk & Required<Pick<ImSdk, Name>> {
  if (!sdk[operation]) throw new Error(`当前 IM SDK 不支持${what}`)
  return sdk as ImSdk & Required<Pick<ImSdk, Name>>
}
