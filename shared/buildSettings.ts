/** Everything that a build decides: addresses, names and the client's version. */
export interface BuildSettings {
  version: string
  commitHash: string
  /** Address of the platform's HTTP API, without a final "/". */
  apiBase: string
  /** Address before "level/Small_12.png" and other pictures that the platform keeps. */
  imageBase: string
  emojiContentBase: string
  emojiArtworkPage: string
  /** The help pages of invitation activities and rank rules live at an address of their own. */
  secondHelpBase: string
  /** The messaging account that writes the server's room signals; "administrator" when absent. */
  imSignalAccount?: string
  /** The package of the messaging SDK; without one the stand-in is built in. */
  imSdk?: string
  /** The package of the realtime SDK; without one the stand-in is built in. */
  trtcSdk?: TrtcSdkPackage
  captchaAppId: string
  /** Tried in this order. */
  captchaScripts: string[]
  updateManifests: { win32: string; darwin: string }
  updatePages: { win32: string; darwinArm64: string; darwinX64: string }
  /** Addresses below which packages and download pages may lie. */
  updateAllowList: string[]
  /** Whole origins of the platform's web pages that may use the web-page bridge. */
  webPageOrigins: string[]
  /** The global name under which those pages look the bridge up. */
  webPageBridgeName: string
}

declare const __BUILD_SETTINGS__: BuildSettings

/** Where the realtime SDK keeps what the client loads; places count from the package's folder. */
interface TrtcSdkPackage {
  package: string
  /** The file that exports the class `TrtcCloud`, below "build/Release". */
  nativeModule: string
  /** The module with the classes of call parameters. */
  defineTypes: string
  /** The module with the classes that draw frames into a page. */
  renderers: string
}

export const buildSettings = __BUILD_SETTINGS__
