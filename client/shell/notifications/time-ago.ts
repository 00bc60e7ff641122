/**
 * Words a timestamp as Chinese relative time in the largest unit that fits, cut down to whole
 * units: 26 hours ago is 1天前.
 */
const units = [
  ['year', 365 * 86_400],
  ['month', 30 * 86_400],
  ['day', 86_400],
  ['hour', 3600],
  ['minute', 60],
] as const

const words = new Intl.RelativeTimeFormat('zh-CN')

export function timeAgoLabel(timestamp: string, now = Date.now()): string {
  const seconds = (Date.parse(timestamp) - now) / 1000
  // Without this check NaN would match no unit and read as less than a minute ago.
  if (Number.isNaN(seconds)) return ''
  const [unit, length] = units.find(([, size]) => Math.abs(seconds) >= size) ?? []
  return unit ? words.format(Math.trunc(seconds / length), unit) : '不到1分钟前'
}
