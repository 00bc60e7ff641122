/*
 * Puts total assets, total liabilities, net profit and operating cash flow on one card, taken from
 * three statements that are read elsewhere and handed in. Each statement fills its tiles on its
 * own, so one that is late or failed doesn't hold back the others. An amount that isn't there is
 * drawn as zero.
 */
import { TrendDownIcon } from '@phosphor-icons/react/TrendDown'
import { TrendUpIcon } from '@phosphor-icons/react/TrendUp'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { formatCompactAmount, toCents } from '#domain/money.ts'
import type { AccountingPeriod } from '#domain/period/api.ts'
import { periodName } from '#domain/period/periods.ts'
import type { Statements } from './statements.ts'

interface FinanceOverviewProps extends Pick<Statements, 'balanceSheet' | 'incomeStatement' | 'cashFlow'> {
  period: AccountingPeriod | undefined
}

/** The four figures that people look for on their way. */
export function FinanceOverview({ period, ...statements }: FinanceOverviewProps) {
  // Any of the three may be undefined while its read is under way, hence the optional access in
  // all that follows.
  const [balanceSheet, incomeStatement, cashFlow] = [
    statements.balanceSheet.data,
    statements.incomeStatement.data,
    statements.cashFlow.data,
  ]
  const currency = useBookCurrency()
  // Stays undefined without a successful income statement, which keeps an unknown profit apart
  // from one of zero.
  const profit = incomeStatement?.success ? incomeStatement.summary.net_profit : undefined
  // A missing profit counts as 0 here and so is no loss.
  const isLoss = toCents(profit ?? '0') < 0n
  const Sign = profit !== undefined && !isLoss ? TrendUpIcon : TrendDownIcon
  // `amount` can be a string, `false` or undefined, depending on where the chain stops; the `||
  // '0'` at the drawing covers the last two.
  const tiles = [
    { label: '资产总额', amount: balanceSheet?.success && balanceSheet.assets.total_assets.current_amount },
    { label: '负债合计', amount: balanceSheet?.success && balanceSheet.liabilities.total_liabilities.current_amount },
    { label: '净利润', amount: profit, tone: isLoss ? 'text-destructive' : 'text-success', sign: <Sign aria-hidden /> },
    { label: '经营现金流', amount: cashFlow?.success && cashFlow.operating_activities_total.current_amount },
  ]
  // Only a quarter is called by its name; any other period, or none, reads 当前会计期间. The unit falls
  // back to 元 until the balance sheet is there.
  return (
    <Card role="region" aria-label="财务概览" className="p-3">
      <div className="flex items-start justify-between gap-3">
        <div>
          <h2 className="font-semibold text-base">财务概览</h2>
          <p className="text-muted-foreground text-xs">
            {period?.period_type === 'quarter' ? periodName(period) : '当前会计期间'}
          </p>
        </div>
        <span className="text-muted-foreground text-xs">
          单位：{balanceSheet?.success ? balanceSheet.header.unit : '元'}
        </span>
      </div>
      <dl className="mt-2 grid grid-cols-2 gap-2">
        {tiles.map(({ label, amount, tone, sign }) => (
          <div key={label} className="rounded-button bg-muted/60 px-3 py-2">
            <dt className="text-muted-foreground text-xs">{label}</dt>
            <dd className={cn('flex items-center gap-1 font-semibold text-base tabular-nums', tone)}>
              {formatCompactAmount(amount || '0', currency)}
              {sign}
            </dd>
          </div>
        ))}
      </dl>
    </Card>
  )
}
