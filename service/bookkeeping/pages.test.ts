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

  const followed: string[] = []
  let place = ''
  do {
    const { body } = await house.request(`GET /api/journal-entries?page_size=3${place}${filter}`, owner)
    followed.push(...body.entries.map((entry: { entry_number: string }) => entry.entry_number))
    place = body.next && `&after=${encodeURIComponent(body.next)}`
  } while (place)
  expect(followed).toEqual(all)
})

it('searches all pages and tells sources apart, while the counts go on telling of the whole range', async () => {
  const owner = await house.owner()
  const lines: [string, string, string][] = [
    ['1001', '1', ''],
    ['5001', '', '1'],
  ]
  for (const description of ['支付租金', '销售', '收到 100% 货款']) {
    await house.request('POST /api/journal-entries', owner, { ...(await voucherOf(house, owner, lines)), description })
  }
  await house.superuser.query(
    `update journal_entries set source_type = 'import' where workspace_id = $1 and description = '销售'`,
    [owner.workspaceId],
  )
  const found = async (query: string) => {
    const { body } = await house.request(`GET /api/journal-entries?${query}`, owner)
    expect(body).toMatchObject({ total: 3, status_counts: { all: 3, draft: 3 } })
    return body.entries.map((entry: { description: string }) => entry.description)
  }
  expect(await found(`search=${encodeURIComponent('租金')}`)).toEqual(['支付租金'])
  expect(await found(`search=${encodeURIComponent('0%')}`)).toEqual(['收到 100% 货款'])
  expect(await found('source_type=import')).toEqual(['销售'])
  const { body } = await house.request('GET /api/journal-entries?page_size=1', owner)
  const [first] = body.entries
  const range = `page_size=1000&until=${encodeURIComponent(`${first.entry_date} ${first.entry_number}`)}`
  expect(await found(range)).toEqual([first.description])
})
