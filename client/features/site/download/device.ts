export type DevicePlatform = 'ios' | 'android' | 'macos' | 'windows' | 'harmony' | 'other'

const signs: readonly [DevicePlatform, RegExp][] = [
  ['android', /android/i],
  ['harmony', /harmonyos|hmscore|huawei_browser/i],
  ['ios', /iphone|ipad|ipod/i],
  ['macos', /mac os x|macintosh/i],
  ['windows', /windows/i],
]

/** What the visitor's device says of itself. An iPad calls itself a Mac, but takes fingers. */
export function detectDevicePlatform(): DevicePlatform {
  const agent = globalThis.navigator?.userAgent ?? ''
  const platform = signs.find(([, sign]) => sign.test(agent))?.[0] ?? 'other'
  return platform === 'macos' && /macintosh/i.test(agent) && 'ontouchend' in document ? 'ios' : platform
}
