import { buildSettings } from '@/shared/buildSettings'

/** Packages and download pages may only lie below the addresses that the build names. */
export function isAllowedAddress(
  address: string,
  allowed = buildSettings.updateAllowList,
): boolean {
  const url = URL.parse(address)
  return (
    url !== null &&
    allowed.some((entry) => {
      const { origin, pathname } = new URL(entry)
      const folder = pathname.endsWith('/') ? pathname : `${pathname}/`
      return url.origin === origin && (url.pathname === pathname || url.pathname.startsWith(folder))
    })
  )
}

export function assertAllowed(address: string): void {
  if (!isAllowedAddress(address)) throw new Error('更新地址不在白名单内')
}
