/*
 * Measures how many kilobytes of script come before each of five steps in the product and holds
 * each against its own aim, with one voucher posted beforehand.
 */
import { expect } from '@playwright/test'
import { scriptSizes } from '../tools/bench/client-size.ts'
import { findBrowser } from '../tools/setup.mjs'
import { found, password, person } from './people.ts'
import { test } from './product.ts'

test('signing in and working with vouchers begins after little script', async ({ product }) => {
  const email = 'li@example.com'
  const owner = await person(product, email)
  const company = await found(owner, '杭州云起科技')
  const [account]: { id: string }[] = await owner('/api/accounts', undefined, company)
  // One account stands on both sides, 100 in debit and 100 in credit, so the voucher balances.
  const line = { account_id: account?.id, debit: '0', credit: '0' }
  const lines = [
    { ...line, debit: '100' },
    { ...line, credit: '100' },
  ]
  const [date] = new Date().toISOString().split('T')
  await owner('/api/journal-entries', { date, description: '提取备用金', lines }, company)

  const sizes = await scriptSizes(product.url, { email, password }, findBrowser() ?? '')
  expect(sizes).toHaveLength(5)
  // A step without an aim gets 0 and fails, so none can slip through unmeasured.
  for (const { name, aim = 0, kilobytes } of sizes) expect(kilobytes, `kilobytes before ${name}`).toBeLessThan(aim)
})
