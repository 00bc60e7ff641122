/*
 * Draws the four financial statements from results that have already succeeded. Each result is
 * turned into a sheet, and the same sheet goes to the card and to its export, so both work from
 * the same rows. The balance sheet also reads the traces of its lines and can lead to the ledger
 * behind them. The income statement and the cash flow share `Flow`, whose previews know amounts
 * only, and the changes in equity have no preview. `useHasCards` picks the phone layout over the
 * wide one.
 */
import { WarningIcon } from '@phosphor-icons/react/Warning'
import type { ReactNode } from 'react'
import { Link } from 'react-router'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { amountLook } from '#client/ui/amount-cell.tsx'
import { cn } from '#client/ui/cn.ts'
import { useHasCards } from '#client/ui/page-place.tsx'
import type {
  BalanceSheetResult,
  CashFlowStatementResult,
  EquityChangesResult,
  IncomeStatementResult,
} from '#domain/ledgers/statements/api.ts'
import { formatAmount, toCents } from '#domain/money.ts'
import { LineTracePreview, useLineTraces, useOpenLedger } from './line-trace.tsx'
import { balanceSheetOf, cashFlowOf, equityChangesOf, incomeStatementOf, type Sheet, type SheetRow } from './sheets.ts'
import { StatementCard } from './statement-card.tsx'
import { StatementExport } from './statement-export.tsx'

/**
 * Keeps only the successful form of a result. A caller has to deal with a failure first, and the
 * statements below then read their fields without asking again.
 */
type Done<Result> = Extract<Result, { success: true }>

interface StatementProps<Result> {
  result: Done<Result>
  periodId: string
}

interface BalanceSheetProps extends StatementProps<BalanceSheetResult> {
  /**
   * Only adds a notice above the sheet; the sheet is drawn either way.
   */
  isOpeningMissing: boolean
}

/**
 * An unbalanced sheet gets its own alert with the difference on a phone. On wider screens a status
 * line under the sheet tells instead that the traces are still loading.
 */
export function BalanceSheet({ result, periodId, isOpeningMissing }: BalanceSheetProps) {
  const currency = useBookCurrency()
  const isPhone = useHasCards()
  const { traces, isLoading } = useLineTraces(periodId)
  const openLedger = useOpenLedger()
  const sheet = balanceSheetOf(result)
  // On wide screens each name gets a preview, even before its trace has come or where there is
  // none. On a phone a name becomes a button straight to the ledger, but only if its trace names
  // at least one account; otherwise it stays plain text.
  const nameOf = (row: SheetRow) => {
    // A row without a number looks up 0, so the map can be asked without a check beforehand.
    const trace = traces.get(row.no ?? 0)
    if (!isPhone) return <LineTracePreview row={row} periodId={periodId} trace={trace} onOpenLedger={openLedger} />
    if (!trace || trace.navigation.accountIds.length === 0) return row.name
    return (
      <button
        type="button"
        className="focus-ring -my-2 min-h-11 rounded-button text-left text-primary underline-offset-4 hover:underline"
        onClick={() => openLedger(trace)}
      >
        {row.name}
      </button>
    )
  }
  return (
    <div className="grid gap-3">
      {isOpeningMissing && (
        <Alert className="border">
          <WarningIcon aria-hidden className="text-warning" />
          <AlertDescription>
            年初余额尚未录入，报表中「年初余额」列将显示为 0，不影响本期数据。 如需对比数，请前往{' '}
            <Link to="/opening-balances" className="text-primary underline underline-offset-4">
              期初余额
            </Link>{' '}
            页面录入。
          </AlertDescription>
        </Alert>
      )}
      <StatementCard sheet={sheet} nameOf={nameOf} actions={<StatementExport sheet={sheet} periodId={periodId} />}>
        {isPhone && !result.is_balanced && (
          <p role="alert" className="text-center font-medium text-destructive text-sm">
            不平: 差额 {formatAmount(result.validation.difference, currency)}
          </p>
        )}
        {!isPhone && isLoading && (
          <p role="status" className="border-t px-table-cell-x py-2 text-muted-foreground text-xs">
            正在加载报表行构成…
          </p>
        )}
      </StatementCard>
    </div>
  )
}

