import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import { useRead } from '#client/core/query/use-read.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardBar, type CardFact } from '#client/ui/card.tsx'
import { type Column, DataTable, recordsOf } from '#client/ui/data-table.tsx'
import { ListState, listed } from '#client/ui/list-state.tsx'
import type { DateRange } from '#domain/date-presets.ts'
import { type TrialBalanceReport, type TrialBalanceRow, trialBalanceApi } from '#domain/ledgers/trial-balance.ts'
import { formatAmount } from '#domain/money.ts'
import { AccountTypeLabels, balance, isTopLevel } from './account-types.ts'
import { AccountHeading, accountName, CardFigures } from './card-figures.tsx'
import { ExportMenu } from './export-menu.tsx'
import { daysOf, hasBothDays, NothingBooked, periodOf, ReportHelp } from './report-parts.tsx'
import { TrialBalanceDiagnosisPanel } from './trial-balance-diagnosis.tsx'

const amount = { isAmount: true, isBlankAtZero: true, width: 'w-48 @max-5xl:w-35' }
const movement = { ...amount, hasTotal: isTopLevel }
const closing = balance<TrialBalanceRow>((row) => row.balance)

const columns: Column<TrialBalanceRow>[] = [
  { title: '科目代码', value: (row) => row.account_code, isQuiet: true, width: 'w-28 @max-5xl:w-25' },
  accountName,
  {
    title: '类型',
    value: (row) => AccountTypeLabels[row.account_type],
    isQuiet: true,
    width: 'w-24 @max-5xl:w-18',
  },
  { title: '借方金额', value: (row) => row.debit_amount, ...movement },
  { title: '贷方金额', value: (row) => row.credit_amount, ...movement },
  { title: '余额', ...amount, ...closing, width: 'w-54 @max-5xl:w-40' },
]

/** Whether the books balance and, where they don't, why. */
export function TrialBalance({ days }: { days: DateRange }) {
  const isAsked = hasBothDays(days)
  const report = useRead('trial-balance', trialBalanceApi.report, { query: daysOf(days) }, { enabled: isAsked })
  const rows = isAsked && report.data ? report.data.accounts : []
  const shown = rows.length > 0 ? report.data : undefined
  return (
    <Card>
      <CardBar
        title="试算平衡表"
        note={
          <>
            {periodOf(days)}
            {shown && <Verdict {...shown} />}
          </>
        }
        facts={useTotals(shown)}
      >
        <ExportMenu name="试算平衡表" period={periodOf(days)} rows={recordsOf(rows, columns)} />
      </CardBar>
      {isAsked ? (
        <ListState list={report} what="试算平衡表">
          {(report) => (report.accounts.length > 0 ? <Report report={report} days={days} /> : <NothingMoved />)}
        </ListState>
      ) : (
        <ReportHelp
          title="如何使用试算平衡表？"
          tip="提示：请先在&quot;智能记账&quot;中录入凭证，系统会自动生成试算平衡表。"
        >
          试算平衡表用于检查账簿借贷是否平衡。系统会自动计算所有科目的借贷发生额。
        </ReportHelp>
      )}
    </Card>
  )
}

const NothingMoved = () => (
  <NothingBooked
    icon={ScalesIcon}
    title="该期间暂无数据"
    description="试算平衡表需要先录入凭证。请使用 AI 记账或手动录入凭证后查看。"
  />
)

function Report({ report, days }: { report: TrialBalanceReport; days: DateRange }) {
  const currency = useBookCurrency()
  return (
    <>
      {report.gap && (
        <p role="note" className="border-b px-table-cell-x py-2 text-muted-foreground text-xs">
          {report.gap}
        </p>
      )}
      {!report.is_balanced && (
        <div className="grid gap-3 border-b p-3">
          <section className="rounded-card border border-warning/30 bg-warning/10 px-3 py-2 text-sm">
            <h3 className="font-medium text-warning">不平衡警告</h3>
            <p>
              借方合计与贷方合计不相等，差额为 {formatAmount(report.difference, currency)}。
              请检查凭证录入是否正确，确保每笔凭证的借贷平衡。
            </p>
          </section>
          {/* What was found for other days, or is still on its way, goes with them. */}
          <TrialBalanceDiagnosisPanel key={periodOf(days)} days={days} />
        </div>
      )}
      <DataTable
        label="试算平衡表"
        list={listed(report.accounts)}
        columns={columns}
        currency={currency}
        card={(row) => <RowCard row={row} />}
        keyOf={(row) => row.account_id}
        empty=""
      />
    </>
  )
}

const RowCard = ({ row }: { row: TrialBalanceRow }) => (
  <>
    <AccountHeading code={row.account_code} name={row.account_name} type={AccountTypeLabels[row.account_type]} />
    <CardFigures
      figures={[
        { name: '借方', amount: row.debit_amount },
        { name: '贷方', amount: row.credit_amount },
        { name: `余额 ${closing.side(row)}`, amount: closing.value(row), isOnWrongSide: closing.isOnWrongSide(row) },
      ]}
    />
  </>
)

const Verdict = ({ is_balanced }: TrialBalanceReport) => (
  <span role="status" className="ml-2">
    <ToneBadge
      tone={is_balanced ? 'success' : 'destructive'}
      className="gap-1"
      title={is_balanced ? sumsMatch : undefined}
    >
      {is_balanced ? <CheckCircleIcon aria-hidden /> : <WarningCircleIcon aria-hidden />}
      {is_balanced ? '账簿已平衡' : '账簿不平衡！'}
    </ToneBadge>
  </span>
)
const sumsMatch = '借方合计 = 贷方合计'

function useTotals(report: TrialBalanceReport | undefined): readonly CardFact[] {
  const currency = useBookCurrency()
  if (!report) return []
  const { total_debit, total_credit, difference, is_balanced } = report
  return [
    { name: '借方合计', value: formatAmount(total_debit, currency) },
    { name: '贷方合计', value: formatAmount(total_credit, currency) },
    { name: '借贷差额', value: formatAmount(is_balanced ? 0n : difference, currency), isOpen: !is_balanced },
  ]
}
