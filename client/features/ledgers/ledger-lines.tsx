import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { type Column, DataTable, recordsOf } from '#client/ui/data-table.tsx'
import { listed } from '#client/ui/list-state.tsx'
import type { BalanceDirection } from '#domain/bookkeeping/accounts.ts'
import type { CashJournalResult, LedgerLine } from '#domain/ledgers/api.ts'
import { sided } from '#domain/ledgers/side.ts'
import { formatAmount } from '#domain/money.ts'
import { CardFigures } from './card-figures.tsx'

/** What a ledger shows of an account: its lines between what stood before and after them. */
export interface LedgerPart {
  /** Left out where the lines are only one page of more. */
  opening?: string
  lines: readonly LedgerLine[]
  sums?: { debit: string; credit: string; closing: string }
  /** On which side the account has its balance, where the reader has to be told. */
  own?: BalanceDirection
}

interface Words {
  debit: string
  credit: string
  balance: string
}
const usual: Words = { debit: '借方', credit: '贷方', balance: '余额' }
/** Of money, which comes and goes. */
export const journalWords: Words = { debit: '收入', credit: '支出', balance: '余额' }

/** All of a journal, with what the till or a bank account held before and after. */
export const journalPart = (journal: Omit<CashJournalResult, 'cashAccount'>): LedgerPart => ({
  opening: journal.openingBalance,
  lines: journal.entries,
  sums: { debit: journal.totalDebit, credit: journal.totalCredit, closing: journal.closingBalance },
})

const rowOf = (description: string, amounts: Partial<LedgerLine>): LedgerLine => ({
  id: '',
  entry_date: '',
  entry_number: '',
  description,
  debit_amount: '',
  credit_amount: '',
  balance: '',
  ...amounts,
})

const rowsOf = ({ opening, lines }: LedgerPart): readonly LedgerLine[] =>
  opening === undefined ? lines : [rowOf('期初余额', { balance: opening }), ...lines]

const sumsOf = ({ sums }: LedgerPart): LedgerLine[] =>
  sums
    ? [
        rowOf('本期合计', { debit_amount: sums.debit, credit_amount: sums.credit }),
        rowOf('期末余额', { balance: sums.closing }),
      ]
    : []

const amount = { isAmount: true, width: 'w-40 @max-5xl:w-30' }

const closingOf = (own: BalanceDirection): Pick<Column<LedgerLine>, 'value' | 'side' | 'isOnWrongSide'> => {
  const of = ({ balance }: LedgerLine) => (balance === '' ? undefined : sided(balance, own))
  return {
    value: (line) => of(line)?.amount ?? '',
    side: (line) => of(line)?.side ?? '',
    isOnWrongSide: (line) => of(line)?.isOnWrongSide ?? false,
  }
}

const columnsOf = (words: Words, own?: BalanceDirection, onOpenEntry?: (id: string) => void): Column<LedgerLine>[] => [
  { title: '日期', value: (line) => line.entry_date, isQuiet: true, width: 'w-28 @max-5xl:w-25' },
  {
    title: '凭证号',
    isRowName: true,
    value: (line) => line.entry_number,
    ...(onOpenEntry && { show: (line) => line.id && <EntryLink line={line} onOpen={onOpenEntry} /> }),
    width: 'w-40 @max-5xl:w-33',
  },
  { title: '摘要', value: (line) => line.description || '—' },
  { title: words.debit, value: (line) => line.debit_amount, isBlankAtZero: true, ...amount },
  { title: words.credit, value: (line) => line.credit_amount, isBlankAtZero: true, ...amount },
  {
    title: words.balance,
    isAmount: true,
    width: own ? 'w-44 @max-5xl:w-37' : 'w-40 @max-5xl:w-32',
    ...(own ? closingOf(own) : { value: (line) => line.balance }),
  },
]

interface EntryLinkProps {
  line: LedgerLine
  onOpen: (id: string) => void
}

const EntryLink = ({ line: { id, entry_number }, onOpen }: EntryLinkProps) => (
  <button
    type="button"
    aria-label={`查看凭证 ${entry_number}`}
    className="focus-ring max-w-full truncate rounded-button text-primary underline-offset-4 hover:underline"
    onClick={() => onOpen(id)}
  >
    {entry_number}
  </button>
)

interface LineCardProps {
  line: LedgerLine
  words: Words
  own: BalanceDirection | undefined
  onOpen: ((id: string) => void) | undefined
}

function LineCard({ line, words, own, onOpen }: LineCardProps) {
  const currency = useBookCurrency()
  const closing = own && line.balance ? sided(line.balance, own) : undefined
  if (line.id === '')
    return (
      <p className="flex justify-between gap-3">
        <span>{line.description}</span>
        <span className="tabular-nums">{formatAmount(line.balance, currency)}</span>
      </p>
    )
  return (
    <>
      <p className="flex items-baseline gap-2 text-muted-foreground text-xs tabular-nums">
        <span>{line.entry_date}</span>
        <span className="min-w-0 flex-1 truncate">{line.entry_number}</span>
        {onOpen ? (
          <button
            type="button"
            aria-label={`查看凭证 ${line.entry_number}`}
            className="focus-ring relative rounded-button text-primary after:absolute after:-inset-3"
            onClick={() => onOpen(line.id)}
          >
            查看凭证
          </button>
        ) : (
          <span>已过账</span>
        )}
      </p>
      <p className="mt-0.5 break-words">{line.description || '—'}</p>
      <CardFigures
        figures={[
          { name: words.debit, amount: line.debit_amount },
          { name: words.credit, amount: line.credit_amount },
          closing
            ? { name: `${words.balance} ${closing.side}`, ...closing }
            : { name: words.balance, amount: line.balance },
        ]}
      />
    </>
  )
}

/** The same rows for a file. */
export const ledgerRecords = (part: LedgerPart, words = usual) =>
  recordsOf([...rowsOf(part), ...sumsOf(part)], columnsOf(words, part.own))

interface LedgerLinesProps {
  label: string
  part: LedgerPart
  words?: Words
  /** Opens a voucher in place; without it the numbers are plain text. */
  onOpenEntry?: ((entryId: string) => void) | undefined
}

export function LedgerLines({ label, part, words = usual, onOpenEntry }: LedgerLinesProps) {
  const sums = sumsOf(part)
  return (
    <DataTable
      label={label}
      list={listed(rowsOf(part))}
      columns={columnsOf(words, part.own, onOpenEntry)}
      currency={useBookCurrency()}
      card={(line) => <LineCard line={line} words={words} own={part.own} onOpen={onOpenEntry} />}
      // Two lines of one voucher share its id.
      keyOf={(_, place) => String(place)}
      {...(sums.length > 0 && { sums })}
      empty=""
    />
  )
}
