import { useState } from 'react'
import type { Account } from '#domain/bookkeeping/api.ts'
import type { IncomeGap } from '#domain/ledgers/old-books.ts'
import type { OpeningBalanceImportRow } from '#domain/ledgers/opening-import.ts'
import { type Doubt, placeAccounts } from '#domain/ledgers/place-accounts.ts'
import { gapInFile, withContrary } from '#domain/ledgers/year-of-file.ts'
import { useAccounts } from '../accounts/accounts.ts'

/** A line of the file under the code that it gets here. */
export interface PlacedRow extends OpeningBalanceImportRow {
  codeInFile: string
}

export interface Placed {
  rows: PlacedRow[]
  accounts: readonly Account[]
  doubts: Doubt[]
  chosen: ReadonlyMap<string, string>
  choose: (codeInFile: string, code: string) => void
  /** Some account stands under another code here, or somebody has said where. */
  isMoved: boolean
  /** What the year's accounts miss of its profit, and whose it is said to be. */
  gap: IncomeGap | undefined
  gapHolder: string
  nameGapHolder: (code: string) => void
  /** What has to be chosen before anything can be imported. */
  open: number
}

/** Where the lines of a file belong in the company's own chart, and what its people say about it. */
export function usePlacedRows(rows: readonly OpeningBalanceImportRow[] | null) {
  const accounts = useAccounts().data
  const [chosen, setChosen] = useState<ReadonlyMap<string, string>>(new Map())
  const [gapHolder, nameGapHolder] = useState('')
  const forget = () => {
    setChosen(new Map())
    nameGapHolder('')
  }
  if (!rows) return { placed: undefined, forget }
  // Without the chart the service finds the places, and refuses where it can't.
  const { codes, doubts } = accounts
    ? placeAccounts(rows, accounts, chosen)
    : { codes: rows.map(({ accountCode }) => accountCode), doubts: [] }
  const found = rows.map((row, index) => ({ ...row, accountCode: codes[index] ?? row.accountCode }))
  const gap = accounts && gapInFile(found, accounts)
  const whole = gap && gapHolder ? withContrary(found, gapHolder, gap) : found
  const placed: Placed = {
    rows: whole.map((row, index) => ({ ...row, codeInFile: rows[index]?.accountCode ?? '' })),
    accounts: accounts ?? [],
    doubts,
    chosen,
    choose: (codeInFile, code) => setChosen((present) => new Map(present).set(codeInFile, code)),
    isMoved: chosen.size > 0 || rows.some(({ accountCode }, index) => accountCode !== codes[index]),
    gap,
    gapHolder,
    nameGapHolder,
    open: doubts.filter(({ code }) => !chosen.get(code)).length,
  }
  return { placed, forget }
}
