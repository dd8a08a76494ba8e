/*
 * Checks a manifest for a newer version and either installs the matching package or, on macOS,
 * opens a download page. check fetches the manifest and keeps it together with the package for
 * this platform and processor; downloadAndApply uses what is kept and runs check itself when there
 * is no manifest. Progress goes to the asking window along the way. check turns failures into a
 * result, while downloadAndApply reports them to the window and rejects.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { app, BrowserWindow, shell } from 'electron'
import { buildSettings } from '@/shared/buildSettings'
import { type UpdateCheckResult, type UpdateProgress, updateIpc } from '@/shared/ipc/UpdateIpc'
import { errorText } from '@/shared/utils/errorText'
import { quitHold } from '../bootstrap/QuitHold'
import { push } from '../ipc/broadcast'
import { createMainLogger } from '../utils/mainLogger'
import { assertAllowed, isAllowedAddress } from './allowList'
import { downloadPackage } from './downloadPackage'
import { fetchManifest, isNewer, type UpdateManifest, type UpdatePackage } from './manifest'

const logger = createMainLogger('应用')

/** Asks the update server for a newer client and installs it. */
export class UpdateService {
  /**
   * Set by a successful fetch and cleared when an installation fails, which makes the next try
   * fetch again.
   */
  #manifest: UpdateManifest | undefined
  #package: UpdatePackage | undefined
  /**
   * Set only while an installation runs.
   */
  #installation: Promise<void> | undefined

  constructor(
    private readonly platform: NodeJS.Platform = process.platform,
    private readonly arch: string = process.arch,
  ) {}

  /** Never fails: whoever asks goes on without an update. */
  async check(window: BrowserWindow): Promise<UpdateCheckResult> {
    const currentVersion = buildSettings.version
    // Returns before any request, so no manifest or package is kept either.
    if (!app.isPackaged) {
      logger.info('已跳过版本检查', { reason: '未打包' })
      return { hasUpdate: false, currentVersion, skipped: true }
    }
    const message = '正在检查更新…'
    // Pushed directly and not through #tell, so a version kept from an earlier check isn't sent
    // along.
    push(window, updateIpc.progress, { status: 'checking', message, progress: 0 })
    try {
      const manifest = await this.#fetchManifest()
      // This relies on the fetch above having already chosen #package.
      const hasUpdate = this.#canInstall(manifest, currentVersion)
      return {
        hasUpdate,
        currentVersion,
        remoteVersion: manifest.version,
        releaseNotes: manifest.releaseNotes,
        publishedAt: manifest.releaseDate,
        mandatory: manifest.mandatory,
        skipped: false,
        downloadUrl: hasUpdate ? this.#allowedPage() : undefined,
      }
    } catch (failure) {
      const error = errorText(failure)
      logger.warn('版本检查失败，视为无更新', { message: error })
      return { hasUpdate: false, currentVersion, skipped: false, error }
    }
  }

