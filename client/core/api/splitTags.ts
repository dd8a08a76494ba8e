/** The server sends several tags as one text; which marks part them depends on the field. */
export const splitTags = (text: string | undefined, marks = /[,，|]/): string[] =>
  (text ?? '')
    .split(marks)
    .map((tag) => tag.trim())
    .filter(Boolean)
