/** Letters that are written from right to left, and signs that turn what follows them. */
const turning =
  /[\u0590-\u08ff\u200e\u200f\u202a-\u202e\u2066-\u2069\ufb1d-\ufdff\ufe70-\ufefc\u{10800}-\u{10fff}\u{1e800}-\u{1efff}]/u

/** A name within a sentence, which it would else turn around. */
export const isolated = (name = ''): string =>
  turning.test(name) ? `\u2068${name.replaceAll('\u2069', '')}\u2069` : name
