export type TextSegment = { type: 'text'; value: string } | { type: 'mention'; value: string }

/**
 * "@" and a name. The composer ends its mentions by a no-break space, so that names of several words
 * are known as a whole; of one typed by hand only the first word is.
 */
const mention =
  /(@[\p{L}\p{N}_.-]+(?:[ \t]+[\p{L}\p{N}_.-]+)*?)[ \t]*(?=\u00a0)|@[\p{L}\p{N}_.-]+/gu

export function splitMentions(text: string, hasMentions: boolean): TextSegment[] {
  const segments: TextSegment[] = []
  let end = 0
  for (const found of hasMentions ? text.matchAll(mention) : []) {
    if (end < found.index) segments.push({ type: 'text', value: text.slice(end, found.index) })
    segments.push({ type: 'mention', value: found[1] ?? found[0] })
    end = found.index + found[0].length
  }
  if (end < text.length || !segments.length) segments.push({ type: 'text', value: text.slice(end) })
  return segments
}
