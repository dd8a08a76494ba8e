/*
 * Keeps the configuration of the official emoji and turns file names into picture addresses. A
 * store starts with the configuration kept from an earlier load, or else with the built-in one,
 * and replaces it once the server's has been loaded and checked. Fetched and kept data pass
 * through the same normalizing, which fixes the folder, the valid names and their order. The
 * options for choosing are computed from the shared store's reactive state, so they follow a later
 * load by themselves.
 */
import { computed, shallowReactive } from 'vue'
import { numberOf, readObject } from '@/client/core/api/readers'
import { storedText } from '@/client/core/storage/storedText'
import { buildSettings } from '@/shared/buildSettings'
import { fetchRemoteBytes } from '../media/remoteBytes'

/** The platform's own emoji: pictures in one folder, sent by their file names. */
export interface OfficialEmojiConfig {
  type: 2
  /** The folder's address. */
  url: string
  data: { name: string; label: string }[]
  /**
   * File names from data, in the order in which they are offered.
   */
  list: string[]
}

export interface OfficialEmojiEntry {
  name: string
  label: string
  url: string
}

/**
 * A function, so that the build settings are read at each use and not once at import.
 */
const defaultFolder = () => `${buildSettings.emojiContentBase}/lmemoji`

const builtIn: Record<string, string> = {
  hello: '你好',
  thanks: '谢谢',
  cheer: '加油',
  morning: '早安',
  night: '晚安',
  laugh: '大笑',
  shocked: '震惊',
  shy: '害羞',
  thinking: '思考',
  love: '比心',
  received: '收到',
  haha: '哈哈',
  cry: '想哭',
  angry: '生气',
  playful: '调皮',
  proud: '得意',
  like: '点赞',
  hug: '拥抱',
  wronged: '委屈',
  bye: '再见',
  gofight: '冲鸭',
  heart: '爱心眼',
  hardwork: '辛苦了',
  dizzy: '头晕',
}

const configOf = (url: string, data: OfficialEmojiConfig['data']): OfficialEmojiConfig => ({
  type: 2,
  url,
  data,
  list: data.map(({ name }) => name),
})

export const defaultOfficialEmojiConfig = (): OfficialEmojiConfig =>
  configOf(
    defaultFolder(),
    Object.entries(builtIn).map(([name, label]) => ({ name: `@custom_${name}.svg`, label })),
  )

export const isOfficialEmojiName = (name: unknown): name is string =>
  typeof name === 'string' && /^@?[\w.-]+\.(svg|png|gif)$/.test(name) && !name.includes('..')

/** Only the platform's own server is asked for pictures; it is reached as the build says. */
function contentFolder(url: unknown): string | undefined {
  if (typeof url !== 'string' || !URL.canParse(url)) return
  // Scheme, host and port must all agree with the build's address.
  const isOwn = new URL(url).origin === new URL(buildSettings.emojiContentBase).origin
  return isOwn ? url.replace(/\/+$/, '') : undefined
}

/**
 * Checks folder and name itself, so that a caller can pass either unchecked; undefined if one
 * fails.
 */
export function officialEmojiFileUrl(folder: string, name: string): string | undefined {
  const url = contentFolder(folder)
  return url && isOfficialEmojiName(name) ? `${url}/${name}` : undefined
}

/** Reads the server's configuration, or one that was kept; nothing when it names no emoji. */
export function normalizeOfficialEmojiConfig(value: unknown): OfficialEmojiConfig | undefined {
  const record = readObject(value)
  if (numberOf(record?.type) !== 2 || !Array.isArray(record?.data)) return
  // Keyed by name, so a repeated name overwrites the entry but keeps its first position.
  const entries = new Map<unknown, { name: string; label: string }>()
  for (const entry of record.data) {
    const { name, label } = readObject(entry) ?? {}
    if (!isOfficialEmojiName(name)) continue
    entries.set(name, { name, label: typeof label === 'string' ? label : name })
  }
  if (!entries.size) return

  const named = Array.isArray(record.list) ? [...new Set(record.list)] : []
  // Follows the server's order and skips names without an entry. If none is left, all entries are
  // used in the order of the data.
  const listed = named.map((name) => entries.get(name)).filter((entry) => entry !== undefined)
  return configOf(
    contentFolder(record.url) ?? defaultFolder(),
    listed.length ? listed : [...entries.values()],
  )
}

/**
 * Gives undefined for a name that the configuration doesn't hold, even if it is well formed.
 */
export function resolveOfficialEmoji(
  { url: folder, data }: OfficialEmojiConfig,
  name: string,
): OfficialEmojiEntry | undefined {
  const entry = data.find((each) => each.name === name)
  const url = entry && officialEmojiFileUrl(folder, name)
  return url ? { ...entry, url } : undefined
}

interface ConfigLoader {
  fetchConfigJson: (address: string) => Promise<unknown>
}

const remoteLoader: ConfigLoader = {
  fetchConfigJson: async (address) =>
    JSON.parse(new TextDecoder().decode(await fetchRemoteBytes(address))),
}

const kept = storedText('lumora:official-emoji-config')

function readKept(): OfficialEmojiConfig | undefined {
  try {
    // Kept data is checked again, so a folder from a build with another origin gives way to the
    // default one. Nothing kept, or text that isn't JSON, ends in the catch.
    return normalizeOfficialEmojiConfig(JSON.parse(kept.read() ?? ''))
  } catch {
    return
  }
}

interface OfficialEmojiState {
  config: OfficialEmojiConfig
  remoteState: 'idle' | 'loading' | 'loaded' | 'error'
}

export function createOfficialEmojiConfigStore(loader = remoteLoader) {
  const state = shallowReactive<OfficialEmojiState>({
    config: readKept() ?? defaultOfficialEmojiConfig(),
    remoteState: 'idle',
  })
  // The load under way, shared by those who ask meanwhile.
  let loading: Promise<OfficialEmojiState> | undefined

  async function load(): Promise<OfficialEmojiState> {
    state.remoteState = 'loading'
    const answer = await loader
      .fetchConfigJson(`${defaultFolder()}/config.json`)
      .catch(() => undefined)
    const config = normalizeOfficialEmojiConfig(answer)
    // A failed request and an unusable answer are treated alike: the present configuration stays,
    // and so does the kept one.
    if (config) {
      kept.write(JSON.stringify(config))
      state.config = config
    }
    state.remoteState = config ? 'loaded' : 'error'
    // Cleared so that a later retry starts anew. It runs after an await, hence after retry has
    // stored the promise.
    loading = undefined
    return state
  }

  // Loads again even after success, but joins a load that is under way.
  const retry = () => {
    loading ??= load()
    return loading
  }

  return {
    state,
    getConfig: () => state.config,
    // Waits for a load unless one has succeeded. A failure doesn't reject: callers see it in
    // remoteState.
    ensureLoaded: async () => (state.remoteState === 'loaded' ? state : retry()),
    retry,
  }
}

export const officialEmojiConfigStore = createOfficialEmojiConfigStore()

/** What can be chosen now, following later loads. */
export function useOfficialEmojiOptions() {
  const config = computed(officialEmojiConfigStore.getConfig)
  const optionsOf = (from: OfficialEmojiConfig) =>
    from.list.map((name) => resolveOfficialEmoji(from, name)).filter((entry) => entry !== undefined)
  const options = computed(() => optionsOf(config.value))
  // The built-in configuration supplies the icon when no option can be resolved.
  const entryIconUrl = computed(
    () => (options.value[0] ?? optionsOf(defaultOfficialEmojiConfig())[0])?.url,
  )
  return { config, options, entryIconUrl }
}
