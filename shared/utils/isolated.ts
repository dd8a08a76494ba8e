/** A name within a sentence, which its signs of writing direction would else turn around. */
export const isolated = (name = ''): string => `\u2068${name}\u2069`
