import type { Target } from './targets'

interface Outcome {
  result: { value: unknown }
  exceptionDetails?: { exception?: { description?: string } }
}

/** Resolves with what the code comes to in the page, and rejects with what it throws. */
export async function evaluate(page: Target, expression: string): Promise<unknown> {
  const { result, exceptionDetails } = await page.send<Outcome>('Runtime.evaluate', {
    expression,
    awaitPromise: true,
    returnByValue: true,
  })
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description)
  return result.value
}
