import type { Ref } from 'vue'
import { insertAtCaret } from './editorCaret'
import { parseHtml, safeEditorHtml } from './editorText'
import { loadPastedImages, pastedImageSources } from './pastedImages'

/** What is pasted or dropped into the text: pictures become attachments, and of pages the words stay. */
export function useComposerPaste(
  editor: Readonly<Ref<HTMLElement | null>>,
  attach: (files: File[]) => void,
) {
  function take(event: Event, data: DataTransfer | null): void {
    const files = [...(data?.files ?? [])].filter(({ type }) => type.startsWith('image/'))
    const html = data?.getData('text/html')
    // Plain text goes the browser's own way.
    if (!files.length && !html) return
    event.preventDefault()
    if (files.length) attach(files)
    else if (html) takePage(parseHtml(html))
  }

  function takePage(body: HTMLElement): void {
    const sources = pastedImageSources(body)
    const html = safeEditorHtml(body, true)
    if (sources.length) void loadPastedImages(sources).then(attach)
    else if (html && editor.value) insertAtCaret(editor.value, html)
  }

  return {
    onPaste: (event: ClipboardEvent) => take(event, event.clipboardData),
    /** The editor holds lines of text, emoji and mentions: no paragraphs, and no bold words. */
    onBeforeInput(event: InputEvent): void {
      if (event.inputType === 'insertFromDrop') take(event, event.dataTransfer)
      if (event.inputType.startsWith('format')) event.preventDefault()
      if (event.inputType !== 'insertParagraph') return
      event.preventDefault()
      document.execCommand('insertLineBreak')
    },
  }
}
