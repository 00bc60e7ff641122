/*
 * Lets a user pair one unmatched bank line with one voucher and sends the pair to the service.
 * State holds the chosen ids, not the rows; the rows are looked up in what is listed at the
 * moment, so a choice that a search hides does not count but comes back with the list. Lines are
 * searched in the browser, while vouchers are requested anew for the line and the search text,
 * both delayed. The outer component gives the inner one a key of account and line, so a change of
 * either starts with fresh state.
 */
import { type ReactNode, useId, useState } from 'react'
import { useNavigate } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { ChoiceList } from '#client/ui/choice-list.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { Label } from '#client/ui/label.tsx'
import { type Asked, ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { SearchInput } from '#client/ui/search-input.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'
import type { BankTransaction } from '#domain/banking/lines/api.ts'
import { journalEntriesApi } from '#domain/bookkeeping/api.ts'
import { newVoucherFrom, useAccountUnmatchedTransactions } from '../bank-data.ts'
import { LineCard, VoucherCard } from './match-cards.tsx'
import { useJournalEntriesForMatching, useManualMatch } from './match-data.ts'

export interface ManualMatchDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  /**
   * Without an account both sides are given empty lists, whatever the queries hold.
   */
  bankAccountId?: string | undefined
  /** The line that is chosen when the dialog opens. */
  transactionId?: string | undefined
  onMatchSuccess?: () => void
}

/** Keeps what was chosen and typed while it is closed, but nothing of it for another account or line. */
export const ManualMatchDialog = (props: ManualMatchDialogProps) => (
  <MatchDialog key={`${props.bankAccountId} ${props.transactionId}`} {...props} />
)

/**
 * The text has to be in lower case already, as only the fields are lowered here. An empty text is
 * found in any field that is not null, and a null field matches nothing.
 */
const holds = (line: BankTransaction, text: string) =>
  [line.description, line.counterparty, line.reference_number].some((field) => field?.toLowerCase().includes(text))

