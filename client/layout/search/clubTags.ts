import { trimmedText } from '@/client/core/api/readers'

const mostShown = 3

/** The first tags of a club's one text. */
export const clubTags = (tags: unknown): string[] =>
  trimmedText(tags)
    .split(/[,，|、]/)
    .map((tag) => tag.trim())
    .filter(Boolean)
    .slice(0, mostShown)
