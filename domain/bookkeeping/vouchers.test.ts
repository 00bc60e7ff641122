/*
 * Checks which error codes a typed voucher gives, and in which order. Amounts are passed as text,
 * as somebody types them, and an empty list means that the voucher may stand.
 */
import { expect, it } from 'vitest'
import { type TypedLine, validateManualEntry } from './vouchers.ts'

const line = (account_id: string, debit_amount: string, credit_amount: string): TypedLine => ({
  account_id,
  debit_amount,
  credit_amount,
})
/**
 * A line left empty in the form. Among filled lines it is passed over, but it doesn't count
 * towards the lines a voucher needs.
 */
const blank = line('', '', '')

it.each<[string, string, TypedLine[], string[]]>([
  ['balanced', '办公用品', [line('a', '1,234.50', ''), line('b', '', '1234.50')], []],
  [
    'three lines among blanks',
    '销售',
    [line('a', '113', ''), blank, line('b', '', '100'), line('c', '', '13.00'), blank],
    [],
  ],
  ['a cent off', '销售', [line('a', '0.06', ''), line('b', '', '0.05')], ['NOT_BALANCED']],
  ['no summary', '  ', [line('a', '1', ''), line('b', '', '1')], ['DESCRIPTION_REQUIRED']],
  ['one filled line', '销售', [line('a', '1', ''), blank], ['LINES_REQUIRED']],
  ['no account', '销售', [line('', '1', ''), line('b', '', '1')], ['ACCOUNT_REQUIRED']],
  ['below zero', '销售', [line('a', '-5', ''), line('b', '', '-5')], ['NEGATIVE_AMOUNT', 'NEGATIVE_AMOUNT']],
  ['both sides', '销售', [line('a', '100', '100'), line('b', '', '')], ['BOTH_SIDES']],
  [
    'a foreign amount that waits for its rate',
    '出口',
    [{ ...line('a', '', ''), transaction_currency: 'USD', transaction_debit: '5' }, line('b', '', '1')],
    ['RATE_REQUIRED'],
  ],
  ['no amounts', '销售', [line('a', '', ''), line('b', '0', 'x')], ['AMOUNT_REQUIRED']],
  ['an account without amounts is carried', '销售', [line('a', '', ''), line('b', '1', ''), line('c', '', '1')], []],
])('checks a voucher: %s', (_, description, lines, codes) =>
  expect(validateManualEntry(description, lines).map(({ code }) => code)).toEqual(codes),
)
