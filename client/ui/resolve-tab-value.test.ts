import { expect, test } from 'vitest'
import { resolveTabValue } from './resolve-tab-value.ts'

test.each([
  ['detail', ['ledger', 'detail'], 'detail'],
  ['journal', ['ledger', 'detail'], 'ledger'],
  ['', ['ledger', 'detail'], 'ledger'],
  [null, ['ledger', 'detail'], 'ledger'],
  ['detail', [], 'balance'],
])('asked for %s among %s, the screen shows %s', (requested, allowed, shown) => {
  expect(resolveTabValue(requested, allowed, 'balance')).toBe(shown)
})
