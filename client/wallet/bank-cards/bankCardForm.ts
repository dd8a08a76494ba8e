import type { BankCardBody } from '@/client/core/api/user'

export const bankCardFields: { key: keyof BankCardBody; label: string; placeholder: string }[] = [
  { key: 'real_name', label: '持卡人', placeholder: '姓名' },
  { key: 'idcard', label: '身份证号', placeholder: '身份证号' },
  { key: 'bank_name', label: '银行名称', placeholder: '如 中国银行' },
  { key: 'bank_card_no', label: '银行卡号', placeholder: '银行卡号' },
  { key: 'bank_branch', label: '开户支行', placeholder: '开户支行' },
  { key: 'bank_mobile', label: '预留手机号', placeholder: '银行预留手机号' },
]

export const emptyBankCard = (): BankCardBody => ({
  real_name: '',
  idcard: '',
  bank_name: '',
  bank_card_no: '',
  bank_branch: '',
  bank_mobile: '',
})

/** The card as the server takes it; nothing while a field is empty. */
export function completeBankCard(card: BankCardBody): BankCardBody | undefined {
  const trimmed = { ...card }
  for (const { key } of bankCardFields) trimmed[key] = card[key].trim()
  return Object.values(trimmed).every(Boolean) ? trimmed : undefined
}
