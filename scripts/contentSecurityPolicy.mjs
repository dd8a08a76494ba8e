/**
 * What a page may load. The captcha brings scripts, styles and frames from hosts of its own; the
 * local platform, on a port not known yet, serves captcha and pictures over plain HTTP.
 */
export function contentSecurityPolicy(settings) {
  const loopback = settings ? [] : ['http://127.0.0.1:*']
  // Activity pages are shown inside the client; the built-in ones come from the API's host.
  const activities = settings
    ? ['https:', new URL(settings.apiBase).origin]
    : ['https:', ...loopback]
  const captcha = settings
    ? settings.captchaScripts.map((address) => new URL(address).origin)
    : loopback
  const rules = {
    'default-src': ["'self'"],
    // What records a voice on the audio thread is made by the page itself.
    'script-src': ["'self'", 'blob:', ...captcha],
    // Notices of the platform and the captcha carry styles in their markup.
    'style-src': ["'self'", "'unsafe-inline'", ...captcha],
    'frame-src': ["'self'", ...captcha, ...activities],
    'worker-src': ["'self'", 'blob:'],
    'font-src': ["'self'", 'data:'],
    'img-src': ["'self'", 'data:', 'blob:', 'https:', ...loopback],
    'media-src': ["'self'", 'data:', 'blob:', 'https:', ...loopback],
    'connect-src': ["'self'", 'data:', 'blob:', 'http:', 'https:', 'ws:', 'wss:'],
    'object-src': ["'none'"],
    'base-uri': ["'none'"],
  }
  return Object.entries(rules)
    .map(([name, sources]) => [name, ...new Set(sources)].join(' '))
    .join('; ')
}
