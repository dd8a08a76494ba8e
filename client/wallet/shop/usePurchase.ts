import { computed, ref, watch } from 'vue'
import { formatNumber, PayType } from '@/client/core/api/currency'
import { showAppConfirm } from '@/client/core/dialogs/appConfirm'
import { getRequestErrorMessage } from '@/client/core/http/request'
import { showToast } from '@/client/core/http/toast'
import { isPriceAsShown } from '@/client/core/payment/isPriceAsShown'
import { sendKeyed } from '@/client/core/payment/sendKeyed'
import { randomId } from '@/shared/utils/requestId'
import {
  appearanceKindLabels,
  durationDaysLabel,
  firstUnlockedSku,
  normalizeAppearanceKind,
} from '../appearance/kinds'
import type { CatalogSku, ShopCatalogItem } from './records'
import { purchaseShopItem } from './shopApi'

interface PurchaseOffer {
  open: boolean
  item?: ShopCatalogItem
  userUid: number
  diamondBalance: number
  /** Brings the newest record of the item. */
  readAgain: () => Promise<unknown>
}

export const skuLabel = ({ name, durationDays }: CatalogSku): string =>
  name || durationDaysLabel(durationDays)

/** Sells one item; each opening of the dialog is a purchase of its own. */
export function usePurchase(offer: PurchaseOffer, onPurchased: () => void) {
  const skuId = ref('')
  const autoEquip = ref(true)
  const submitting = ref(false)
  /** A retry carries the key of the first attempt. */
  let attempted = { skuId: '', key: '' }

  const kindLabel = computed(() => appearanceKindLabels[normalizeAppearanceKind(offer.item?.kind)])
  const sku = computed(() => offer.item?.skus.find((one) => one.skuId === skuId.value))
  const affordable = computed(() => (sku.value ? offer.diamondBalance >= sku.value.price : false))

  watch(
    () => offer.open && offer.item?.catalogId,
    (opened) => {
      if (!opened) return
      skuId.value = firstUnlockedSku(offer.item?.skus ?? [])?.skuId ?? ''
      autoEquip.value = true
      attempted = { skuId: '', key: '' }
    },
    { immediate: true },
  )

  async function pay(): Promise<void> {
    const chosen = sku.value
    if (!chosen || !affordable.value || submitting.value) return
    const confirmed = await showAppConfirm({
      title: '确认购买',
      description: `将使用 ${formatNumber(chosen.price)} 钻石购买「${offer.item?.name}」（${skuLabel(chosen)}），购买后不可退款，确认继续？`,
      confirmLabel: '确认支付',
      cancelLabel: '再想想',
    })
    if (confirmed && affordable.value && !submitting.value) await buy(chosen.skuId)
  }

  async function buy(bought: string): Promise<void> {
    if (attempted.skuId !== bought) {
      const key = `purchase-${offer.userUid || 'unknown'}-${bought}-${randomId()}`
      attempted = { skuId: bought, key }
    }
    const { key } = attempted
    submitting.value = true
    try {
      const shown = () => (offer.open ? (sku.value?.price ?? 0) : undefined)
      if (!(await isPriceAsShown(shown, offer.readAgain))) return
      const purchase = {
        skuId: bought,
        quantity: 1,
        payType: PayType.DIAMOND,
        autoEquip: autoEquip.value,
      }
      const send = (idempotencyKey: string) =>
        purchaseShopItem({ ...purchase, idempotencyKey }, { skipErrorToast: true })
      const isOpen = () => offer.open && attempted.key === key
      const { inventory } = await sendKeyed(['shop', bought], key, send, isOpen)
      showToast(successText(inventory.equipDone), 'success')
      onPurchased()
    } catch (failure) {
      showToast(`购买失败：${getRequestErrorMessage(failure)}`, 'error')
    } finally {
      submitting.value = false
    }
  }

  function successText(isWorn: boolean): string {
    if (!autoEquip.value) return `${kindLabel.value}购买成功，已放入我的背包`
    return isWorn ? `${kindLabel.value}购买成功，已立即使用` : '购买成功，去背包手动穿戴'
  }

  return { kindLabel, skuId, autoEquip, submitting, sku, affordable, pay }
}
