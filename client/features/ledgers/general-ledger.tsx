import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { type ReactNode, useState } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { type Column, recordsOf } from '#client/ui/data-table.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { type GeneralLedgerAccount, reportsApi } from '#domain/ledgers/api.ts'
import { formatAmount, formatCount, sumOf, toCents } from '#domain/money.ts'
import { balance, indentOf, isTopLevel } from './account-types.ts'
import { accountName } from './card-figures.tsx'
import { ExportMenu } from './export-menu.tsx'
import { LedgerLines } from './ledger-lines.tsx'
import { daysOf, hasBothDays, NothingBooked, periodOf, type ReportProps } from './report-parts.tsx'

interface Figure {
  title: string
  short: string
  value: (account: GeneralLedgerAccount) => string
  isBlankAtZero?: boolean
  side?: (account: GeneralLedgerAccount) => string
  isOnWrongSide?: (account: GeneralLedgerAccount) => boolean
  hasTotal?: typeof isTopLevel
}

const movement = { isBlankAtZero: true, hasTotal: isTopLevel }

const figures: Figure[] = [
  { title: '期初余额', short: '期初', ...balance<GeneralLedgerAccount>((account) => account.opening_balance) },
  { title: '本期借方', short: '借方', value: (account) => account.total_debit, ...movement },
  { title: '本期贷方', short: '贷方', value: (account) => account.total_credit, ...movement },
  { title: '期末余额', short: '期末', ...balance<GeneralLedgerAccount>((account) => account.closing_balance) },
]

const columns: Column<GeneralLedgerAccount>[] = [
  { title: '科目代码', value: (account) => account.account_code },
  accountName,
  ...figures.map((figure) => ({ ...figure, isAmount: true })),
]

interface GeneralLedgerProps extends ReportProps {
  onAccountSelect: (accountId: string) => void
}

export function GeneralLedger({ days, onAccountSelect, onOpenEntry }: GeneralLedgerProps) {
  const list = useRead(
    'general-ledger',
    reportsApi.generalLedger,
    { query: daysOf(days) },
    { enabled: hasBothDays(days) },
  )
  const [unfolded, setUnfolded] = useState<ReadonlySet<string>>(new Set())
  const toggle = (id: string) => {
    const next = new Set(unfolded)
    if (!next.delete(id)) next.add(id)
    setUnfolded(next)
  }
  const accounts = hasBothDays(days) ? list.data : []
  return (
    <Card>
      <CardBar title="总分类账" note={periodOf(days)}>
        <ExportMenu name="总分类账" period={periodOf(days)} rows={recordsOf(accounts ?? [], columns)} />
      </CardBar>
      <ListState list={{ ...list, data: accounts }} what="总分类账" failure="总分类账加载失败">
        {(accounts) =>
          accounts.length === 0 ? (
            <NothingBooked
              title="暂无数据"
              description="总账需要先录入凭证。请手动录入凭证或使用 AI 生成草稿后查看。"
            />
          ) : (
            <div className="@container text-sm">
              <Heading />
              {accounts.map((account) => (
                <AccountBlock
                  key={account.account_id}
                  account={account}
                  isUnfolded={unfolded.has(account.account_id)}
                  onToggle={() => toggle(account.account_id)}
                  onSelect={() => onAccountSelect(account.account_id)}
                  onOpenEntry={onOpenEntry}
                />
              ))}
              <Totals accounts={accounts} />
            </div>
          )
        }
      </ListState>
    </Card>
  )
}

/** One line each where there is room, else the figures below the name. */
const inColumns =
  '@min-ledger-row:grid-cols-[1rem_3.75rem_minmax(5rem,2fr)_minmax(7.25rem,1fr)_repeat(2,minmax(6.25rem,1fr))_minmax(7.25rem,1fr)_4rem] @min-ledger-row:gap-x-2'

const Heading = () => (
  <div
    aria-hidden
    className={cn(
      'hidden h-table-head items-center border-b bg-sidebar px-table-cell-x text-muted-foreground text-xs @min-ledger-row:grid',
      inColumns,
    )}
  >
    <span />
    <span>科目代码</span>
    <span>科目名称</span>
    {figures.map(({ title }) => (
      <span key={title} className="text-right">
        {title}
      </span>
    ))}
  </div>
)

const totalled = figures.filter(({ hasTotal }) => hasTotal)

function Totals({ accounts }: { accounts: readonly GeneralLedgerAccount[] }) {
  const currency = useBookCurrency()
  const top = accounts.filter(isTopLevel)
  return (
    <div
      className={cn(
        'flex min-h-table-row flex-wrap items-center justify-between gap-x-4 border-t border-t-input bg-sidebar px-table-cell-x font-semibold @max-ledger-row:py-2 @min-ledger-row:grid',
        inColumns,
      )}
    >
      <span className="@min-ledger-row:col-span-3">合计</span>
      <dl className="flex flex-wrap gap-x-4 @min-ledger-row:contents">
        {totalled.map(({ title, value }) => (
          <div
            key={title}
            className="flex items-baseline gap-2 @min-ledger-row:first:col-start-5 @min-ledger-row:block @min-ledger-row:text-right"
          >
            <dt className="font-normal text-muted-foreground text-xs @min-ledger-row:sr-only">{title}</dt>
            <dd className="tabular-nums">
              {formatAmount(sumOf(top.map((account) => toCents(value(account)))), currency)}
            </dd>
          </div>
        ))}
      </dl>
    </div>
  )
}

