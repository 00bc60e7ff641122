import { BookOpenTextIcon } from '@phosphor-icons/react/BookOpenText'
import { useEffect, useEffectEvent, useState } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { call } from '#client/core/request/call.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { useLastChoice } from '#client/core/workspace/last-choice.ts'
import { AccountPicker, useAccounts } from '#client/features/bookkeeping/index.ts'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar, type CardFact } from '#client/ui/card.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { AccountCodes } from '#domain/bookkeeping/chart-roles.ts'
import type { DateRange } from '#domain/date-presets.ts'
import { type AccountLedgerPage, mostJournalLines, reportsApi } from '#domain/ledgers/api.ts'
import { sided } from '#domain/ledgers/side.ts'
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
  const chart = useAccounts().data
  const accounts = chart ?? []
  const [last, keep] = useLastChoice(
    'detail-ledger',
    accounts.map(({ id }) => id),
    accounts.find(({ code }) => code === AccountCodes.bank)?.id ?? '',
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
      <h2 className="sr-only" title="查看科目的逐笔交易、余额形成过程和期末余额">
        明细账查询
      </h2>
      <CardBar
        className="max-md:[&>:first-child]:w-full"
        title={
          <span className="block w-56 max-w-full font-normal text-sm max-md:w-full">
            <AccountPicker
              aria-label="科目"
              takesAny
              accounts={chart}
              value={accountId}
              onChange={(id) => id && onAccountChange(id)}
            />
          </span>
        }
        note={
          <>
            {account && `${ShortAccountTypeLabels[account.account_type]} · `}
            <span>{periodOf(days)}</span>
          </>
        }
        facts={useFacts(ledger?.summary)}
      >
        <ExportMenu name={title} period={periodOf(days)} rows={ledger ? () => wholeLedger(accountId, days) : []} />
      </CardBar>
      {accountId === '' ? (
        <EmptyState variant="bare" icon={BookOpenTextIcon} title="请选择一个科目查看明细账" />
      ) : (
        isAsked && (
          <ListState list={{ ...list, data: ledger }} what="明细账" failure="明细账加载失败">
            {(ledger) => (
              <>
                {ledger.entries.length === 0 ? (
                  <NothingBooked
                    title="该科目暂无交易记录"
                    description="当前日期范围内没有已过账凭证，但期初余额仍会在上方明确展示。"
                  />
                ) : (
                  <>
                    <LedgerLines label={title} part={partOf(ledger)} onOpenEntry={onOpenEntry} words={words} />
                    <Pages pagination={ledger.pagination} page={page} onTurn={turnTo} />
                  </>
                )}
                <p className="flex flex-wrap justify-between gap-x-4 gap-y-1 border-t px-table-cell-x py-2 text-muted-foreground text-xs">
                  <span>{formulaOf(ledger.summary)}</span>
                  {onOpenEntry && ledger.entries.length > 0 && <span>点凭证号可就地查看该凭证</span>}
                </p>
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
const partOf = ({ entries, summary }: AccountLedgerPage): LedgerPart => ({
  lines: entries,
  own: summary.balance_direction,
})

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
  return ledgerRecords({ opening, lines, sums: { debit, credit, closing }, own: summary.balance_direction }, words)
}

/** Begins anew with every other account or range. */
function usePage(of: string) {
  const [turned, setTurned] = useState({ of, page: 1 })
  return {
    page: turned.of === of ? turned.page : 1,
    turnTo: (page: number) => setTurned({ of, page }),
  }
}

type Summary = AccountLedgerPage['summary']

function useFacts(summary: Summary | undefined): readonly CardFact[] {
  const currency = useBookCurrency()
  if (!summary) return []
  const written = (balance: string) => {
    const { side, amount } = sided(balance, summary.balance_direction)
    return `${side} ${formatAmount(amount, currency)}`
  }
  return [
    { name: '期初余额', value: written(summary.opening_balance) },
    { name: '本期借方', value: formatAmount(summary.total_debit, currency) },
    { name: '本期贷方', value: formatAmount(summary.total_credit, currency) },
    { name: '期末余额', value: written(summary.closing_balance) },
  ]
}

const formulaOf = ({ balance_direction }: Summary): string =>
  `余额公式：期末余额 = 期初余额 + ${balance_direction === 'debit' ? '借方 - 贷方' : '贷方 - 借方'}；仅统计当前工作区已过账凭证。`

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
