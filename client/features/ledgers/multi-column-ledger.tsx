import { useState } from 'react'
import { forgetPrevious } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { useLastChoice } from '#client/core/workspace/last-choice.ts'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { type Column, DataTable, recordsOf } from '#client/ui/data-table.tsx'
import { ListState, listed } from '#client/ui/list-state.tsx'
import type { DateRange } from '#domain/date-presets.ts'
import {
  type MultiColumnLedgerResult,
  type MultiColumnParent,
  type MultiColumnSummaryResult,
  multiColumnApi,
  multiColumnParentPresets,
} from '#domain/ledgers/multi-column.ts'
import { formatAmount, toCents } from '#domain/money.ts'
import { ExportMenu } from './export-menu.tsx'
import { Problem, periodOf, procedureDaysOf } from './report-parts.tsx'

type Ledger = Extract<MultiColumnLedgerResult, { success: true }>
type Summary = Extract<MultiColumnSummaryResult, { success: true }>
type Day = Ledger['data'][number]

const parents = multiColumnParentPresets.map(({ code, name }) => ({ value: code, label: `${code} - ${name}` }))
const noData = '所选期间内无数据'

/** "12345678.90" */
const shortFigure = 11

const amountOn = (day: Day, code: string): string => day.columns[code]?.amount ?? '0.00'

type SubAccount = Ledger['sub_accounts'][number]

const hasMoved = ({ data }: Ledger, { code }: SubAccount): boolean =>
  data.some((day) => toCents(amountOn(day, code)) !== 0n)

const columnsOf = (accounts: readonly SubAccount[], width: string): Column<Day>[] => [
  { title: '日期', value: ({ date }) => date, width: 'w-28' },
  ...accounts.map(({ code, name }) => ({
    title: `${name} ${code}`,
    heading: (
      <span className="block leading-tight" title={name}>
        <span className="block truncate">{name}</span>
        <span className="font-normal text-micro tabular-nums">{code}</span>
      </span>
    ),
    value: (day: Day) => amountOn(day, code),
    isAmount: true,
    isBlankAtZero: true,
    hasTotal: true,
    width,
  })),
  { title: '合计', value: ({ total }) => total, isAmount: true, hasTotal: true, width },
]

/** What the accounts below one moved from day to day, side by side. */
export function MultiColumnLedger({ days }: { days: DateRange }) {
  const [parent, setParent] = useLastChoice<MultiColumnParent>(
    'multi-column-ledger',
    multiColumnParentPresets.map(({ code }) => code),
    multiColumnParentPresets[0].code,
  )
  const body = { p_parent_account_code: parent, ...procedureDaysOf(days) }
  const ledger = useRead('multi-column-ledger', multiColumnApi.ledger, { body }, forgetPrevious)
  const { data: totals } = useRead('multi-column-summary', multiColumnApi.summary, { body }, forgetPrevious)
  const name = multiColumnParentPresets.find(({ code }) => code === parent)?.name ?? ''
  const [isUnfolded, setUnfolded] = useState(false)
  const answer = ledger.data?.success ? ledger.data : undefined
  const moved = answer?.sub_accounts.filter((account) => hasMoved(answer, account)) ?? []
  const still = moved.length > 0 ? (answer?.sub_accounts.filter((account) => !moved.includes(account)) ?? []) : []
  const hasLongFigures = answer?.data.some(({ total }) => total.length > shortFigure)
  const columns = columnsOf(isUnfolded ? [...moved, ...still] : moved, hasLongFigures ? 'w-46' : 'w-36')
  return (
    <Card>
      <CardBar title="多栏式明细账" note={`${name} · ${periodOf(days)}`}>
        {still.length > 0 && (
          <Button
            type="button"
            variant="ghost"
            className="text-muted-foreground max-md:hidden"
            aria-expanded={isUnfolded}
            onClick={() => setUnfolded(!isUnfolded)}
          >
            {isUnfolded ? '收起' : '展开'}无发生额的 {still.length} 栏
          </Button>
        )}
        <Choice label="科目类别" className="w-52" value={parent} options={parents} onChange={setParent} />
        <ExportMenu
          name={`多栏式明细账 ${name}`}
          period={periodOf(days)}
          rows={answer ? recordsOf(answer.data, columns) : []}
        />
      </CardBar>
      <ListState list={ledger} what="多栏式明细账">
        {(answer) =>
          answer.success ? (
            <>
              <Days ledger={answer} columns={columns} />
              {totals?.success && answer.data.length > 0 && <Totals totals={totals} />}
            </>
          ) : (
            <Problem>{answer.error}</Problem>
          )
        }
      </ListState>
    </Card>
  )
}

function Days({ ledger, columns }: { ledger: Ledger; columns: Column<Day>[] }) {
  const currency = useBookCurrency()
  return (
    <DataTable
      label="多栏式明细账"
      list={listed(ledger.data)}
      columns={columns}
      currency={currency}
      hasManyColumns
      card={(day) => <DayCard day={day} ledger={ledger} currency={currency} />}
      keyOf={({ date }) => date}
      empty={noData}
    />
  )
}

/** On a phone, only what moved on the day. */
const DayCard = ({ day, ledger, currency }: { day: Day; ledger: Ledger; currency: string }) => (
  <>
    <p className="flex justify-between gap-3 font-medium">
      <span>{day.date}</span>
      <AmountText amount={formatAmount(day.total, currency)} />
    </p>
    <dl className="mt-1 grid gap-0.5 text-xs">
      {ledger.sub_accounts
        .filter(({ code }) => toCents(amountOn(day, code)) !== 0n)
        .map(({ code, name }) => (
          <div key={code} className="flex justify-between gap-3">
            <dt className="text-muted-foreground">{name}</dt>
            <dd className="tabular-nums">{formatAmount(amountOn(day, code), currency)}</dd>
          </div>
        ))}
    </dl>
  </>
)

function Totals({ totals: { summary, grand_total } }: { totals: Summary }) {
  const currency = useBookCurrency()
  const moved = summary.filter(({ transaction_count }) => transaction_count > 0)
  return (
    <section aria-label="汇总统计" className="border-t px-table-cell-x py-2.5">
      <h3 className="mb-1.5 font-medium text-muted-foreground text-xs">汇总统计</h3>
      <dl className="flex flex-wrap gap-x-6 gap-y-2 text-sm">
        {moved.map(({ code, name, total_amount, transaction_count }) => (
          <div key={code} className="min-w-30">
            <dt className="truncate text-muted-foreground text-xs" title={`${code} ${name}`}>
              {name}
            </dt>
            <dd className="whitespace-nowrap">
              <AmountText amount={formatAmount(total_amount, currency)} />{' '}
              <span className="text-muted-foreground text-xs">{transaction_count} 笔交易</span>
            </dd>
          </div>
        ))}
        <div>
          <dt className="text-muted-foreground text-xs">合计</dt>
          <dd className="font-semibold text-primary tabular-nums">{formatAmount(grand_total, currency)}</dd>
        </div>
      </dl>
    </section>
  )
}