function MatchDialog({
  open,
  onOpenChange,
  bankAccountId = '',
  transactionId,
  onMatchSuccess,
}: ManualMatchDialogProps) {
  // Read only when the component is first mounted; a later change of the property takes effect
  // through the key above.
  const [lineId, setLineId] = useState(transactionId)
  const [entryId, setEntryId] = useState<string>()
  const [lineSearch, setLineSearch] = useState('')
  const [entrySearch, setEntrySearch] = useState('')
  const [notes, setNotes] = useState('')
  // The two rights are separate: one enables the confirmation, the other shows the button for a
  // new voucher.
  const { canReconcile, may } = usePermissions()
  const navigate = useNavigate()
  const { manualMatch, isManualMatching } = useManualMatch()
  const id = useId()

  const lines = useAccountUnmatchedTransactions(bankAccountId)
  const wantedLine = lineSearch.trim().toLowerCase()
  // Stays undefined until the lines have come, so loading is not turned into an empty result.
  const shownLines = lines.data?.filter((line) => line.status === 'unmatched' && holds(line, wantedLine))
  // Found among the shown lines, not all of them. If l1 is chosen and the search leaves only l2,
  // this is undefined and confirming is blocked, while `lineId` keeps l1 for when the search is
  // cleared.
  const line = shownLines?.find((one) => one.id === lineId)
  const search = useDebouncedValue(entrySearch).trim()
  /** Not for every line that the arrow keys pass. */
  const settledLine = useDebouncedValue(lineId, 120)
  const candidates = useJournalEntriesForMatching({ bankAccountId, transactionId: settledLine, search })
  // Vouchers fitting another line or search may lack the chosen one, and then it no longer counts,
  // though its id is kept.
  const entry = candidates.data?.entries.find((one) => one.id === entryId)

  // Serves the cancel button and each change that the dialog itself reports.
  const close = () => {
    // While a match is being sent the dialog stays, so that its outcome meets the choices it
    // belongs to.
    if (isManualMatching) return
    // Opening it again then starts from the line it was opened for; the voucher, the searches and
    // the notes are left as they were.
    if (transactionId) setLineId(transactionId)
    onOpenChange(false)
  }
  const confirm = async () => {
    // The button is disabled in these cases too; the check also tells TypeScript that both rows
    // exist below.
    if (!line || !entry) return
    try {
      // Both ids come from rows that are on screen, and notes of nothing but spaces are sent as an
      // empty text.
      await manualMatch({ bankTransactionId: line.id, journalEntryId: entry.id, notes: notes.trim() })
    } catch {
      // After a refusal nothing is cleared or closed, so the user can choose otherwise or try
      // again with the same notes.
      return
    }
    onMatchSuccess?.()
    // Cleared because the component stays mounted while the dialog is closed, and the next opening
    // would otherwise begin with a pair already matched. Both search texts are kept.
    setLineId(undefined)
    setEntryId(undefined)
    setNotes('')
    // Called directly, since `close` would choose `transactionId` again, which may be the line
    // just matched.
    onOpenChange(false)
  }

  return (
    <Dialog open={open} onOpenChange={close}>
      <DialogContent className="max-w-5xl">
        <DialogHeader>
          <DialogTitle>手动匹配银行流水与凭证</DialogTitle>
          <DialogDescription>选择一条银行流水和一条记账凭证进行手动匹配</DialogDescription>
        </DialogHeader>
        <div className="grid gap-4 md:grid-cols-2">
          <Side
            what="银行流水"
            search={lineSearch}
            onSearch={setLineSearch}
            list={{ ...lines, data: bankAccountId ? shownLines : [] }}
            empty={wantedLine ? '未找到匹配的流水' : '没有未匹配的流水'}
          >
            {(rows) => (
              <ChoiceList
                label="银行流水"
                rows={rows}
                keyOf={(one) => one.id}
                chosen={line?.id}
                onChoose={setLineId}
                question={wantedLine}
                rowHeight={82}
                className={listHeight}
              >
                {(one) => <LineCard line={one} />}
              </ChoiceList>
            )}
          </Side>
          <Side
            what="记账凭证"
            search={entrySearch}
            onSearch={setEntrySearch}
            list={{ ...candidates, data: bankAccountId ? candidates.data?.entries : [] }}
            empty={search ? '未找到匹配的凭证' : line ? '没有合适的凭证，可以据此新建' : '没有可用的凭证'}
            total={candidates.data?.total}
          >
            {(rows) => (
              <ChoiceList
                label="记账凭证"
                rows={rows}
                keyOf={(one) => one.id}
                chosen={entry?.id}
                onChoose={setEntryId}
                question={`${settledLine} ${search} ${candidates.isPlaceholderData}`}
                rowHeight={62}
                className={listHeight}
              >
                {(one) => <VoucherCard entry={one} />}
              </ChoiceList>
            )}
          </Side>
        </div>
        <div className="grid gap-1.5">
          <Label htmlFor={id}>备注（可选）</Label>
          <Textarea
            id={id}
            rows={2}
            maxLength={2000}
            placeholder="添加匹配备注..."
            value={notes}
            onChange={({ target }) => setNotes(target.value)}
          />
        </div>
        <DialogFooter>
          {line && may(journalEntriesApi.create) && (
            <Button
              type="button"
              variant="outline"
              className="sm:mr-auto"
              disabled={isManualMatching}
              onClick={() => {
                // Closing may set `lineId` back to the first line, but `line` is still the one of
                // this rendering, so the address below names the line that was chosen. The button
                // is disabled during a match, so `close` does not return early here.
                close()
                void navigate(newVoucherFrom(line.id))
              }}
            >
              据此新建凭证
            </Button>
          )}
          <Button type="button" variant="outline" disabled={isManualMatching} onClick={close}>
            取消
          </Button>
          <Button type="button" disabled={!line || !entry || isManualMatching || !canReconcile} onClick={confirm}>
            {isManualMatching && <LoadingIndicator label="正在匹配" />}
            {isManualMatching ? '匹配中...' : '确认匹配'}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

/**
 * Shared by the lists, the loading sign and the empty text, so that a side keeps its height when
 * one takes the place of another. It stands below its first use, which works because it is read
 * only when rendering.
 */
const listHeight = 'h-56 md:h-[min(24rem,45dvh)]'

interface SideProps<Row> {
  what: string
  search: string
  onSearch: (text: string) => void
  /**
   * The query's state with its data replaced by the rows to show, so loading and failure are still
   * known.
   */
  list: Asked<readonly Row[]>
  empty: string
  /** How many there are, where only the first are listed. */
  total?: number | undefined
  /**
   * Called only with at least one row; for none, `empty` is shown instead.
   */
  children: (rows: readonly Row[]) => ReactNode
}

/**
 * One column of the dialog, for any kind of row. The note about further rows appears when `total`
 * exceeds the rows listed: 120 in all with 50 listed asks the user to search. The default of 0
 * switches the note off, as for bank lines, which pass no total.
 */
function Side<Row>({ what, search, onSearch, list, empty, total = 0, children }: SideProps<Row>) {
  // Centres the loading sign and the empty text in the space that the list would take.
  const middle = `flex items-center justify-center ${listHeight}`
  return (
    <section aria-label={what} className="grid min-w-0 content-start gap-2">
      <SearchInput aria-label={`搜索${what}`} placeholder={`搜索${what}...`} value={search} onChange={onSearch} />
      <ListState
        list={list}
        what={what}
        loading={<LoadingIndicator label={`正在加载${what}`} size="large" tone="muted" className={middle} />}
      >
        {(rows) =>
          rows.length > 0 ? (
            <>
              {children(rows)}
              {total > rows.length && (
                <p className="text-muted-foreground text-xs">
                  共 {total} 张，仅列出前 {rows.length} 张，请搜索其他凭证
                </p>
              )}
            </>
          ) : (
            <p className={`text-muted-foreground ${middle}`}>{empty}</p>
          )
        }
      </ListState>
    </section>
  )
}
