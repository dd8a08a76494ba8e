import { computed, ref, shallowRef } from 'vue'
import { CHARM, formatNumber } from '@/client/core/api/currency'
import { numberOf } from '@/client/core/api/readers'
import { tellFailure } from '@/client/core/http/attempt'
import { showToast } from '@/client/core/http/toast'
import { isPriceAsShown } from '@/client/core/payment/isPriceAsShown'
import { useUserStore } from '@/client/core/stores/user'
import { ungrouped, wholeCount } from './amounts'
import type { CharmPackage } from './walletApi'

interface Spending {
  /** What the coins bring, by the rates and packages as they were read last. */
  worth: () => number
  readAgain: () => Promise<unknown>
  pay: () => Promise<unknown>
  done: string
  failed: string
}

/** A dialog in which charm coins are spent: those of a package, or an amount of one's own choice. */
export function useCharmSpending<Package extends CharmPackage>(worthOf: (one: Package) => string) {
  const user = useUserStore()
  const open = ref(false)
  const packages = shallowRef<Package[]>([])
  const packageId = ref<number>()
  const customAmount = ref('')
  const confirming = ref(false)
  const submitting = ref(false)

  const tiles = computed(() =>
    packages.value.map((one) => ({
      value: one.id,
      label: one.name || formatNumber(one.star_amount) + CHARM.unit,
      note: worthOf(one),
    })),
  )
  const chosen = computed(() => packages.value.find(({ id }) => id === packageId.value))
  const balance = computed(() => numberOf(user.balance?.ml))
  const coins = computed(() =>
    wholeCount(chosen.value?.star_amount ?? ungrouped(customAmount.value)),
  )
  const affordable = computed(() => coins.value > 0 && coins.value <= balance.value)
  const body = computed(() =>
    chosen.value ? { package_id: Number(chosen.value.id) } : { amount: coins.value },
  )

  function show(): void {
    packages.value = []
    choosePackage(undefined)
    open.value = true
  }

  function choosePackage(id: number | undefined): void {
    packageId.value = id
    customAmount.value = ''
  }

  /** Whoever turns to the amount field no longer wants a package. */
  function leavePackage(): void {
    packageId.value = undefined
  }

  function take(amount: number): void {
    leavePackage()
    customAmount.value = String(amount)
  }

  /** Both dialogs stay as they are after a failure. */
  async function spend({ worth, readAgain, pay, done, failed }: Spending): Promise<boolean> {
    if (submitting.value) return false
    submitting.value = true
    const shown = () => (open.value ? `${coins.value} ${worth()}` : undefined)
    try {
      if (!(await isPriceAsShown(shown, readAgain, '兑换比例有变动，请确认后再提交'))) return false
      await pay()
      showToast(done, 'success')
      confirming.value = false
      open.value = false
      return true
    } catch (failure) {
      tellFailure(failure, failed)
      return false
    } finally {
      submitting.value = false
    }
  }

  return {
    open,
    packages,
    packageId,
    customAmount,
    confirming,
    submitting,
    tiles,
    chosen,
    balance,
    coins,
    affordable,
    body,
    show,
    choosePackage,
    leavePackage,
    take,
    spend,
  }
}
