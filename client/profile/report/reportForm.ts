import { reactive } from 'vue'
import { attempt } from '@/client/core/http/attempt'
import { latestOnly } from '@/client/core/http/latestOnly'
import { usePictureList } from '@/client/core/upload/usePictureList'
import { isolated } from '@/shared/utils/isolated'
import { getReportReasons, type ReportReason, submitReport } from './reportApi'
import { closeUserReport, type UserReportPayload, useUserReport } from './useUserReport'

/** Each report has a form of its own, so that what comes back late can't get into the next one. */
export function createReportForm(target: UserReportPayload) {
  const form = reactive({
    title: target.displayName ? `举报「${isolated(target.displayName)}」` : '举报用户',
    reasons: [] as ReportReason[],
    loading: true,
    reason: '',
    isTried: false,
    get error() {
      return form.isTried && !form.reason ? '请选择举报原因' : undefined
    },
    description: '',
    evidence: usePictureList(),
    submitting: false,
    submit,
  })

  const latest = latestOnly()
  const isOpen = () => useUserReport().payload === target

  async function loadReasons(): Promise<void> {
    const reading = getReportReasons({ silent: true }).then(({ list }) => {
      form.reasons = list
    })
    await attempt(
      latest(reading, () => isOpen() && loadReasons()),
      { failed: '举报原因加载失败' },
    )
    form.loading = false
  }
  void loadReasons()

  async function submit(): Promise<void> {
    form.isTried = true
    if (form.error) return
    form.submitting = true
    const report = {
      target_uid: target.targetUid,
      reason: form.reason,
      description: form.description.trim(),
      images: form.evidence.pictures,
    }
    const sent = await attempt(submitReport(report, { silent: true }), {
      done: '举报已提交',
      failed: '举报提交失败',
    })
    form.submitting = false
    if (sent && isOpen()) closeUserReport()
  }

  return form
}
