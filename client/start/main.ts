import '@/client/core/ui/theme.css'
import { createPinia } from 'pinia'
import { createApp } from 'vue'
import { getAppBridge } from '@/client/core/bridge/appBridge'
import { imageViewerPlugin } from '@/client/core/image-viewer/imageViewerPlugin'
import { appRouter } from '@/client/core/router/appRouter'
import { preparedRoute } from '@/shared/windowRole'
import App from './App.vue'
import { enterWhenSignedIn } from './enterWhenSignedIn'
import { prepareWindow } from './prepareWindow'
import { routes } from './routes'

async function start(): Promise<void> {
  for (const route of routes) appRouter.addRoute(route)

  // First, because the theme and the real-name gate are stores.
  const app = createApp(App).use(createPinia())
  const themeApplied = prepareWindow()
  if (location.hash === `#${preparedRoute}`) void enterWhenSignedIn(themeApplied)
  app.use(appRouter).use(imageViewerPlugin)

  const { role } = getAppBridge() ?? {}
  if (role === 'main') (await import('./mainWindow')).startMainWindow()
  if (role === 'message') (await import('./messageWindow')).startMessageWindow()

  app.mount('#app')
}

// Not awaited: what is loaded on the way may import from the file that this module ends up in.
void start()
