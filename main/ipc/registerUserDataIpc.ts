/*
 * Serves the data in userDataStore to the pages. A patch goes into the store first and the store's
 * result is then broadcast, so pages hear what the store returned and not what was sent.
 */
import {
  accountMemoryIpc,
  machineIpc,
  ownRecordIpc,
  preferencesIpc,
  userContextIpc,
} from '@/shared/ipc/UserDataIpc'
import { userDataStore } from '../store/UserDataStore'
import { livingWindow } from '../windows/openWindows'
import { broadcast, push } from './broadcast'
import { hear, serve } from './serve'

export function registerUserDataIpc(): void {
  serve(userContextIpc.switch, ({ uid, isDev }) => {
    userDataStore.setActiveUser(uid, isDev)
    // Comes after the switch, so that the preferences are read with the new user already active.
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

  hear(ownRecordIpc.tellChanged, (record, caller) => {
    for (const window of [livingWindow('main'), livingWindow('message')]) {
      // The reporting window is skipped: a record told by the message window goes to the main
      // window alone.
      if (window !== caller) push(window, ownRecordIpc.changed, record)
    }
  })
}