  /** Two screens offer the update; a second wish joins the installation that runs. */
  downloadAndApply(window: BrowserWindow): Promise<void> {
    // #install is only called when nothing runs. A second caller gets the same promise, while
    // progress keeps going to the first caller's window. The field is cleared on success and on
    // failure, before the callers' promise settles, so a retry starts afresh.
    this.#installation ??= this.#install(window).finally(() => {
      this.#installation = undefined
    })
    return this.#installation
  }

  async #install(window: BrowserWindow): Promise<void> {
    try {
      if (!this.#manifest) await this.check(window)
      if (this.platform === 'darwin') await this.#openPage(window)
      else await this.#installPackage(window)
    } catch (failure) {
      const error = errorText(failure, '')
      logger.error('更新失败', { message: error })
      const message = error || '更新失败，请重试'
      // Told before the manifest is dropped, so the message still carries the version.
      this.#tell(window, { status: 'error', message, progress: 0, error })
      // Another try would fail like this one, unless the server offers something else by then.
      this.#manifest = undefined
      throw failure
    }
  }

  async #openPage(window: BrowserWindow): Promise<void> {
    const url = this.#downloadPage()
    // Here an address outside the list ends the installation, whereas check merely leaves it out
    // of its answer.
    assertAllowed(url)
    this.#tell(window, { status: 'completed', message: '正在打开下载页面…', progress: 100 })
    const { version } = this.#manifest ?? {}
    logger.info('在浏览器打开 macOS 更新下载页', { version, arch: this.arch, url })
    await shell.openExternal(url)
  }

  async #installPackage(window: BrowserWindow): Promise<void> {
    // Undefined as long as no manifest was fetched, or when the last one had no entry for this
    // platform and processor.
    if (!this.#package) throw new Error('未找到适合当前平台的更新包')
    assertAllowed(this.#package.url)
    // A folder of its own for each try, so files of the same name can't collide.
    const folder = await mkdtemp(join(app.getPath('temp'), 'lumora-update-'))
    try {
      await this.#openInstaller(this.#package, folder, window)
    } catch (failure) {
      // A failed clean-up is swallowed so that the caller learns the first failure. On success the
      // folder stays, since the installer has been opened from it.
      await rm(folder, { recursive: true, force: true }).catch(() => undefined)
      throw failure
    }
    // Reached only once the system has accepted the installer; any failure before leaves the
    // client running.
    quitHold.quitForGood()
  }

  async #openInstaller(update: UpdatePackage, folder: string, window: BrowserWindow) {
    const tellProgress = (fraction: number) => {
      // A fraction of 0.5 is told as 50.
      const progress = Math.round(fraction * 100)
      this.#tell(window, { status: 'downloading', message: '正在下载更新…', progress })
    }
    tellProgress(0)
    // Resolves only after the digest has matched, so openPath below never gets a file that failed
    // the comparison.
    const installer = await downloadPackage(update, folder, windowForDownload(window), tellProgress)

    const message = '下载完成，正在打开安装包…'
    this.#tell(window, { status: 'installing', message, progress: 100 })
    const { version } = this.#manifest ?? {}
    logger.info('更新包下载完成，打开安装程序', { version, platform: this.platform })
    // openPath resolves to an error text, which is empty on success, so the text has to be turned
    // into a failure here.
    const failure = await shell.openPath(installer)
    if (failure) throw new Error(failure)
  }

  async #fetchManifest(): Promise<UpdateManifest> {
    const { win32, darwin } = buildSettings.updateManifests
    // Platforms other than macOS read the Windows manifest, and find a package only if it lists
    // one for them.
    const manifest = await fetchManifest(this.platform === 'darwin' ? darwin : win32)
    this.#manifest = manifest
    // Both fields have to match exactly. Without a match an earlier package is replaced by
    // undefined.
    this.#package = manifest.packages.find(
      ({ platform, arch }) => platform === this.platform && arch === this.arch,
    )
    return manifest
  }

  #canInstall(manifest: UpdateManifest, current: string): boolean {
    if (!isNewer(manifest, current)) return false
    // macOS only opens the download page.
    if (this.platform !== 'darwin' && !this.#package) {
      const { platform, arch } = this
      logger.warn('远程版本较新但未找到适合当前平台的安装包', { platform, arch })
      return false
    }
    logger.info('发现新版本', { current, remote: manifest.version })
    return true
  }

  #downloadPage(): string {
    // On macOS 'arm64' gets its own page and any other processor the x64 one.
    const { win32, darwinArm64, darwinX64 } = buildSettings.updatePages
    if (this.platform !== 'darwin') return win32
    return this.arch === 'arm64' ? darwinArm64 : darwinX64
  }

  /**
   * A page outside the list doesn't spoil the check: the update is still offered, just without a
   * link.
   */
  #allowedPage(): string | undefined {
    const url = this.#downloadPage()
    if (isAllowedAddress(url)) return url
    logger.warn('手动下载地址不在白名单内，已忽略', { url })
    return undefined
  }

  #tell(window: BrowserWindow, progress: UpdateProgress): void {
    // version comes after the spread and so wins over one in progress; it is undefined until a
    // manifest is kept.
    push(window, updateIpc.progress, { ...progress, version: this.#manifest?.version })
  }
}

/** The asking window may have been closed in the meantime. */
function windowForDownload(asking: BrowserWindow): BrowserWindow {
  // Falls back to the focused window, then to the first open one; with none left the download
  // fails.
  const window = asking.isDestroyed()
    ? (BrowserWindow.getFocusedWindow() ?? BrowserWindow.getAllWindows()[0])
    : asking
  if (!window) throw new Error('无可用窗口用于下载更新')
  return window
}

/**
 * One shared instance, as only callers of the same instance can join a running installation.
 */
export const updateService = new UpdateService()
