import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { call } from '#client/core/request/call.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { useLastChoice } from '#client/core/workspace/last-choice.ts'
import { AccountPicker, useAccounts } from '#client/features/bookkeeping/index.ts'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { ListState } from '#client/ui/list-state.tsx'
import type { DateRange } from '#domain/date-presets.ts'
import { type AccountLedgerPage, mostJournalLines, reportsApi } from '#domain/ledgers/api.ts'
import { formatAmount } from '#domain/money.ts'
import { ShortAccountTypeLabels } from './account-types.ts'
import { ExportMenu } from './export-menu.tsx'
import { LedgerLines, type LedgerPart, ledgerRecords } from './ledger-lines.tsx'
import { daysOf, hasBothDays, NothingBooked, periodOf, type ReportProps } from './report-parts.tsx'

const pageSize = 200

interface DetailLedgerProps extends ReportProps {
  accountId: string
  onAccountChange: (accountId: string) => void
}

/** One account line by line, with the balance after each, for hosts that know which account and which days. */
export function DetailLedger({ days, accountId: asked, onAccountChange, onOpenEntry }: DetailLedgerProps) {
  const accounts = useAccounts().data ?? []
  const [last, keep] = useLastChoice(
    'detail-ledger',
    accounts.map(({ id }) => id),
    '',
  )
  const accountId = asked || last
  const keepAsked = useEffectEvent(keep)
  useEffect(() => {
    if (asked) keepAsked(asked)
  }, [asked])
  const { page, turnTo } = usePage(`${accountId} ${periodOf(days)}`)
  const query = { ...daysOf(days), page, page_size: pageSize }
  const isAsked = accountId !== '' && hasBothDays(days)
  const list = useRead(
    'account-ledger',
    reportsApi.accountLedger,
    { params: { id: accountId }, query },
    { enabled: isAsked },
  )
  // While another account is on its way, the one before it would stand under the wrong name.
  const isOfAnother = list.isPlaceholderData && list.data?.account.id !== accountId
  const ledger = isAsked && !isOfAnother ? list.data : undefined
  const answered = list.isPlaceholderData ? undefined : ledger?.account.id

  const correct = useEffectEvent(onAccountChange)
  useEffect(() => {
    if (answered && answered !== accountId) correct(answered)
  }, [answered, accountId])

  const account = accounts.find(({ id }) => id === accountId)
  const { code, name } = account ?? ledger?.account ?? { code: '', name: '' }
  const title = `明细账 ${code} ${name}`
  return (
    <Card>
      <CardBar title="明细账查询" note="查看科目的逐笔交易、余额形成过程和期末余额">
        <div className="w-64 max-w-full">
          <AccountPicker
            aria-label="科目"
            takesAny
            accounts={accounts}
            value={accountId}
            onChange={(id) => id && onAccountChange(id)}
          />
        </div>
        <ExportMenu name={title} period={periodOf(days)} rows={ledger ? () => wholeLedger(accountId, days) : []} />
      </CardBar>
      {accountId === '' ? (
        <p className="px-card py-16 text-center text-muted-foreground text-sm">请选择一个科目查看明细账</p>
      ) : (
        isAsked && (
          <ListState list={{ ...list, data: ledger }} what="明细账" failure="明细账加载失败">
            {(ledger) => (
              <>
                <div className="flex flex-wrap items-center gap-x-2 gap-y-1 px-table-cell-x pt-2 text-sm">
                  <span className="text-muted-foreground tabular-nums">{code}</span>
                  <span className="font-medium">{name}</span>
                  {account && <ToneBadge>{ShortAccountTypeLabels[account.account_type]}</ToneBadge>}
                  <span className="ml-auto text-muted-foreground text-xs tabular-nums">{periodOf(days)}</span>
                </div>
                <Summary summary={ledger.summary}>
                  {onOpenEntry && ledger.entries.length > 0 && <span>点凭证号可就地查看该凭证</span>}
                </Summary>
                {ledger.entries.length === 0 ? (
                  <NothingBooked
                    title="该科目暂无交易记录"
                    description="当前日期范围内没有已过账凭证，但期初余额仍会在上方明确展示。"
                  />
                ) : (
                  <>
                    <div className="border-t">
                      <LedgerLines label={title} part={partOf(ledger)} onOpenEntry={onOpenEntry} words={words} />
                    </div>
                    <Pages pagination={ledger.pagination} page={page} onTurn={turnTo} />
                  </>
                )}
              </>
            )}
          </ListState>
        )
      )}
    </Card>
  )
}

