import { computed, shallowReadonly, shallowRef } from 'vue'

/** One question at a time, asked by any code and answered by the one dialog that shows it. */
export function pendingQuestion<Question extends object, Answer>({
  declined,
}: {
  /** The answer of a question that is closed, or overtaken by a newer one. */
  declined: () => Answer
}) {
  const asked = shallowRef<Question | null>(null)
  const shown = shallowRef<Question | null>(null)
  let settle: ((given: Answer) => void) | undefined

  function answer(given: Answer): void {
    const settleAsked = settle
    settle = undefined
    asked.value = null
    settleAsked?.(given)
  }

  function ask(question: Question): Promise<Answer> {
    answer(declined())
    return new Promise((resolve) => {
      settle = resolve
      asked.value = question
      shown.value = question
    })
  }

  /**
   * The dialog tells of its closing for Escape and for its own buttons alike, so it is judged on the
   * next turn: by then a button has answered, or a newer question stands in the old one's place.
   */
  function onOpenChange(next: boolean): void {
    const question = asked.value
    if (next || !question) return
    setTimeout(() => {
      if (asked.value === question) answer(declined())
    })
  }

  return {
    pendingConfirm: shallowReadonly(asked),
    /** What was asked stays readable while the dialog fades out. */
    shown: shallowReadonly(shown),
    open: computed(() => asked.value !== null),
    ask,
    answer,
    onOpenChange,
  }
}
