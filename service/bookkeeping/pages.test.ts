/*
 * Checks how the voucher list is cut into pages and filtered, through requests to the API of a
 * test house. The tests share that house but each takes an owner of its own; the exact counts hold
 * only because nobody else's vouchers show up for that owner. Vouchers come in through the API
 * where their order matters, and by SQL where a request would be too slow or could not set the
 * field.
 */
import { expect, it } from 'vitest'
import { openHouse, voucherOf } from '../testing/house.ts'

const house = await openHouse()

// Numbered pages and the `after` marker must both give the same vouchers in the same order as the
// unpaged list. Several vouchers share a day, so the date alone can't settle their order.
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
    return body.entries.map((voucher: { entry_number: string }) => voucher.entry_number)
  }
  const all = await numbersOn('')
  // From the 2nd on there are four of the seven: 03, 05, 03 and 02.
  expect(all).toHaveLength(filter.includes('start') ? 4 : 7)
  // Five pages of two reach past the end: seven vouchers fill 2, 2, 2 and 1, and the fifth page
  // must come back empty rather than fail.
  const pages = [1, 2, 3, 4, 5].map((page) => numbersOn(`page=${page}&page_size=2`))
  expect((await Promise.all(pages)).flat()).toEqual(all)

  const followed: string[] = []
  let place = ''
  do {
    const { body } = await house.request(`GET /api/journal-entries?page_size=3${place}${filter}`, owner)
    followed.push(...body.entries.map((voucher: { entry_number: string }) => voucher.entry_number))
    // On the last page `next` is null, which becomes the place and ends the loop.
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
    return body.entries.map((voucher: { description: string }) => voucher.description)
  }
  expect(await found(`search=${encodeURIComponent('租金')}`)).toEqual(['支付租金'])
  // The percent sign has to be taken literally; as a wildcard it would let "0%" match whatever
  // merely contains a 0.
  expect(await found(`search=${encodeURIComponent('0%')}`)).toEqual(['收到 100% 货款'])
  expect(await found('source_type=import')).toEqual(['销售'])
  const { body } = await house.request('GET /api/journal-entries?page_size=1', owner)
  const [first] = body.entries
  // `until` takes day and number together and includes the voucher it names. The list begins with
  // that voucher, so it alone is left although the page has room for 1000.
  const range = `page_size=1000&until=${encodeURIComponent(`${first.entry_date} ${first.entry_number}`)}`
  expect(await found(range)).toEqual([first.description])
})

// Fifteen vouchers of 1000 lines each: the first page stops after ten of them, though `total`
// still says 15. Asking for `page=1` without a size is refused, since a numbered page can't be cut
// short without shifting those after it.
it('ends a page early when its vouchers are long, and tells where the next one begins', async () => {
  const owner = await house.owner()
  await house.superuser.query(
    `with long as (
       insert into journal_entries (workspace_id, id, entry_number, entry_date, description, status, source_type,
         voucher_type, attachment_count, total_debit, total_credit, created_by)
       select $1, gen_random_uuid(), '记-202612-' || 1000 + n, '2026-12-01', '工资', 'draft', 'manual', 'general', 0, 0, 0, $2
       from generate_series(1, 15) n returning id)
     insert into journal_entry_lines (workspace_id, entry_id, line_order, account_id, debit, credit)
     select $1, long.id, n, account.id, 0, 0
     from long, generate_series(1, 1000) n, (select id from accounts where workspace_id = $1 limit 1) account`,
    [owner.workspaceId, owner.id],
  )
  const page = async (query: string) => (await house.request(`GET /api/journal-entries?${query}`, owner)).body
  const first = await page('')
  expect([first.entries.length, first.total]).toEqual([10, 15])
  const rest = await page(`after=${encodeURIComponent(first.next)}`)
  expect([rest.entries.length, rest.next]).toEqual([5, null])
  expect((await page('page=1')).code).toBe('TOO_MANY_ROWS')
  expect((await page('page=2&page_size=10')).entries).toEqual(rest.entries)
})
