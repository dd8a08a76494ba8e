/*
 * Follows the caret to find a half-written mention, and offers the members that match it. Each
 * selection change in the document reads the text before the caret again; the query found there
 * drives the computed list, and a new query puts the selection back to the first entry. Inserting
 * replaces the "@" and the query with the mention's HTML.
 */
import { useEventListener } from '@vueuse/core'
import { computed, type Ref, ref } from 'vue'
import { IM_SYSTEM_ID, memberImUserId } from '@/client/core/im/ids'
import { identityKeySet, matchesIdentity } from '@/client/core/im/roomIdentity'
import type { RoomMemberView } from '../model/chatTypes'
import { insertAtCaret, moveCaretToEnd, selectBeforeCaret, textBeforeCaret } from './editorCaret'
import { mentionHtml } from './editorText'

export const allMembersMentionEntry: RoomMemberView = {
  id: IM_SYSTEM_ID,
  name: '所有人',
  presence: 'online',
  role: '',
  avatar: '',
}

interface Candidates {
  members: readonly RoomMemberView[]
  selfMemberIds: readonly string[]
  /** Everybody can be mentioned at once. */
  canManageRoom?: boolean
}

const mostMembers = 7

/** Offers members to mention while the caret stands behind "@" and the beginning of a name. */
export function useMentionPicker(
  editor: Readonly<Ref<HTMLElement | null>>,
  candidates: Readonly<Candidates>,
) {
  /** What is written behind "@". */
  const query = ref<string>()
  const mentionSelectedIndex = ref(0)

  function updateMentionQuery(): void {
    const written = (editor.value && textBeforeCaret(editor.value)) ?? ''
    const found = /(?:^|\s)@([\w\u4e00-\u9fa5-]*)$/.exec(written)?.[1]
    // Caret events that leave the query as it was must not reset the selected entry.
    if (found === query.value) return
    query.value = found
    mentionSelectedIndex.value = 0
  }
  useEventListener(document, 'selectionchange', updateMentionQuery)

  const mentionItems = computed(() => {
    if (query.value === undefined) return []
    const wanted = query.value.toLowerCase()
    const { members, selfMemberIds, canManageRoom } = candidates
    // The user's own entry is removed before the cut to seven, so it takes no place from others.
    const self = identityKeySet(selfMemberIds)
    const found = members
      .filter(({ name, id }) => [name, id].some((text) => text.toLowerCase().includes(wanted)))
      .filter((member) => !matchesIdentity(member, self))
      .slice(0, mostMembers)
    // The entry for everybody comes on top of the seven, and also shows for a bare "@".
    const isForAll = canManageRoom && allMembersMentionEntry.name.includes(wanted)
    return isForAll ? [allMembersMentionEntry, ...found] : found
  })

  function moveMentionSelection(step: 1 | -1): void {
    const { length } = mentionItems.value
    // Adding the length wraps upwards: of 3 entries, index 0 with step -1 gives 2.
    mentionSelectedIndex.value = (mentionSelectedIndex.value + step + length) % length
  }

  /** In place of what is written behind "@", else at the end. */
  function insertMention(member: RoomMemberView): void {
    if (!editor.value) return
    // Read afresh, because the selection below relies on the query matching what now stands before
    // the caret.
    updateMentionQuery()
    // One more than the query's length takes in the "@": for "An", three characters are replaced.
    if (query.value === undefined) moveCaretToEnd(editor.value)
    else selectBeforeCaret(query.value.length + 1)
    const mention = mentionHtml(memberImUserId(member), `@${member.name}`)
    // The no-break space tells readers where a name of several words ends.
    insertAtCaret(editor.value, `${mention}&nbsp;`)
  }

  return {
    mentionItems,
    mentionSelectedIndex,
    updateMentionQuery,
    moveMentionSelection,
    insertMention,
  }
}
