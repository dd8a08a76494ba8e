import { clientName } from './socket'

if (clientName) {
  document.addEventListener('DOMContentLoaded', () => {
    document.title += ` · ${clientName}`
  })
}
