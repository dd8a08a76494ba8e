import { ref } from 'vue'
import { type BankCard, deleteBankCards, getBankCards } from '@/client/core/api/user'
import { showAppConfirm } from '@/client/core/dialogs/appConfirm'
import { attempt } from '@/client/core/http/attempt'
import { onFailedChange } from '@/client/core/http/failedChange'
import { latestOnly } from '@/client/core/http/latestOnly'

const quiet = { silent: true }

/** The cards to which withdrawals are paid. */
export function useBankCards() {
  const cards = ref<BankCard[]>([])
  const loading = ref(false)
  const latest = latestOnly()

  async function load(): Promise<void> {
    loading.value = true
    const answer = await latest(getBankCards(quiet), load).catch(() => cards.value)
    if (!answer) return
    cards.value = answer
    loading.value = false
  }

  onFailedChange(['/user/userBankCard'], load)

  async function remove({ id, bank_name }: BankCard): Promise<void> {
    const confirmed = await showAppConfirm({
      title: '解绑银行卡',
      description: `确认删除 ${bank_name || '这张银行卡'}？`,
      confirmLabel: '删除',
      destructive: true,
    })
    if (!confirmed) return
    const texts = { done: '银行卡已删除', failed: '删除银行卡失败' }
    if (await attempt(deleteBankCards([id], quiet), texts)) await load()
  }

  return { cards, loading, load, remove }
}
