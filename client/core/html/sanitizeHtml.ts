import DOMPurify from 'dompurify'

const tags = [
  'h1 h2 h3 h4 h5 h6 p div br hr blockquote pre',
  'ul ol li dl dt dd img figure figcaption a',
  'table caption colgroup col thead tbody tfoot tr th td',
  'span font b strong i em u s del ins mark small sub sup code',
].flatMap((line) => line.split(' '))
/** Any value will do; those of the others are checked like addresses. */
const plainAttributes = ['width', 'height', 'colspan', 'rowspan', 'align', 'color', 'start']

const rules = {
  ALLOWED_TAGS: tags,
  // No `class`: the client's own classes could lay an element over the window.
  ALLOWED_ATTR: ['href', 'src', 'alt', 'title', 'id', 'name', 'style', ...plainAttributes],
  ADD_URI_SAFE_ATTR: plainAttributes,
  ALLOW_ARIA_ATTR: false,
  ALLOW_DATA_ATTR: false,
  // A relative address would be looked for among the client's own files.
  ALLOWED_URI_REGEXP: /^(?:https?:|#)/i,
  // Puts "user-content-" before ids, so that none takes the place of an element of the client.
  SANITIZE_NAMED_PROPS: true,
}

/** Styles that change how text looks, but not where it stands. */
const textStyle =
  /^(?:color|background-color|font-(?:size|style|weight)|text-(?:align|indent|decoration.*)|width)$/

const keptStyle = ({ style }: HTMLElement) =>
  [...style]
    .filter((name) => textStyle.test(name))
    .map((name) => `${name}: ${style.getPropertyValue(name)}`)
    .join('; ')

let purifier: typeof DOMPurify | undefined

/** An own instance: the rules of other places that clean HTML don't mix with these. */
function getPurifier() {
  if (purifier) return purifier
  purifier = DOMPurify(window)
  purifier.addHook('uponSanitizeAttribute', (element, attribute) => {
    const { attrName, attrValue } = attribute
    if (attrName === 'style') attribute.attrValue = keptStyle(element as HTMLElement)
    if (attrName === 'href') attribute.attrValue = attrValue.replace(/^#(?=.)/, '#user-content-')
  })
  return purifier
}

/**
 * What clubs write on the platform, safe to show as HTML: text, lists, tables, pictures and links.
 * Links "#name" still lead to the element of that id in the same text.
 */
export const sanitizeHtml = (html: string): string => getPurifier().sanitize(html, rules)
