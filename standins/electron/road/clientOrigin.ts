/**
 * The client's pages keep one origin, and with it their local storage, whatever port the desktop
 * process listens on: Chromium is told to look this host up there.
 */
export const clientHost = 'client.localhost'
export const clientOrigin = `http://${clientHost}`
