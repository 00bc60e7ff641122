import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { WarningBar } from '#client/ui/alert.tsx'
import type { CardFact } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import type { Account } from '#domain/bookkeeping/api.ts'
import type { Day } from '#domain/dates.ts'
import type { OpeningTrialBalanceResult } from '#domain/ledgers/api.ts'
import { incomeGapOf } from '#domain/ledgers/old-books.ts'
import { openingTotals } from '#domain/ledgers/opening.ts'
import { formatAmount } from '#domain/money.ts'
import type { OpeningBalanceData } from './opening-balance-data.ts'

/** Of what is stored: whether the books balance, and what they begin with. */
export function storedFacts(check: OpeningTrialBalanceResult, currency: string): CardFact[] {
  const money = (amount: string) => formatAmount(amount, currency)
  return [
    {
      name: '试算平衡检查',
      value: check.debit_credit_balanced && check.is_balanced ? '平衡' : '不平衡',
      note: [
        `借方 = 贷方 借: ${money(check.total_debit)} 贷: ${money(check.total_credit)}`,
        `资产 = 负债 + 权益 差额: ${money(check.difference.replace('-', ''))}`,
      ].join('\n'),
      isOpen: !(check.debit_credit_balanced && check.is_balanced),
    },
    { name: '总资产', value: money(check.asset_total) },
    { name: '负债', value: money(check.liability_total) },
    { name: '权益', value: money(check.equity_total) },
  ]
}

export const StoredImbalance = ({ difference }: { difference: string }) => (
  <WarningBar
    title={`试算不平衡，相差 ${difference}`}
    text="请检查科目余额录入是否正确。资产类科目填借方,负债和权益类科目填贷方。"
  />
)

/** Speaks of what is typed, before it is saved. */
export function InputBalance({ data, className }: { data: OpeningBalanceData; className?: string }) {
  const currency = useBookCurrency()
  const { difference } = openingTotals(data.rows)
  const isBalanced = difference === 0n
  const Mark = isBalanced ? CheckCircleIcon : WarningCircleIcon
  return (
    <p
      role="status"
      className={cn(
        'flex items-center gap-1.5 font-normal text-xs',
        isBalanced ? 'text-muted-foreground' : 'text-destructive',
        className,
      )}
    >
      <Mark aria-hidden weight="duotone" className={cn('size-icon shrink-0', isBalanced && 'text-success')} />
      {isBalanced
        ? `当前输入的借贷平衡${data.hasUnsavedChanges ? '，可以保存并生成期初凭证。' : ''}`
        : `当前输入的借贷不平衡，差额 ${formatAmount(difference, currency)}。期初凭证要求借贷相等，请调整后再保存。`}
    </p>
  )
}

interface YearBeforeCheckProps {
  accounts: readonly Account[]
  data: OpeningBalanceData
  openingDay: Day
}

/** Without them, or while they are off, the forms leave out what they would have to guess. */
export function YearBeforeCheck({ accounts, data, openingDay }: YearBeforeCheckProps) {
  const currency = useBookCurrency()
  const moved = openingTotals(data.rows.map(({ yearDebit, yearCredit }) => ({ debit: yearDebit, credit: yearCredit })))
  const isTold = moved.debit !== 0n || moved.credit !== 0n
  if (isTold && moved.difference === 0n) return <IncomeGapBar accounts={accounts} data={data} />
  return (
    <WarningBar
      title={
        isTold ? `本年累计发生额借贷不平，相差 ${formatAmount(moved.difference, currency)}` : '请补录本年累计发生额'
      }
      text={`账簿从年中开始：填写各科目年初至 ${openingDay} 的累计借方和贷方后，报表才有年初余额和本年累计。`}
    />
  )
}

/** Interest received in the midst of expenses looks like a part of their transfer to the year's profit. */
function IncomeGapBar({ accounts, data }: Pick<YearBeforeCheckProps, 'accounts' | 'data'>) {
  const currency = useBookCurrency()
  const rows = new Map(data.rows.map((row) => [row.accountId, row]))
  const gap = incomeGapOf(
    accounts.map(({ id, code, name, account_type: type, balance_direction: direction }) => {
      const row = rows.get(id)
      return { id, code, name, type, direction, movedBefore: row && { debit: row.yearDebit, credit: row.yearCredit } }
    }),
  )
  if (!gap) return null
  const named = gap.accounts.slice(0, 3).map(({ code, name }) => `${code} ${name}`)
  return (
    <WarningBar
      title={`各科目的本年累计与本年利润相差 ${formatAmount(gap.amount, currency)}`}
      text={`${named.join('、')}${gap.accounts.length > 3 ? ' 等' : ''}中有一个还记过相反方向（如利息收入、销售退回）。把该金额从它的本年累计借方和贷方中同时减去，利润表才能列出各项。`}
    />
  )
}
