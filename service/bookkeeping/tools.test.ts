/*
 * Tests two of the bookkeeping tools against a house opened anew for each test. The query tool is
 * called directly through its read method, which shows its text and data unaltered. Submitting
 * goes through the chat and confirm requests instead, so that the plan, its check for changes and
 * its execution are tested together.
 */
import { expect, it } from 'vitest'
import type { Member } from '../core/access/access.ts'
import { openHouse, voucherOf } from '../testing/house.ts'
import { bookkeepingTools } from './tools.ts'

it('tells how many vouchers there are, but not of those that a search leaves out', async () => {
  const house = await openHouse()
  const owner = await house.owner()
  const voucher = await voucherOf(house, owner, [
    ['1122', '1.00', ''],
    ['5001', '', '1.00'],
  ])
  // That makes 22 vouchers, two more than a page of 20. The search for 快递 finds 21, still more
  // than a page, and 房租 just one.
  const summaries = ['支付房租', ...Array(21).fill('支付快递费')]
  await Promise.all(
    summaries.map((description) => house.request('POST /api/journal-entries', owner, { ...voucher, description })),
  )
  const ask = (input: object) =>
    house.database.transact(owner, async (db) => {
      // Checking the risk also narrows the type, without which read couldn't be called.
      const query = bookkeepingTools.find(({ name }) => name === 'journal_entries.query')
      if (query?.risk !== 'read') throw new Error('there is no such tool')
      // The empty member will do because this tool's read uses only db and input.
      return query.read({
        db,
        input,
        prepared: undefined,
        member: {} as Member,
        userId: owner.id,
        now: house.clock.now,
      })
    })
  expect((await ask({})).text).toMatch(/\n共 22 张，以上是最新的 20 张。$/)
  expect((await ask({ search: '快递' })).text).toMatch(/\n还有更多，以上是最新的 20 张。$/)
  const { text, data } = await ask({ search: '房租' })
  expect(text).toMatch(/^- 2026-12-23 \S+ 支付房租，¥1.00，草稿$/)
  expect(data).toEqual({ entries: [expect.anything()], has_more: false })
})

it('submits the drafts of a month once somebody has confirmed them, all or none', async () => {
  const house = await openHouse()
  const owner = await house.owner()
  const voucher = await voucherOf(house, owner, [
    ['1122', '1.00', ''],
    ['5001', '', '1.00'],
  ])
  const write = async (date: string): Promise<string> =>
    (await house.request('POST /api/journal-entries', owner, { ...voucher, date })).body.id
  // The first lies in November, outside the month asked for, and has to stay a draft throughout.
  const ids = [await write('2026-11-30'), await write('2026-12-01'), await write('2026-12-02')]
  const standings = async () =>
    Promise.all(ids.map(async (id) => (await house.request(`GET /api/journal-entries/${id}`, owner)).body.status))
  // Gives the plan, or the answer's text where there was nothing to plan.
  const plan = async () => {
    const { body } = await house.request('POST /api/agent/chat', owner, { question: '把本月的草稿凭证都提交审核' })
    return body.action_plan ?? body.answer
  }
  const confirm = ({ id }: { id: string }) => house.request(`POST /api/agent/action-plans/${id}/confirm`, owner)

  const first = await plan()
  expect(first.preview_payload.summary).toMatch(/^提交 2 张草稿凭证审核，合计 ¥2.00\n凭证：\n1. 2026-12-01 /)
  expect(await standings()).toEqual(['draft', 'draft', 'draft'])
  // Submits one of the plan's two vouchers behind its back. Confirming must then leave the other a
  // draft too.
  await house.request(`POST /api/journal-entries/${ids[2]}/submit-review`, owner)
  expect((await confirm(first)).status).toBe(409)
  expect(await standings()).toEqual(['draft', 'draft', 'pending_review'])

  const second = await plan()
  const other = await voucherOf(house, owner, [
    ['1221', '1.00', ''],
    ['5001', '', '1.00'],
  ])
  // Lets the edit get another update time than the plan holds, since card compares just these.
  house.clock.now = new Date(house.clock.now.getTime() + 1000)
  const path = `/api/journal-entries/${ids[1]}`
  expect((await house.request(`PUT ${path}`, owner, { ...other, date: '2026-12-01' })).status).toBe(200)
  expect((await confirm(second)).body.message).toContain('刚被修改')
  expect(await standings()).toEqual(['draft', 'draft', 'pending_review'])
  await confirm(await plan())
  expect(await standings()).toEqual(['draft', 'pending_review', 'pending_review'])
  // The November draft is still there, but doesn't count for this month.
  expect(await plan()).toContain('没有可以提交审核的草稿凭证')
})
