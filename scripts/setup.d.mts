/**
 * Answers Debian packages whose programs `which` can't find, such as imagemagick for `import`.
 */
export function missingForScreen(): string[]
