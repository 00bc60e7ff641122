const minute = 60_000

export function formatLastActive(moment: string | null, now = Date.now()): string {
  if (!moment) return '从未'
  const minutes = Math.floor((now - Date.parse(moment)) / minute)
  if (minutes < 1) return '刚刚'
  if (minutes < 60) return `${minutes} 分钟前`
  const hours = Math.floor(minutes / 60)
  return hours < 24 ? `${hours} 小时前` : `${Math.floor(hours / 24)} 天前`
}

export const deviceKindOf = (label: string): 'phone' | 'computer' =>
  /iphone|android|mobile|miniprogram|micromessenger/i.test(label) ? 'phone' : 'computer'