interface AccountBlockProps {
  account: GeneralLedgerAccount
  isUnfolded: boolean
  onToggle: () => void
  onSelect: () => void
  onOpenEntry: ReportProps['onOpenEntry']
}

function AccountBlock({ account, isUnfolded, onToggle, onSelect, onOpenEntry }: AccountBlockProps) {
  const { account_code: code, account_name: name } = account
  return (
    <section aria-label={`${code} ${name}`} className="border-b last:border-b-0">
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the marker is the button; the rest of the line is a larger target for a mouse */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the keyboard has the marker */}
      <div
        className={cn(
          'grid min-h-table-row cursor-pointer grid-cols-[1rem_auto_1fr_auto] items-center gap-x-2 gap-y-1.5 px-table-cell-x hover:bg-muted/50 @max-ledger-row:py-2',
          inColumns,
        )}
        onClick={onToggle}
      >
        <button
          type="button"
          aria-expanded={isUnfolded}
          aria-label={`${isUnfolded ? '收起' : '展开'} ${code} ${name}`}
          className="focus-ring relative rounded-button after:absolute after:-inset-2"
          onClick={(event) => {
            event.stopPropagation()
            onToggle()
          }}
        >
          <CaretRightIcon
            aria-hidden
            className={cn(
              'size-4 text-muted-foreground transition-transform duration-micro',
              isUnfolded && 'rotate-90',
            )}
          />
        </button>
        <span className="text-muted-foreground tabular-nums">{code}</span>
        <Selecting
          title={name}
          onSelect={onSelect}
          className={cn('truncate text-left underline-offset-4 hover:underline @max-ledger-row:pl-0', indentOf(code))}
        >
          {name}
        </Selecting>
        <Figures account={account} />
        <Selecting
          onSelect={onSelect}
          className="text-right text-primary text-xs underline-offset-4 hover:underline @max-ledger-row:col-start-4 @max-ledger-row:row-start-1"
        >
          查看明细账
        </Selecting>
      </div>
      {isUnfolded && <Lines account={account} onSelect={onSelect} onOpenEntry={onOpenEntry} />}
    </section>
  )
}

interface SelectingProps {
  title?: string
  onSelect: () => void
  className: string
  children: ReactNode
}

const Selecting = ({ title, onSelect, className, children }: SelectingProps) => (
  <button
    type="button"
    title={title}
    className={cn('focus-ring min-w-0 rounded-button', className)}
    onClick={(event) => {
      event.stopPropagation()
      onSelect()
    }}
  >
    {children}
  </button>
)

function Figures({ account }: { account: GeneralLedgerAccount }) {
  const currency = useBookCurrency()
  return (
    <dl className="@max-ledger-row:col-span-full grid @min-ledger-row:contents grid-cols-2 gap-x-4 gap-y-1 @max-ledger-row:text-xs @min-lg:@max-ledger-row:grid-cols-4">
      {figures.map(({ title, short, value, isBlankAtZero, side, isOnWrongSide }) => {
        const isBlank = isBlankAtZero && toCents(value(account)) === 0n
        const amount = isBlank ? '-' : formatAmount(value(account), currency)
        return (
          <div key={title} className="min-w-0 @min-ledger-row:text-right">
            <dt className="text-muted-foreground @min-ledger-row:sr-only">{short}</dt>
            <dd className="@min-ledger-row:flex items-baseline justify-end">
              {side && (
                <span className="mr-1 @min-ledger-row:mr-auto @min-4xl:pl-3 text-muted-foreground text-xs">
                  {side(account)}
                </span>
              )}
              <AmountText amount={amount} isOnWrongSide={isOnWrongSide?.(account)} />
            </dd>
          </div>
        )
      })}
    </dl>
  )
}

function Lines({ account, onSelect, onOpenEntry }: Pick<AccountBlockProps, 'account' | 'onSelect' | 'onOpenEntry'>) {
  const { account_code, account_name, transactions: lines, line_count: count } = account
  const sums = { debit: account.total_debit, credit: account.total_credit, closing: account.closing_balance }
  return (
    <div className="border-t bg-muted/20">
      {count > lines.length && (
        <p className="flex flex-wrap items-center gap-x-3 border-b px-table-cell-x py-1.5 text-muted-foreground text-xs">
          本期共 {formatCount(count)} 笔，以下是前 {lines.length} 笔；合计包含全部。
          <Button type="button" size="sm" variant="link" onClick={onSelect}>
            查看明细账
          </Button>
        </p>
      )}
      <LedgerLines
        label={`${account_code} ${account_name}明细`}
        part={{ opening: account.opening_balance, lines, sums }}
        onOpenEntry={onOpenEntry}
      />
    </div>
  )
}
