import { startPlatform } from './server'

const port = Number(process.env.LUMORA_PLATFORM_PORT ?? 0)

try {
  const { url, control } = await startPlatform({
    port,
    controlSecret: process.env.LUMORA_CONTROL_SECRET,
  })
  // The start script reads this line.
  console.log(JSON.stringify({ url, accounts: control.accounts() }))
} catch (failure) {
  const isTaken = (failure as NodeJS.ErrnoException).code === 'EADDRINUSE'
  console.error(
    isTaken
      ? `Port ${port} is taken by another program; name a free one in LUMORA_PLATFORM_PORT.`
      : failure,
  )
  process.exit(1)
}
