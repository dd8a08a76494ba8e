import packageJson from '@/package.json' with { type: 'json' }
import type { BuildSettings } from '@/shared/buildSettings'

/** The settings of a build that runs against the local platform at the given address. */
export function localSettings(platform: string): BuildSettings {
  return {
    version: packageJson.version,
    commitHash: 'local',
    apiBase: `${platform}/api`,
    imageBase: `${platform}/images`,
    emojiContentBase: `${platform}/emoji`,
    emojiArtworkPage: `${platform}/pages/emoji-artwork`,
    secondHelpBase: `${platform}/help-two`,
    captchaAppId: '190000001',
    captchaScripts: [`${platform}/captcha/first.js`, `${platform}/captcha/second.js`],
    updateManifests: {
      win32: `${platform}/updates/win32.yml`,
      darwin: `${platform}/updates/darwin.yml`,
    },
    updatePages: {
      win32: `${platform}/updates/pages/win32`,
      darwinArm64: `${platform}/updates/pages/darwin-arm64`,
      darwinX64: `${platform}/updates/pages/darwin-x64`,
    },
    updateAllowList: [`${platform}/updates/`],
    webPageOrigins: [platform],
    webPageBridgeName: 'LumoraBridge',
  }
}
