import { trimChatText } from '@/client/core/im/messages'
import { lookupTwemoji, twemojiUrl } from '../emoji/twemoji'

/** One thing in the editor, by the text that is sent for it. */
interface Piece {
  text: string
  emojiId?: string
  mentionId?: string
}

const escapeHtml = (text: string) =>
  text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`)

export const emojiHtml = (id: string): string =>
  `<img src="${twemojiUrl(id)}" alt="${lookupTwemoji(id)?.unicode ?? ''}" draggable="false" class="mx-px inline size-[1.4em] align-[-0.3em]">`

export const mentionHtml = (id: string, text: string): string =>
  `<span data-mention-id="${escapeHtml(id)}" contenteditable="false" class="text-accent">${escapeHtml(text)}</span>`

const htmlOf = ({ text, emojiId, mentionId }: Piece) => {
  if (emojiId) return emojiHtml(emojiId)
  return mentionId ? mentionHtml(mentionId, text) : escapeHtml(text)
}

/** By the picture's address, so that emoji copied from a chat stay emoji. */
export const emojiIdOf = ({ src }: HTMLImageElement): string | undefined =>
  /\/twemoji\/([\da-f-]+)\.svg$/.exec(src)?.[1]

const blocks = 'div, p, li, blockquote, pre, section, article, h1, h2, h3, h4, h5, h6, tr'

/** On most pages white space between the words is there for the reader of the source. */
function keepsSpaces({ parentElement }: Text): boolean {
  const deciding = parentElement?.closest('pre, [style*="white-space"]')
  const style = deciding?.getAttribute('style') ?? ''
  const value = /white-space(?:-collapse)?: *(\w+)/.exec(style)?.[1] ?? deciding?.localName
  return /^(?:pre|break)/.test(value ?? '')
}

function piecesOf(root: Node, isForeign = false): Piece[] {
  const pieces: Piece[] = []
  const endsWith = (end: RegExp) => end.test(pieces.at(-1)?.text ?? '\n')

  function breakLine() {
    if (!endsWith(/\n$/)) pieces.push({ text: '\n' })
  }

  function readText(node: Text) {
    let text = node.data
    if (isForeign && !keepsSpaces(node)) {
      text = text.replace(/[\t\n\f\r ]+/g, ' ')
      if (endsWith(/[\n ]$/)) text = text.replace(/^ /, '')
    }
    if (text) pieces.push({ text })
  }

  function read(node: Node) {
    if (node instanceof Text) readText(node)
    if (!(node instanceof HTMLElement) || node.matches('style, script')) return
    const emojiId = node instanceof HTMLImageElement && emojiIdOf(node)
    const { mentionId } = node.dataset
    if (emojiId) pieces.push({ text: `[${emojiId}]`, emojiId })
    else if (mentionId) pieces.push({ text: node.textContent, mentionId })
    else if (node.matches('br')) pieces.push({ text: '\n' })
    else {
      const isBlock = node.matches(blocks)
      if (isBlock) breakLine()
      node.childNodes.forEach(read)
      if (isBlock) breakLine()
    }
  }

  root.childNodes.forEach(read)
  return pieces
}

/** What is sent: emoji as tokens, and whom the text mentions, in its order and with repeats. */
export function serializeComposerEditor(editor: HTMLElement) {
  const pieces = piecesOf(editor)
  return {
    text: trimChatText(pieces.map(({ text }) => text).join('')),
    atUserIds: pieces.flatMap(({ mentionId }) => mentionId ?? []),
  }
}

/** Of a draft, or of what was copied elsewhere: words, emoji and mentions, and nothing else. */
export function safeEditorHtml(body: HTMLElement, isForeign = false): string {
  const pieces = piecesOf(body, isForeign)
  if (pieces.at(-1)?.text === '\n') pieces.pop()
  return pieces.map(htmlOf).join('')
}

/** Nothing in it is loaded or run. */
export const parseHtml = (html: string): HTMLElement =>
  new DOMParser().parseFromString(html, 'text/html').body
