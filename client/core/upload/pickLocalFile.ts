/** Lets the user choose a file; null when they close the dialog without one. */
export const pickLocalFile = (accept = '*/*'): Promise<File | null> =>
  new Promise((resolve) => {
    const input = document.createElement('input')
    const finish = () => {
      input.remove()
      resolve(input.files?.[0] ?? null)
    }
    input.type = 'file'
    input.accept = accept
    input.hidden = true
    input.addEventListener('change', finish)
    input.addEventListener('cancel', finish)
    document.body.append(input)
    input.click()
  })
