/** Ends a list that shows only the newest: "共 31 张，以上是最新的 20 张。" Nobody has counted them where the total is missing. */
export function newestShown(shown: number, total: number | undefined, unit: string): string {
  if (total !== undefined && total <= shown) return ''
  const all = total === undefined ? '还有更多' : `共 ${total} ${unit}`
  return `\n\n${all}，以上是最新的 ${shown} ${unit}。`
}
