/*
 * Pins which codes come back, and in what order, when fields of a valid input change, and which
 * typed balances become whole cents.
 */
import { expect, test } from 'vitest'
import { parseStatementBalance, validateReconciliationInput } from './reconciliation-input.ts'

/**
 * Valid as it stands: 2024 is a leap year, so its 29 February exists, while '2023-02-29' below
 * doesn't.
 */
const right = { bankAccountId: 'a', periodStart: '2024-02-01', periodEnd: '2024-02-29', bankStatementBalance: '10' }

test.each([
  [{}, []],
  [{ periodStart: '2024-02-29', periodEnd: ' 2024-02-29 ' }, []],
  [{ periodStart: ' ' }, ['PERIOD_REQUIRED']],
  [{ periodStart: '2023-02-29' }, ['PERIOD_INVALID']],
  [{ periodEnd: '2024-13-01' }, ['PERIOD_INVALID']],
  [{ periodStart: '2024-03-01' }, ['PERIOD_ORDER']],
  [{ bankStatementBalance: 0 }, []],
  [{ bankStatementBalance: null }, ['BALANCE_REQUIRED']],
  [
    { bankAccountId: ' ', periodStart: '', bankStatementBalance: 'ten' },
    ['BANK_ACCOUNT_REQUIRED', 'PERIOD_REQUIRED', 'BALANCE_INVALID'],
  ],
])('%j is told as %j', (change, codes) => {
  expect(validateReconciliationInput({ ...right, ...change }).map(({ code }) => code)).toEqual(codes)
})

// '1.5e3' is spelled out as 1500, hence 150000 cents; '1e-3' becomes 0.001, finer than a cent, and
// '1e999' becomes Infinity.
test.each([
  [' 1,234.5 ', 123450n],
  ['-0.01', -1n],
  ['1.5e3', 150000n],
  ['', undefined],
  ['1.234', undefined],
  ['1e-3', undefined],
  ['1e999', undefined],
  ['ten', undefined],
])('a balance of "%s" is read as %s cents', (text, cents) => {
  expect(parseStatementBalance(text)).toBe(cents)
})
