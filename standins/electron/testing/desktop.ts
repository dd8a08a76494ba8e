import { app, BrowserWindow } from '../index'

/** A desktop process of its own for the tests: it tells every step and takes a quit only twice. */
const tell = (step: string) => console.log(step)

if (!app.requestSingleInstanceLock()) {
  tell('no lock')
  app.quit()
}

let quits = 0
app.on('second-instance', () => tell('second-instance'))
app.on('window-all-closed', () => tell('window-all-closed'))
app.on('before-quit', (event) => {
  tell('before-quit')
  if (++quits > 1) return
  ;(event as Electron.Event).preventDefault()
  setTimeout(() => app.quit())
})
app.on('will-quit', () => tell('will-quit'))
app.on('quit', () => tell('quit'))

app.whenReady().then(async () => {
  const window = new BrowserWindow({ show: false })
  window.on('close', () => tell('close'))
  window.on('closed', () => tell('closed'))
  await window.loadURL('data:text/html,Hello')
  tell('loaded')
  if (process.argv.includes('--quit')) app.quit()
})
