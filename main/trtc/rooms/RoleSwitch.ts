/*
 * Turns the SDK's callback about a role switch into a promised result. Switches queue up, so the
 * one shared acknowledgement never has two of them waiting; each asks the SDK, then waits for
 * handleAnswer, end or the time limit. The new role is reported only after a success.
 */
import type { CommandResult } from '@/shared/ipc/AppIpc'
import type { TrtcRole } from '@/shared/ipc/TrtcIpc'
import { errorText } from '@/shared/utils/errorText'
import { createSerialQueue } from '@/shared/utils/serialQueue'
import type { MediaEngine } from '../mediaEngine'
import { pickNumber, pickString, type SdkRecord } from '../sdk/callbackRecord'
import { Acknowledgement } from './Acknowledgement'

const longestWait = 3000

/** Listener or speaker: switches take turns of their own, beside entries and exits. */
export class RoleSwitch {
  readonly #inTurn = createSerialQueue()
  readonly #answer = new Acknowledgement<CommandResult>()
  /** The SDK may still carry out a switch that it didn't answer in time. */
  #isUnsure = false

  constructor(
    private readonly engine: MediaEngine,
    private readonly onSwitched: (role: TrtcRole) => void,
  ) {}

  switchTo(role: TrtcRole): Promise<CommandResult> {
    return this.#inTurn(async () => {
      const { cloud, state } = this.engine
      if (!cloud || !state.inRoom) return refuse('当前未进入 TRTC 房间')
      if (!cloud.switchRole) return refuse('TRTC 不支持角色切换')
      // After a timeout the recorded role may be out of date, so even a switch to that same role
      // is sent, until one succeeds.
      if (state.room?.role === role && !this.#isUnsure) return { success: true }

      // Waiting begins before the SDK is called, so an answer or a throw inside that call already
      // finds something to settle.
      const answered = this.#answer.wait(longestWait, () => {
        this.#isUnsure = true
        return refuse('TRTC 角色切换超时')
      })
      try {
        cloud.switchRole(role, '')
      } catch (error) {
        this.end(errorText(error, 'TRTC 角色切换失败'))
      }
      const answer = await answered
      if (answer.success) {
        this.#isUnsure = false
        this.onSwitched(role)
      }
      return answer
    })
  }

  handleAnswer(record: SdkRecord): void {
    // An answer without a numeric code counts as -1, a failure.
    const code = pickNumber(record, ['errCode', 'code'], -1)
    if (code === 0) this.#answer.settle({ success: true })
    else this.end(pickString(record, ['errMsg', 'message'], `TRTC 角色切换失败: ${code}`))
  }

  /** Ends a running switch as failed. */
  end(error: string): void {
    this.#answer.settle(refuse(error))
  }
}

const refuse = (error: string): CommandResult => ({ success: false, error })
