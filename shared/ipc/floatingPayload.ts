/*
 * Schemas for what a floating window is opened with and updated with, and the types inferred from
 * them. Opening and the later member push share one member list, so both keep the same limit and
 * the same member shape.
 */
import { z } from 'zod'

/**
 * Checks without trimming: ' a ' passes and keeps its blanks.
 */
const notBlank = z.string().refine((text) => text.trim() !== '')
/**
 * Zero and negative numbers are refused, but fractions such as 1.5 pass.
 */
const positive = z.number().positive()
/** A blank text counts as none. */
const trimmed = z
  .string()
  .transform((text) => text.trim() || undefined)
  .optional()
const idText = z.union([z.string(), z.number()])

/** Further fields of a member travel with it. */
const floatingMember = z.looseObject({
  id: notBlank,
  name: notBlank,
  role: z.string(),
  uid: idText.optional(),
  customId: idText.optional(),
  ownerUid: idText.optional(),
  imUid: z.string().optional(),
  imUserId: z.string().optional(),
  userId: z.string().optional(),
  avatar: z.string().optional(),
  roleLevel: z.number().optional(),
  micPosition: z.number().optional(),
  onMic: z.boolean().optional(),
  isDev: z.boolean().optional(),
})

/**
 * A list of 201 members is not shortened: it makes the whole payload invalid, so a sender has to
 * cut it first.
 */
export const mostFloatingMembers = 200
const members = z.array(floatingMember).max(mostFloatingMembers)
const floatingHostDisplay = z.object({ coverImageUrl: z.string(), title: z.string() })
const floatingReturnTarget = z.object({
  kind: z.enum(['club-channel', 'order-room-home']),
  clubId: z.number().optional(),
  orderRoomId: z.number().optional(),
  orderNo: z.string().optional(),
})

/**
 * Further fields at this level are dropped, unlike those of a member. A subtitle of blanks becomes
 * undefined, whereas such a title refuses the payload.
 */
export const floatingOpenPayload = z.object({
  kind: z.enum(['voice', 'orderRoom']),
  title: z.string().trim().min(1),
  subtitle: trimmed,
  roomId: positive.optional(),
  roomName: trimmed,
  clubId: positive.optional(),
  members: members.optional(),
  activate: z.boolean().optional(),
  display: floatingHostDisplay.optional(),
  returnTarget: floatingReturnTarget.optional(),
})

export const floatingMembersPush = z.object({ roomId: positive, members })
export const floatingChannelRequest = z.object({ clubId: positive })

export type FloatingMember = z.infer<typeof floatingMember>
export type FloatingHostDisplay = z.infer<typeof floatingHostDisplay>
export type FloatingReturnTarget = z.infer<typeof floatingReturnTarget>
export type FloatingOpenPayload = z.infer<typeof floatingOpenPayload>
export type FloatingMembersPush = z.infer<typeof floatingMembersPush>

/**
 * Room, name, club and members are required here though optional in the open payload, so a session
 * can't be a plain copy of one.
 */
export interface FloatingSession {
  kind: FloatingOpenPayload['kind']
  roomId: number
  roomName: string
  clubId: number
  members: FloatingMember[]
  display?: FloatingHostDisplay
  returnTarget?: FloatingReturnTarget
}

/**
 * Only `open` is certain, and the members and the room name are left out.
 */
export type FloatingHostState = { open: boolean } & Partial<
  Pick<FloatingSession, 'kind' | 'roomId' | 'clubId' | 'display' | 'returnTarget'>
>
