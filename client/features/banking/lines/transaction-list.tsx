/*
 * Lists bank lines under a filter and opens one of them in a sheet. The filter and the open line
 * come from the hooks in linked-lines, so a link and a click end in the same state; the filter
 * feeds the query, and the query's lines feed the count, the export and the table. Below the bar a
 * strip says what is left out, and a failed reading takes the table's place only while there are
 * no lines to show.
 */
import { XIcon } from '@phosphor-icons/react/X'
import { classifyDetailFailure } from '#client/core/request/detail-query.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { OptionalChoice } from '#client/ui/choice.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { useBankAccounts, useBankTransactions } from '../bank-data.ts'
import { ExportButton } from '../export-button.tsx'
import type { BankLineActs } from './bank-line-sheet.tsx'
import { BankLineTable } from './bank-line-table.tsx'
import { bankLineTexts } from './bank-line-texts.ts'
import { exportLines } from './export-lines.ts'
import { useOpenLine, useWantedLines, type WantedLines } from './linked-lines.ts'
import { PayrollNotice } from './payroll-notice.tsx'

/**
 * Imported on demand, so the list does not wait for the code of the details.
 */
const BankLineSheet = lazyPart(async () => (await import('./bank-line-sheet.tsx')).BankLineSheet)

/** Lines of bank statements that wait for a voucher. */
export function TransactionList({ onMatch }: BankLineActs) {
  // Without this permission the table gets no `onMatch`, while looking and exporting stay
  // possible.
  const { canReconcile } = usePermissions()
  const accounts = useBankAccounts().data ?? []
  const texts = bankLineTexts(accounts)
  const { wanted, choose, showAll } = useWantedLines()
  const list = useBankTransactions({ ...wanted, bankAccountId: wanted.accountId })
  // Empty while loading as well, which hides the count and leaves the export with nothing to save.
  const lines = list.data ?? []
  // No account has the empty id, so an unfiltered list is named for all accounts; the same name
  // stands in until the accounts have loaded. It goes into the export and its name.
  const scope = accounts.find(({ id }) => id === wanted.accountId)?.account_name ?? '全部账户'
  // The open line need not be among those listed, since a link can name one that the filter leaves
  // out. The sheet then gets its id without a known line.
  const { lineId, open, close } = useOpenLine()
  return (
    <>
      <Card role="region" aria-label="待匹配流水">
        <CardBar
          note={
            <span className="flex flex-wrap items-center gap-x-4">
              需要手动确认的银行流水交易 {lines.length > 0 && `(${lines.length} 条)`}
              <PayrollNotice />
            </span>
          }
        >
          <OptionalChoice
            label="筛选账户"
            className="w-36"
            placeholder="所有账户"
            value={wanted.accountId}
            options={accounts.map(({ id, account_name }) => ({ value: id, label: account_name }))}
            onChange={(id) => choose({ accountId: id ?? '' })}
          />
          {wanted.status !== 'ignored' && (
            <Button type="button" size="sm" variant="ghost" onClick={() => choose({ status: 'ignored' })}>
              已忽略
            </Button>
          )}
          <ExportButton
            label="导出"
            name={`待匹配流水 ${scope}`}
            save={() => exportLines(lines, scope, texts)}
            isEmpty={lines.length === 0}
          />
        </CardBar>
        <Narrowing wanted={wanted} onShowAll={showAll} />
        {list.error && !list.data ? (
          <Failure error={list.error} onRetry={() => void list.refetch()} />
        ) : (
          <BankLineTable
            list={list}
            texts={texts}
            empty={wanted.status === 'ignored' && '没有已忽略的流水。'}
            onOpen={open}
            onMatch={canReconcile ? onMatch : undefined}
          />
        )}
      </Card>
      {lineId && (
        <BankLineSheet
          id={lineId}
          known={lines.find(({ id }) => id === lineId)}
          texts={texts}
          onClose={close}
          onMatch={onMatch}
        />
      )}
    </>
  )
}

/**
 * Ends the sentence that begins with 仅显示 and the days, so each text has to read on from there.
 */
const shownAs = { all: '的全部流水', unmatched: '的待匹配流水', ignored: '已忽略的流水' } as const

/** What a link or a choice has left out is said, and can be had back. */
function Narrowing({ wanted, onShowAll }: { wanted: WantedLines; onShowAll: () => void }) {
  const { startDate, endDate, status } = wanted
  // A chosen account alone is not mentioned here, as the account choice in the bar already shows
  // it.
  if (!startDate && !endDate && status === 'unmatched') return null
  // A single day stands alone, as in "仅显示 2026-01-03 的全部流水". A start without an end gives
  // "2026-01-03 起", and two different days give both parts. Dates that are missing leave empty
  // texts, which are filtered out before joining, so ignored lines without dates read "仅显示
  // 已忽略的流水".
  const days = startDate === endDate ? [startDate] : [startDate && `${startDate} 起`, endDate && `截至 ${endDate}`]
  return (
    <p className="flex flex-wrap items-center gap-x-3 border-b bg-muted/40 px-table-cell-x py-1.5 text-sm">
      {['仅显示', ...days, shownAs[status]].filter(Boolean).join(' ')}
      <Button type="button" size="sm" variant="ghost" onClick={onShowAll}>
        <XIcon aria-hidden />
        显示所有待匹配流水
      </Button>
    </p>
  )
}

function Failure({ error, onRetry }: { error: Error; onRetry: () => void }) {
  // Status and code are shown beside the reason, as in "HTTP 400 · BUSY"; without a status the
  // text says that no response came. The retry is handed on only for failures classed as
  // retryable.
  const { headline, reason, status, code, retryable } = classifyDetailFailure(error)
  return (
    <ErrorState
      variant="bare"
      title={headline}
      message={
        <>
          {reason}
          <span className="mt-1 block font-mono text-xs">
            {status ? `HTTP ${status}` : '未取得响应'}
            {code && ` · ${code}`}
          </span>
        </>
      }
      {...(retryable && { onRetry })}
    />
  )
}
