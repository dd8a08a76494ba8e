/**
 * Lists the screen-share packages with their limits and prices, and finds one by its type. The
 * free one stands apart because packageOf also falls back to it.
 */
const free = {
  package_type: 1,
  package_name: '免费版',
  description: '偶尔分享一局，够用就好',
  badge_text: '',
  monthly_init_times: 30,
  /** Minutes. */
  max_single_duration: 60,
  max_audience: 10,
  max_resolution: '720p',
  max_fps: 30,
  allow_window_share: 1,
  allow_kick_audience: 0,
  allow_cover: 0,
  convert_base_price: 0,
  skus: [] as { sku_id: number; days: number; name: string; price_zs: number; price_rmb: number }[],
}

/** What each screen-share package allows; an empty resolution has no limit. */
export const sharePackages = [
  free,
  {
    package_type: 2,
    package_name: '标准版',
    description: '全高清画面，适合复盘与教学',
    badge_text: '最多人选',
    monthly_init_times: 200,
    max_single_duration: 240,
    max_audience: 50,
    max_resolution: '1080p',
    max_fps: 30,
    allow_window_share: 1,
    allow_kick_audience: 1,
    allow_cover: 1,
    convert_base_price: 0.6,
    skus: [
      { sku_id: 21, days: 30, name: '月卡', price_zs: 180, price_rmb: 18 },
      { sku_id: 22, days: 90, name: '季卡', price_zs: 480, price_rmb: 48 },
    ],
  },
  {
    package_type: 3,
    package_name: '高级版',
    description: '原画 60 帧，整场赛事一次播完',
    badge_text: '',
    monthly_init_times: 1000,
    max_single_duration: 720,
    max_audience: 200,
    max_resolution: '',
    max_fps: 60,
    allow_window_share: 1,
    allow_kick_audience: 1,
    allow_cover: 1,
    convert_base_price: 1.2,
    skus: [
      { sku_id: 31, days: 30, name: '月卡', price_zs: 360, price_rmb: 36 },
      { sku_id: 32, days: 90, name: '季卡', price_zs: 960, price_rmb: 96 },
    ],
  },
]

/**
 * Taken from the list, so that the type follows its fields. The cast on the free package's empty
 * skus gives that array its element type.
 */
export type SharePackage = (typeof sharePackages)[number]

/**
 * Matches package_type, not the position in the list; a type that isn't listed, such as 7, gives
 * the free package, never undefined. It returns the listed object itself, so callers mustn't
 * change it.
 */
export const packageOf = (type: number): SharePackage =>
  sharePackages.find(({ package_type }) => package_type === type) ?? free