const words = { debit: '借方', credit: '贷方', balance: '运行余额' }

/** The figures above the lines hold what stood before and after them. */
const partOf = ({ entries }: AccountLedgerPage): LedgerPart => ({ lines: entries })

const pageForFile = 1000

/** All lines for a file, between what stood before and after them. */
async function wholeLedger(id: string, days: DateRange) {
  const ask = (page: number) =>
    call(reportsApi.accountLedger, { params: { id }, query: { ...daysOf(days), page, page_size: pageForFile } })
  const { summary, entries, pagination } = await ask(1)
  if (pagination.total > mostJournalLines)
    throw new Error(
      `该科目在所选期间有 ${pagination.total} 条明细，一次最多导出 ${mostJournalLines} 条，请缩短日期范围`,
    )
  const lines = [...entries]
  for (let page = 2; page <= pagination.total_pages; page++) lines.push(...(await ask(page)).entries)
  const { opening_balance: opening, total_debit: debit, total_credit: credit, closing_balance: closing } = summary
  return ledgerRecords({ opening, lines, sums: { debit, credit, closing } }, words)
}

/** Begins anew with every other account or range. */
function usePage(of: string) {
  const [turned, setTurned] = useState({ of, page: 1 })
  return {
    page: turned.of === of ? turned.page : 1,
    turnTo: (page: number) => setTurned({ of, page }),
  }
}

function Summary({ summary, children }: Pick<AccountLedgerPage, 'summary'> & { children: ReactNode }) {
  const currency = useBookCurrency()
  const movement = summary.balance_direction === 'debit' ? '借方 - 贷方' : '贷方 - 借方'
  const tiles = [
    { label: '期初余额', amount: summary.opening_balance },
    { label: '本期借方', amount: summary.total_debit },
    { label: '本期贷方', amount: summary.total_credit },
    { label: '期末余额', amount: summary.closing_balance, isMain: true },
  ]
  return (
    <div className="@container px-table-cell-x py-2">
      <dl className="grid grid-cols-2 gap-2 @min-2xl:grid-cols-4">
        {tiles.map(({ label, amount, isMain }) => (
          <div
            key={label}
            className={cn('rounded-button border px-3 py-2', isMain && 'border-primary/30 bg-primary/6')}
          >
            <dt className="text-muted-foreground text-xs">{label}</dt>
            <dd className={cn(isMain && 'font-semibold')}>
              <AmountText amount={formatAmount(amount, currency)} />
            </dd>
          </div>
        ))}
      </dl>
      <p className="mt-2 flex flex-wrap justify-between gap-x-4 gap-y-1 text-muted-foreground text-xs">
        <span>余额公式：期末余额 = 期初余额 + {movement}；仅统计当前工作区已过账凭证。</span>
        {children}
      </p>
    </div>
  )
}

interface PagesProps extends Pick<AccountLedgerPage, 'pagination'> {
  page: number
  onTurn: (page: number) => void
}

const Pages = ({ pagination, page, onTurn }: PagesProps) => (
  <nav
    aria-label="明细账分页"
    className="flex flex-wrap items-center justify-between gap-2 border-t px-table-cell-x py-2 text-muted-foreground text-xs"
  >
    <span className="tabular-nums">
      共 {pagination.total} 条明细，第 {pagination.page} / {Math.max(pagination.total_pages, 1)} 页
    </span>
    <span className="flex gap-2">
      <Button type="button" size="sm" variant="outline" disabled={page <= 1} onClick={() => onTurn(page - 1)}>
        上一页
      </Button>
      <Button
        type="button"
        size="sm"
        variant="outline"
        disabled={page >= pagination.total_pages}
        onClick={() => onTurn(page + 1)}
      >
        下一页
      </Button>
    </span>
  </nav>
)
