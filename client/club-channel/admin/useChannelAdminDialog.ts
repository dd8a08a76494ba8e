import { computed, type Ref, ref, shallowRef } from 'vue'
import { afterLostAnswer } from '@/client/core/http/afterLostAnswer'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import type { ChannelEntry, ChannelGroup } from '@/client/voice/members/channels'
import {
  createClubChannel,
  createClubChannelGroup,
  deleteClubChannel,
  deleteClubChannelGroup,
  updateClubChannel,
  updateClubChannelGroup,
} from '../channelApi'

const titles = {
  createGroup: '创建频道分组',
  editGroup: '编辑频道分组',
  createChannel: '创建频道',
  editChannel: '编辑频道',
}
type ChannelAdminMode = keyof typeof titles

type ChannelDeleteTarget =
  { type: 'group'; group: ChannelGroup } | { type: 'channel'; channel: ChannelEntry }

type ChannelAdminForm = typeof channelAdminFormDefaults
/** What the fields of the dialog hold. */
const channelAdminFormDefaults = {
  name: '',
  /** 1 text channel, 2 voice channel. */
  type: '2',
  isPrivate: '0',
  password: '',
  sort: undefined as number | undefined,
}

interface ChannelAdminOptions {
  getClubId: () => number
  /** As they were read last. */
  groups: Readonly<Ref<readonly ChannelGroup[]>>
  canManageChannel: Readonly<Ref<boolean>>
  /** Reads the channels anew. */
  onUpdated: () => Promise<unknown>
}

const silent = { silent: true }

/** Makes, changes and deletes the groups and channels of a club. */
export function useChannelAdminDialog({
  getClubId,
  groups,
  canManageChannel,
  onUpdated,
}: ChannelAdminOptions) {
  const open = ref(false)
  const mode = ref<ChannelAdminMode>('createGroup')
  const isForChannel = computed(() => ['createChannel', 'editChannel'].includes(mode.value))
  const form = ref(channelAdminFormDefaults)
  const submitting = ref(false)
  const error = ref('')
  let wasLocked = false
  let save: () => Promise<unknown>

  function show(
    wanted: ChannelAdminMode,
    known: Partial<ChannelAdminForm>,
    request: () => Promise<unknown>,
    /** After a lost answer; a change may simply be sent again. */
    look: () => Promise<true | undefined> = () => request().then(() => true),
  ): void {
    mode.value = wanted
    form.value = { ...channelAdminFormDefaults, ...known }
    error.value = ''
    wasLocked = known.isPrivate === '1'
    save = () => request().catch(afterLostAnswer(look))
    open.value = true
  }
  const groupFields = () => ({ club_id: getClubId(), name: form.value.name.trim() })
  const channelFields = () => ({
    name: form.value.name.trim(),
    type: Number(form.value.type),
    is_private: Number(form.value.isPrivate),
  })

  /** Made twice it would be there twice, so after a lost answer the list tells whether it is there. */
  function untilListed(list: () => readonly { id: string; name: string }[]) {
    const known = new Set(list().map(({ id }) => id))
    return lookFor(() =>
      list().some(({ id, name }) => name === form.value.name.trim() && !known.has(id)),
    )
  }
  const lookFor = (isDone: () => boolean) => async () => {
    await onUpdated()
    return isDone() || undefined
  }

  const openCreateGroup = () =>
    show(
      'createGroup',
      {},
      () => createClubChannelGroup(groupFields(), silent),
      untilListed(() => groups.value),
    )

  const openEditGroup = ({ rawId: id, name }: ChannelGroup) =>
    show('editGroup', { name }, () =>
      updateClubChannelGroup({ id, ...groupFields(), status: 1 }, silent),
    )

  const openCreateChannel = ({ rawId: group_id }: ChannelGroup) =>
    show(
      'createChannel',
      {},
      () => {
        const { isPrivate } = form.value
        const password = enteredPassword()
        const channel = { club_id: getClubId(), group_id, ...channelFields() }
        return createClubChannel({ ...channel, ...(isPrivate === '1' && { password }) }, silent)
      },
      untilListed(() => groups.value.find(({ rawId }) => rawId === group_id)?.channels ?? []),
    )

  const openEditChannel = ({ rawId: id, name, apiType, locked }: ChannelEntry) =>
    show('editChannel', { name, type: String(apiType), isPrivate: locked ? '1' : '0' }, () => {
      const { sort } = form.value
      const changes = { ...channelFields(), password: enteredPassword() || undefined, sort }
      return updateClubChannel({ id, ...changes, status: 1 }, silent)
    })

  /** Without the blanks that whoever enters can't type either. */
  const enteredPassword = () => form.value.password.trim()

  function findMistake(): string {
    const { name, isPrivate } = form.value
    const password = enteredPassword()
    if (!name.trim()) return '请输入名称'
    if (!isForChannel.value || isPrivate !== '1') return ''
    if (password && (password.length < 4 || password.length > 20)) return '密码需要 4-20 位'
    // A locked channel keeps its password.
    return wasLocked || password ? '' : '加密频道需要填写密码'
  }

  async function submit(): Promise<void> {
    if (submitting.value || !canManageChannel.value || !getClubId()) return
    error.value = findMistake()
    if (error.value) return
    submitting.value = true
    try {
      await save()
      open.value = false
      await readAnew()
      showToast('频道设置已更新', 'success')
    } catch (failure) {
      error.value = getRequestErrorMessage(failure, '频道设置失败')
    } finally {
      submitting.value = false
    }
  }

  /** The change has been made, whatever becomes of this. */
  const readAnew = () => onUpdated().catch(() => undefined)

  const deleteOpen = ref(false)
  const deleteTarget = shallowRef<ChannelDeleteTarget>()
  const deleteSubmitting = ref(false)

  function askToDelete(target: ChannelDeleteTarget): void {
    deleteTarget.value = target
    deleteOpen.value = true
  }
  function openDeleteGroup(group: ChannelGroup): void {
    if (group.channels.length) showToast('分组下还有子频道，不能删除', 'warning')
    else askToDelete({ type: 'group', group })
  }

  async function remove(target: ChannelDeleteTarget): Promise<void> {
    const isGroup = target.type === 'group'
    const { id, rawId } = isGroup ? target.group : target.channel
    const request = isGroup ? deleteClubChannelGroup : deleteClubChannel
    const listed = () => (isGroup ? groups.value : groups.value.flatMap((group) => group.channels))
    const isGone = () => !listed().some((one) => one.id === id)
    await request({ id: rawId }, silent).catch(afterLostAnswer(lookFor(isGone)))
  }

  async function confirmDelete(): Promise<void> {
    const target = deleteTarget.value
    if (!target || !deleteOpen.value || deleteSubmitting.value || !canManageChannel.value) return
    deleteSubmitting.value = true
    try {
      await remove(target)
      showToast(target.type === 'group' ? '分组已删除' : '频道已删除', 'success')
      deleteOpen.value = false
      await readAnew()
    } catch (failure) {
      showToast(getRequestErrorMessage(failure, '删除失败'), 'error')
    } finally {
      deleteSubmitting.value = false
    }
  }

  return {
    open,
    mode,
    title: computed(() => titles[mode.value]),
    isForChannel,
    form,
    submitting,
    error,
    openCreateGroup,
    openEditGroup,
    openCreateChannel,
    openEditChannel,
    submit,

    deleteOpen,
    deleteTarget,
    deleteSubmitting,
    openDeleteGroup,
    openDeleteChannel: (channel: ChannelEntry) => askToDelete({ type: 'channel', channel }),
    confirmDelete,
  }
}
