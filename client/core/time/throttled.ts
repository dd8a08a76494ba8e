/**
 * Runs the task at once, and what is asked for during the pause after it when that is over. Only
 * timers count, for somebody may set the computer's clock back.
 */
export function throttled(task: () => void, pause: number): () => void {
  let isPausing = false
  let isWanted = false

  return function run() {
    isWanted = isPausing
    if (isPausing) return
    isPausing = true
    setTimeout(() => {
      isPausing = false
      if (isWanted) run()
    }, pause)
    task()
  }
}