/** Of a flow no accounts are told, only its amounts. */
function Flow({ sheet, periodId, children }: { sheet: Sheet; periodId: string; children?: ReactNode }) {
  const isPhone = useHasCards()
  // Against the prior year both columns cover equal stretches, so a change between them means
  // something. With any other second column the preview leaves out the earlier amount and the
  // change.
  const isComparable = sheet.header.second_column === 'prior_year'
  return (
    <StatementCard
      sheet={sheet}
      {...(!isPhone && {
        // On a phone the spread of `false` adds nothing, so the card gets no `nameOf` at all.
        nameOf: (row: SheetRow) => <LineTracePreview row={row} periodId={periodId} isComparable={isComparable} />,
      })}
      actions={<StatementExport sheet={sheet} periodId={periodId} />}
    >
      {children}
    </StatementCard>
  )
}

export const IncomeStatement = ({ result, periodId }: StatementProps<IncomeStatementResult>) => (
  <Flow sheet={incomeStatementOf(result)} periodId={periodId}>
    <IncomeSummary summary={result.summary} />
  </Flow>
)

export const CashFlow = ({ result, periodId }: StatementProps<CashFlowStatementResult>) => (
  <Flow sheet={cashFlowOf(result)} periodId={periodId} />
)

export function EquityChanges({ result, periodId }: StatementProps<EquityChangesResult>) {
  const sheet = equityChangesOf(result)
  // Without `nameOf`, the rows here have neither a preview nor a way to a ledger.
  return <StatementCard sheet={sheet} actions={<StatementExport sheet={sheet} periodId={periodId} />} />
}

/**
 * The phone shows three tiles, the wide layout one line that also has the profit margin.
 */
function IncomeSummary({ summary }: Pick<Done<IncomeStatementResult>, 'summary'>) {
  const currency = useBookCurrency()
  const isPhone = useHasCards()
  const { total_revenue, total_expenses, net_profit, profit_margin } = summary
  // Formatted once for both layouts; `amountLook` further down takes this text, not the raw
  // amount.
  const profit = formatAmount(net_profit, currency)
  if (isPhone) {
    // Compared as whole cents in a bigint, which avoids rounding. A profit of exactly zero isn't
    // below `0n` and so takes the colour of success.
    const tone = toCents(net_profit) < 0n ? 'text-destructive' : 'text-success'
    return (
      <dl className="grid grid-cols-2 gap-2 text-sm">
        <Tile label="营业收入">{formatAmount(total_revenue, currency)}</Tile>
        <Tile label="营业支出">{formatAmount(total_expenses, currency)}</Tile>
        <Tile label="净利润" className={cn('col-span-2', tone)}>
          {profit}
        </Tile>
      </dl>
    )
  }
  // A margin of null reads `--`, while a real zero still reads 0.00%; a margin of 8.5 becomes
  // 8.50%.
  return (
    <dl className="flex flex-wrap items-baseline justify-between gap-x-8 gap-y-2 border-t bg-sidebar px-table-cell-x py-3 text-sm">
      <Figure label="收入合计:" className="tabular-nums">
        {formatAmount(total_revenue, currency)}
      </Figure>
      <Figure label="费用合计:" className="tabular-nums">
        {formatAmount(total_expenses, currency)}
      </Figure>
      <Figure label="净利润:" className={cn('font-semibold text-base text-primary', amountLook(profit))}>
        {profit}
      </Figure>
      <Figure label="利润率:">{profit_margin === null ? '--' : `${profit_margin.toFixed(2)}%`}</Figure>
    </dl>
  )
}

interface FigureProps {
  label: string
  className?: string
  children: ReactNode
}

/**
 * `className` goes to the value alone, so the label stays muted whatever the tone.
 */
const Figure = ({ label, className, children }: FigureProps) => (
  <div className="flex items-baseline gap-2">
    <dt className="text-muted-foreground">{label}</dt>
    <dd className={cn('font-medium', className)}>{children}</dd>
  </div>
)

/**
 * Here `className` goes to the whole box, because a tile may need to span both columns; the label
 * sets its own colour and so keeps it.
 */
const Tile = ({ label, className, children }: FigureProps) => (
  <div className={cn('rounded-button bg-muted/60 px-3 py-2', className)}>
    <dt className="text-muted-foreground text-xs">{label}</dt>
    <dd className="font-semibold tabular-nums">{children}</dd>
  </div>
)
