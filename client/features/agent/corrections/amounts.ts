const figures = new Intl.NumberFormat('zh-CN', { minimumFractionDigits: 2, maximumFractionDigits: 3 })
const tenThousands = new Intl.NumberFormat('zh-CN')

/** Yuan as they stand in a task: "¥1,234.50"; a text as it is, and "—" where nothing is known. */
export function formatTaxAmount(value: number | string | null | undefined): string {
  if (value === null || value === undefined) return '—'
  if (typeof value === 'string') return value
  return `${value < 0 ? '-' : ''}¥${figures.format(Math.abs(value))}`
}

export const formatTenThousands = (value: number | null): string =>
  value === null ? '—' : `${tenThousands.format(value)} 万元`
