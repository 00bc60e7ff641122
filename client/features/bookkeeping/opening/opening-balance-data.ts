import { useCallback, useMemo, useState } from 'react'
import type { OpeningBalance } from '#domain/ledgers/api.ts'
import type { OpeningAmounts, OpeningChange, OpeningRow, ToldAmounts } from '#domain/ledgers/opening.ts'
import { type Cents, parseAmount, toCents, toDecimal } from '#domain/money.ts'

export type OpeningSide = keyof OpeningAmounts
const sides: readonly OpeningSide[] = ['debit', 'credit', 'yearDebit', 'yearCredit']
interface TypedRow extends Partial<Record<OpeningSide, string>> {
  /** What the service had when somebody began to type over it; without it, what it has when the row is sent. */
  seen?: OpeningAmounts | undefined
}
/** Cells as typed, by account. Only these differ from what the service has. */
type Typed = ReadonlyMap<string, TypedRow>

const nothing: Typed = new Map()
const written = (amount: Cents): string => (amount === 0n ? '' : toDecimal(amount))
const amountOf = (text: string): Cents => parseAmount(text) ?? 0n

const seenAnew = (rows: readonly (readonly [string, TypedRow])[]): Typed =>
  new Map(rows.map(([accountId, cells]) => [accountId, { ...cells, seen: undefined }]))

/** What was typed since the last save stands over the stored balances; nothing that the service sends replaces it. */
export function useOpeningBalanceData(stored: readonly OpeningBalance[]) {
  const [typed, setTyped] = useState(nothing)
  const storedRows = useMemo(() => new Map(stored.map((row) => [row.account_id, row])), [stored])
  const storedRow = useCallback(
    (accountId: string): OpeningAmounts => {
      const row = storedRows.get(accountId)
      return {
        debit: toCents(row?.opening_debit ?? '0'),
        credit: toCents(row?.opening_credit ?? '0'),
        yearDebit: toCents(row?.ytd_debit ?? '0'),
        yearCredit: toCents(row?.ytd_credit ?? '0'),
      }
    },
    [storedRows],
  )
  const rowOf = (accountId: string): OpeningRow => {
    const row = storedRow(accountId)
    const cells = typed.get(accountId)
    const now = (side: OpeningSide) => (cells?.[side] === undefined ? row[side] : amountOf(cells[side]))
    return {
      accountId,
      ...{ debit: now('debit'), credit: now('credit') },
      ...{ yearDebit: now('yearDebit'), yearCredit: now('yearCredit') },
    }
  }
  const write = useCallback(
    (rows: readonly { accountId: string; cells: Partial<Record<OpeningSide, string>> }[]) =>
      setTyped((present) => {
        const next = new Map(present)
        for (const { accountId, cells } of rows) {
          next.set(accountId, { seen: storedRow(accountId), ...next.get(accountId), ...cells })
        }
        return next
      }),
    [storedRow],
  )
  // Stays the same function, so that a key press draws one row of the grid and not all of them.
  const handleBalanceChange = useCallback(
    (accountId: string, side: OpeningSide, text: string) => write([{ accountId, cells: { [side]: text } }]),
    [write],
  )

  return {
    hasUnsavedChanges: typed.size > 0,
    hasWrongAmounts: [...typed.values()]
      .flatMap((cells) => sides.map((side) => cells[side] ?? ''))
      .some((text) => text.trim() !== '' && parseAmount(text) === undefined),
    /** What a cell shows: nothing for zero, and a text just as it was typed. */
    textOf: (accountId: string, side: OpeningSide): string => {
      const text = typed.get(accountId)?.[side]
      if (text !== undefined) return text
      return written(storedRow(accountId)[side])
    },
    holdsAmount: (accountId: string): boolean => {
      const row = storedRow(accountId)
      return sides.some((side) => row[side] !== 0n)
    },
    handleBalanceChange,
    /** Of the old books, as it follows from what stands in the other cells. */
    yearStartOf: (accountId: string): Cents => {
      const { debit, credit, yearDebit, yearCredit } = rowOf(accountId)
      return debit - credit - yearDebit + yearCredit
    },
    importRows: (rows: readonly (ToldAmounts & { accountId: string })[]) =>
      write(
        rows.map(({ accountId, debit, credit }) => ({
          accountId,
          cells: { debit: written(debit), credit: written(credit) },
        })),
      ),
    rows: [...new Set([...stored.map(({ account_id }) => account_id), ...typed.keys()])].map(rowOf),
    /** The rows to send, and what to forget once they have arrived. Later typing stays. */
    takeChanges: () => {
      const sent = typed
      const settle = () => setTyped((present) => seenAnew([...present].filter(([id, cells]) => sent.get(id) !== cells)))
      const rows = [...sent.keys()].map(
        (id): OpeningChange => ({ ...rowOf(id), seen: sent.get(id)?.seen ?? storedRow(id) }),
      )
      return { rows, settle }
    },
    /** Somebody else has changed stored balances, and whoever types has been told: what is typed now counts. */
    insist: () => setTyped((present) => seenAnew([...present])),
    forget: () => setTyped(nothing),
  }
}
export type OpeningBalanceData = ReturnType<typeof useOpeningBalanceData>
