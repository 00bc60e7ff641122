/*
 * Drives two endpoints over HTTP: the check that warns about taxes on a half-typed voucher, and
 * the defaults that list the accounts used most. Both tests share one house and one owner. The
 * defaults test starts by expecting an empty list, so nothing may be posted for this owner before
 * it runs.
 */
import { describe, expect, it } from 'vitest'
import { openHouse, voucherOf } from '../testing/house.ts'

const house = await openHouse()
const owner = await house.owner()

describe('what is minded about taxes while a voucher is typed', () => {
  // A typed line is account code, debit, credit. "5,000" and "10." go through as typed, so a
  // separator or a trailing point must not stop an amount from counting.
  it.each<[string, [string, string, string][], string[]]>([
    [
      'cash for a machine',
      [
        ['1601', '5000', ''],
        ['1001', '', '5,000'],
      ],
      ['CASH_ABOVE_LIMIT'],
    ],
    [
      'cash taken to the bank',
      [
        ['1002', '5000', ''],
        ['1001', '', '5000'],
      ],
      [],
    ],
    [
      'a sale without tax',
      [
        ['1122', '100', ''],
        ['5001', '', '100'],
      ],
      ['REVENUE_WITHOUT_VAT'],
    ],
    [
      'an unfinished line',
      [
        ['5711', '10.', ''],
        ['1002', '', ''],
      ],
      ['FINES_NOT_DEDUCTIBLE'],
    ],
  ])('%s', async (_, typed, codes) => {
    const { date, lines } = await voucherOf(house, owner, typed)
    const sent = lines.map((line) => ({
      account_id: line.account_id,
      debit_amount: line.debit || 0,
      credit_amount: line.credit || 0,
    }))
    // The added line has no account and an unreadable amount. It must neither fail the request nor
    // change the warnings.
    const question = { entry_date: date, lines: [...sent, { account_id: '', debit_amount: 0, credit_amount: 'x' }] }
    const { body } = await house.request('POST /api/tax-compliance/validate-entry', owner, question)
    expect(body.warnings.map(({ code }: { code: string }) => code)).toEqual(codes)
  })
})

it('offers the accounts that posted vouchers use most', async () => {
  const defaults = async () => (await house.request('GET /api/ai/bookkeeping/defaults', owner)).body
  expect((await defaults()).accounts).toEqual([])
  // 5602 is posted first, yet 5601 is expected before it: both have one line, and ties go by code.
  // 1002 leads with two.
  for (const other of ['5602', '5601']) {
    const voucher = await voucherOf(house, owner, [
      [other, '1', ''],
      ['1002', '', '1'],
    ])
    const { id } = (await house.request('POST /api/journal-entries', owner, voucher)).body
    for (const step of ['submit-review', 'approve', 'post']) {
      await house.request(`POST /api/journal-entries/${id}/${step}`, owner)
    }
  }
  const codes = ['1002', '5601', '5602'].map((accountCode) => ({ accountCode }))
  expect(await defaults()).toMatchObject({ accounts: codes })
})
