import { absolute, formatFigure, notBelowZero, parseAmount, sumOf } from '../../money.ts'
import { type WorkpaperKind, WorkpaperKinds } from './kinds.ts'

interface Sum {
  parts: readonly string[]
  total: string
  /** Some state the total before it is taken off, others after. */
  earlierLoss?: string
}

const sums: Record<WorkpaperKind, Sum> = {
  hk_profits_tax: {
    parts: ['profit_before_tax_hkd', 'tax_adjustments_hkd'],
    total: 'assessable_profits_or_adjusted_loss_hkd',
    earlierLoss: 'loss_brought_forward_hkd',
  },
  mo_complementary_tax: { parts: ['accounting_profit_mop', 'tax_adjustments_mop'], total: 'taxable_income_mop' },
}

/** Names a result that doesn't follow from profit and adjustments, which only a person can put right. */
export function sumFault(kind: WorkpaperKind, figures: Readonly<Record<string, unknown>>): string | undefined {
  const amountOf = (name: string) => parseAmount(String(figures[name] ?? ''))
  const { parts, total, earlierLoss } = sums[kind]
  const stated = amountOf(total)
  const amounts = parts.flatMap((name) => amountOf(name) ?? [])
  if (stated === undefined || amounts.length < parts.length) return undefined
  const sum = sumOf(amounts)
  const loss = earlierLoss ? absolute(amountOf(earlierLoss) ?? 0n) : 0n
  // A loss is a figure of its own in Hong Kong; in Macau nothing is taxable then.
  const lawful = earlierLoss ? [sum, ...(sum > 0n ? [notBelowZero(sum - loss)] : [])] : [sum, notBelowZero(sum)]
  if (lawful.includes(stated)) return undefined
  const nameOf = (name: string) =>
    WorkpaperKinds[kind].amounts.find(({ value }) => value === name)?.label.replace(/（.*）$/, '')
  return `${parts.map(nameOf).join('与')}合计为 ${formatFigure(sum)}，与${nameOf(total)} ${formatFigure(stated)} 不符，请核对。`
}
