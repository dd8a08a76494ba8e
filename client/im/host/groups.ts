import { readText, trimmedText } from '@/client/core/api/readers'
import type { ImCheckedPayload } from '@/client/core/im/actions'
import type { ImGroupJoin, ImGroupMember, ImGroupMemberPage } from '@/client/core/im/vocabulary'
import { isRecord } from '@/shared/utils/isRecord'
import type { HostSession } from './HostSession'
import { ImGroupType, offering } from './sdk'

const alreadyMember = 10013

interface Group {
  groupID: string
}

async function join(session: HostSession, group: Group, type: string): Promise<ImGroupJoin> {
  try {
    await session.loggedInSdk.joinGroup({ ...group, type })
  } catch (error) {
    if (!isRecord(error) || error.code !== alreadyMember) throw error
    return { ok: true, alreadyJoined: true }
  }
  return { ok: true, alreadyJoined: false }
}

export const joinChatRoom = (session: HostSession, group: Group): Promise<ImGroupJoin> =>
  join(session, group, ImGroupType.AVCHATROOM)

export async function joinPublicGroup(session: HostSession, group: Group): Promise<ImGroupJoin> {
  const joined = await join(session, group, ImGroupType.PUBLIC)
  session.publicGroups.add(group.groupID)
  return joined
}

/** Whoever leaves a room has left it, whatever the service says. */
export async function quitGroup(session: HostSession, { groupID }: Group): Promise<void> {
  try {
    await session.loggedInSdk.quitGroup(groupID)
  } catch {
    // Not logged in, no member, no connection: the user is out all the same.
  }
  session.publicGroups.delete(groupID)
}

export async function listMembers(
  session: HostSession,
  query: ImCheckedPayload<'getGroupMemberList'>,
): Promise<ImGroupMemberPage> {
  const sdk = offering(session.loggedInSdk, 'getGroupMemberList', '获取群成员')
  const { data } = await sdk.getGroupMemberList({ ...query, count: query.count ?? 100 })
  const members = data.memberList.filter(isRecord).map(readMember)
  return { memberList: members.filter(({ userID }) => userID), offset: data.offset }
}

function readMember(member: Record<string, unknown>): ImGroupMember {
  return {
    userID: trimmedText(member.userID),
    nick: readText(member.nick),
    nameCard: readText(member.nameCard),
    avatar: readText(member.avatar),
    role: readText(member.role),
  }
}
