import {
  accountMemoryIpc,
  machineIpc,
  preferencesIpc,
  userContextIpc,
} from '@/shared/ipc/UserDataIpc'
import { userDataStore } from '../store/UserDataStore'
import { broadcast } from './broadcast'
import { serve } from './serve'

export function registerUserDataIpc(): void {
  serve(userContextIpc.switch, ({ uid, isDev }) => {
    userDataStore.setActiveUser(uid, isDev)
    broadcast(preferencesIpc.changed, userDataStore.getPreferences())
    return { ok: true }
  })
  serve(userContextIpc.clear, () => {
    userDataStore.setActiveUser(null)
    return { ok: true }
  })
  serve(userContextIpc.isEmpty, () => !userDataStore.getActiveUserId())

  serve(accountMemoryIpc.get, () => userDataStore.getMemory())
  serve(accountMemoryIpc.patch, (patch) => {
    const memory = userDataStore.patchMemory(patch)
    broadcast(accountMemoryIpc.changed, memory)
    return memory
  })

  serve(machineIpc.get, () => userDataStore.getMachine())
  serve(machineIpc.patch, (patch) => {
    const machine = userDataStore.patchMachine(patch)
    broadcast(machineIpc.changed, machine)
    return machine
  })
}
