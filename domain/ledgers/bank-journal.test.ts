/*
 * Checks the grouping with two accounts whose rows arrive mixed, and with voucher numbers on
 * either side of the step from four digits to five.
 */
import { expect, it } from 'vitest'
import { groupBankJournal } from './bank-journal.ts'

const row = (code: string, date: string, number: string, [debit, credit, balance]: [string, string, string]) => ({
  id: number,
  account_id: code,
  account_code: code,
  account_name: code,
  entry_date: date,
  entry_number: number,
  description: '',
  debit,
  credit,
  balance,
})

it('gives each account its own journal, by code and in the order of the ledgers', () => {
  // As plain text "10000" would come before "9999", so these numbers show that length is compared
  // first.
  const groups = groupBankJournal([
    row('1002.02', '2026-12-01', '记-202612-9999', ['2000.00', '0.00', '5000.00']),
    row('1002.01', '2026-12-01', '记-202612-9998', ['0.00', '150.50', '849.50']),
    row('1002.02', '2026-12-01', '记-202612-10000', ['0.10', '0.00', '5000.10']),
    row('1002.02', '2026-12-01', '记-202612-10001', ['0.20', '0.00', '5000.30']),
  ])
  // Worked back from the first line: 849.50 + 150.50 = 1000.00, and 5000.00 - 2000.00 = 3000.00.
  expect(groups).toMatchObject([
    { account: { code: '1002.01' }, openingBalance: '1000.00', closingBalance: '849.50', totalCredit: '150.50' },
    { account: { code: '1002.02' }, openingBalance: '3000.00', closingBalance: '5000.30', totalDebit: '2000.30' },
  ])
  expect(groups[1]?.entries.map(({ balance }) => balance)).toEqual(['5000.00', '5000.10', '5000.30'])
})
