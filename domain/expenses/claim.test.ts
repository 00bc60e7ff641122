/*
 * Pins down which issues a claim's title and lines give, that dropping blank lines leaves the
 * filled one, and how amounts are written.
 */
import { expect, it } from 'vitest'
import { type ClaimLine, dropBlankClaimItems, formatClaimAmount, validateExpenseClaim } from './claim.ts'

/**
 * The date doesn't make a line filled: `isBlankClaimItem` leaves it out of account, so a form may
 * preset it.
 */
const blank: ClaimLine = { category_id: '', expense_date: '2026-12-01', amount: '', description: ' ' }
const full: ClaimLine = { category_id: 'travel', expense_date: '2026-12-01', amount: '12.50', description: '高铁' }

it.each<[string, string, ClaimLine[], string[]]>([
  ['an empty form', ' ', [blank, blank], ['TITLE_REQUIRED', 'ITEM_REQUIRED']],
  ['a title alone', '出差', [blank], ['ITEM_REQUIRED']],
  ['a complete claim with a blank line', '出差', [full, blank], []],
  [
    'a description alone',
    '出差',
    [{ description: '打车' }],
    ['ITEM_AMOUNT_INVALID 0', 'ITEM_CATEGORY_REQUIRED 0', 'ITEM_DATE_REQUIRED 0'],
  ],
  [
    'an invoice alone',
    '出差',
    [full, { ...blank, attachment_urls: ['/uploads/default/1.pdf'] }],
    ['ITEM_AMOUNT_INVALID 1', 'ITEM_CATEGORY_REQUIRED 1'],
  ],
  ['a category and no money', '出差', [{ ...full, amount: '0' }], ['ITEM_AMOUNT_INVALID 0']],
  ['less than nothing', '出差', [full, { amount: '-5' }], []],
  [
    'the third line, after a blank one',
    '出差',
    [full, blank, { ...full, category_id: '' }],
    ['ITEM_CATEGORY_REQUIRED 2'],
  ],
])('%s', (_, title, items, expected) => {
  const issues = validateExpenseClaim({ title, items })
  // Gives texts such as `ITEM_CATEGORY_REQUIRED 2`. Issues of the claim as a whole have no index,
  // and `trim` removes the space left behind.
  expect(issues.map(({ code, itemIndex = '' }) => `${code} ${itemIndex}`.trim())).toEqual(expected)
  // Rows without issues must come down to `full` alone. The line with '-5' goes too, since an
  // amount below zero fills nothing.
  if (expected.length === 0) expect(dropBlankClaimItems(items)).toEqual([full])
})

it.each([
  [1234.5, undefined, '¥1,234.50'],
  ['1234567.00', 'CNY', '¥1,234,567.00'],
  [0, 'USD', 'US$0.00'],
  ['', 'HKD', '—'],
  ['十二', 'HKD', '—'],
  [12, 'rmb', '币种待确认 12.00'],
  [null, null, '币种待确认 —'],
])('writes %s in %s as “%s”', (value, currency, text) => expect(formatClaimAmount(value, currency)).toBe(text))
