/** Yuan as they stand in a task: "¥1,234.50"; a text as it is, and "—" where nothing is known. */
export function formatTaxAmount(value: number | string | null | undefined): string {
  if (value === null || value === undefined) return '—'
  if (typeof value === 'string') return value
  const figure = Math.abs(value).toLocaleString('zh-CN', { minimumFractionDigits: 2, maximumFractionDigits: 3 })
  return value < 0 ? `-¥${figure}` : `¥${figure}`
}
