import { startPlatform } from './server'

const { LUMORA_PLATFORM_PORT: port = 0 } = process.env

const portFailures: Partial<Record<string, string>> = {
  EACCES: 'is kept for the system',
  EADDRINUSE: 'is taken by another program',
  ERR_SOCKET_BAD_PORT: "isn't a port's number",
}

try {
  const { url, control, world } = await startPlatform({
    port: Number(port),
    controlSecret: process.env.LUMORA_CONTROL_SECRET,
  })
  control.approveGroupChatsAfter({ ms: 5000 })
  // The start script reads this line, and passes on the others.
  console.log(JSON.stringify({ url, accounts: control.accounts() }))
  world.onSmsCode = (mobile, code) => console.log(`SMS code for ${mobile}: ${code}`)
} catch (failure) {
  const reason = portFailures[(failure as NodeJS.ErrnoException).code ?? '']
  console.error(
    reason ? `Port ${port} ${reason}; name a free one in LUMORA_PLATFORM_PORT.` : failure,
  )
  process.exit(1)
}
