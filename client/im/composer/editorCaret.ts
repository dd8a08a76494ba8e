/** The caret of an editable element. What is put in here can be undone, as if it had been typed. */

function hasCaret(editor: HTMLElement): boolean {
  return editor.contains(getSelection()?.anchorNode ?? null)
}

export function moveCaretToEnd(editor: HTMLElement): void {
  getSelection()?.selectAllChildren(editor)
  getSelection()?.collapseToEnd()
}

/** Whoever has been elsewhere goes on at the end. */
export function focusEditor(editor: HTMLElement): void {
  if (!hasCaret(editor)) moveCaretToEnd(editor)
  editor.focus()
}

/** Takes the place of what is selected. */
export function insertAtCaret(editor: HTMLElement, html: string): void {
  focusEditor(editor)
  document.execCommand('insertHTML', false, html)
}

/** Nothing while something is selected, or the caret is elsewhere. */
export function textBeforeCaret(editor: HTMLElement): string | undefined {
  const selection = getSelection()
  if (!selection?.isCollapsed || !selection.anchorNode || !hasCaret(editor)) return
  const before = document.createRange()
  before.setStart(editor, 0)
  before.setEnd(selection.anchorNode, selection.anchorOffset)
  return before.toString()
}

export function selectBeforeCaret(characters: number): void {
  for (let count = 0; count < characters; count += 1) {
    getSelection()?.modify('extend', 'backward', 'character')
  }
}
