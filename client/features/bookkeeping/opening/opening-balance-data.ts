import { useCallback, useMemo, useState } from 'react'
import type { OpeningBalance } from '#domain/ledgers/api.ts'
import type { OpeningRow } from '#domain/ledgers/opening.ts'
import { type Cents, parseAmount, toCents, toDecimal } from '#domain/money.ts'

export type OpeningSide = 'debit' | 'credit'
/** Cells as typed, by account. Only these differ from what the service has. */
type Typed = ReadonlyMap<string, Partial<Record<OpeningSide, string>>>

const nothing: Typed = new Map()
const written = (amount: Cents): string => (amount === 0n ? '' : toDecimal(amount))
const amountOf = (text: string): Cents => parseAmount(text) ?? 0n

/** What was typed since the last save stands over the stored balances; nothing that the service sends replaces it. */
export function useOpeningBalanceData(stored: readonly OpeningBalance[]) {
  const [typed, setTyped] = useState(nothing)
  const storedRows = useMemo(() => new Map(stored.map((row) => [row.account_id, row])), [stored])
  const storedRow = (accountId: string) => {
    const row = storedRows.get(accountId)
    return { debit: toCents(row?.opening_debit ?? '0'), credit: toCents(row?.opening_credit ?? '0') }
  }
  const rowOf = (accountId: string): OpeningRow => {
    const { debit, credit } = storedRow(accountId)
    const cells = typed.get(accountId)
    return {
      accountId,
      debit: cells?.debit === undefined ? debit : amountOf(cells.debit),
      credit: cells?.credit === undefined ? credit : amountOf(cells.credit),
    }
  }
  const write = useCallback(
    (rows: readonly { accountId: string; cells: Partial<Record<OpeningSide, string>> }[]) =>
      setTyped((present) => {
        const next = new Map(present)
        for (const { accountId, cells } of rows) next.set(accountId, { ...next.get(accountId), ...cells })
        return next
      }),
    [],
  )
  // Stays the same function, so that a key press draws one row of the grid and not all of them.
  const handleBalanceChange = useCallback(
    (accountId: string, side: OpeningSide, text: string) => write([{ accountId, cells: { [side]: text } }]),
    [write],
  )

  return {
    hasUnsavedChanges: typed.size > 0,
    hasWrongAmounts: [...typed.values()]
      .flatMap((cells) => Object.values(cells))
      .some((text) => text.trim() !== '' && parseAmount(text) === undefined),
    /** What a cell shows: nothing for zero, and a text just as it was typed. */
    textOf: (accountId: string, side: OpeningSide): string => {
      const text = typed.get(accountId)?.[side]
      if (text !== undefined) return text
      return written(storedRow(accountId)[side])
    },
    holdsAmount: (accountId: string): boolean => {
      const { debit, credit } = storedRow(accountId)
      return debit !== 0n || credit !== 0n
    },
    handleBalanceChange,
    importRows: (rows: readonly OpeningRow[]) =>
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
      const settle = () =>
        setTyped((present) => new Map([...present].filter(([accountId, cells]) => sent.get(accountId) !== cells)))
      return { rows: [...sent.keys()].map(rowOf), settle }
    },
    forget: () => setTyped(nothing),
  }
}
export type OpeningBalanceData = ReturnType<typeof useOpeningBalanceData>
