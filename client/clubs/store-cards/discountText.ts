/** `discount` is what remains to be paid, in per cent: 80 is "8折". */
export function discountText(discount: number): string {
  if (!(discount > 0 && discount < 100)) return '无折扣'
  return discount % 10 ? `${discount}%` : `${discount / 10}折`
}
