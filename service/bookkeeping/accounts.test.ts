import { expect, it } from 'vitest'
import { openHouse, voucherOf } from '../testing/house.ts'

const house = await openHouse()

it('takes no postings on an account that has others below it, and keeps it', async () => {
  const owner = await house.owner()
  const bank = { code: '1002.01', name: '工商银行', account_type: 'asset', balance_direction: 'debit' }
  const { body: child } = await house.request('POST /api/accounts', owner, bank)
  const { body: parent } = await house.request(`GET /api/accounts/${child.parent_id}`, owner)
  expect([parent, child].map(({ code, is_leaf }) => [code, is_leaf])).toEqual([
    ['1002', false],
    ['1002.01', true],
  ])
  const save = async (code: string) => {
    const voucher = await voucherOf(house, owner, [
      [code, '1', ''],
      ['5001', '', '1'],
    ])
    return house.request('POST /api/journal-entries', owner, voucher)
  }
  expect((await save('1002')).body.code).toBe('JOURNAL_ENTRY_ACCOUNT_FORBIDDEN')
  expect((await save('1002.01')).status).toBe(200)
  expect((await house.request(`DELETE /api/accounts/${parent.id}`, owner)).body.code).toBe('ACCOUNT_HAS_CHILDREN')
})
