import { type MaybeRefOrGetter, ref, toValue, watch } from 'vue'

/**
 * A text that keeps only digits, however it was entered; an input method may write them in full
 * width. It is corrected after it was shown: only a text that has been rendered is taken back from
 * the field.
 */
export function useDigits(limit: MaybeRefOrGetter<number>) {
  const text = ref('')
  watch(
    [text, () => toValue(limit)],
    () => {
      text.value = text.value.normalize('NFKC').replace(/\D/g, '').slice(0, toValue(limit))
    },
    { flush: 'post' },
  )
  return text
}
