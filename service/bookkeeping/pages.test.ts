import { expect, it } from 'vitest'
import { openHouse, voucherOf } from '../testing/house.ts'

const house = await openHouse()

it.each(['', '&status=draft', '&start_date=2026-12-02'])('lists every voucher once, page by page%s', async (filter) => {
  const owner = await house.owner()
  for (const day of ['03', '01', '01', '05', '01', '03', '02']) {
    const lines: [string, string, string][] = [
      ['1001', '1', ''],
      ['5001', '', '1'],
    ]
    await house.request('POST /api/journal-entries', owner, await voucherOf(house, owner, lines, `2026-12-${day}`))
  }
  const numbersOn = async (page: string) => {
    const { body } = await house.request(`GET /api/journal-entries?${page}${filter}`, owner)
    return body.entries.map((entry: { entry_number: string }) => entry.entry_number)
  }
  const all = await numbersOn('')
  expect(all).toHaveLength(filter.includes('start') ? 4 : 7)
  const pages = [1, 2, 3, 4, 5].map((page) => numbersOn(`page=${page}&page_size=2`))
  expect((await Promise.all(pages)).flat()).toEqual(all)
})
