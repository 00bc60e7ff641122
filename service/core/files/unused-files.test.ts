/*
 * Runs the removal of unused files against one running service that both tests share, passing in
 * the time instead of waiting for it. The first test follows five uploads while the records they
 * are attached to come and go. The second keeps a new link in an open transaction while a removal
 * is under way.
 */
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { removeOldConversations } from '../../agent/index.ts'
import { type Caller, openHouse, voucherOf } from '../../testing/house.ts'
import { removeUnusedFiles } from './unused-files.ts'

const house = await openHouse()
const owner = await house.owner()

async function upload(name: string): Promise<string> {
  const body = new FormData()
  body.set('file', new File(['金额：100.00 元'], name))
  return (await house.request('POST /api/storage/upload', owner, body)).body.url
}
const statusFor = async (caller: Caller, url: string) =>
  (await house.request('POST /api/storage/access-url', caller, { url })).status
const { now } = house.clock
/**
 * The extra second matters: the cutoff is a strict less-than, so a file made exactly ninety days
 * earlier would still be kept.
 */
const inNinetyDays = new Date(now.getTime() + 90 * 86_400_000 + 1000)
const clean = (at: Date) => removeUnusedFiles({ service: house.service, now: at })

it('removes files in time that no voucher and no conversation has any more, and keeps all others', async () => {
  const colleague = await house.memberOf(owner.workspaceId, 'finance_specialist')
  const voucher = await voucherOf(house, owner, [
    ['1122', '1.00', ''],
    ['5001', '', '1.00'],
  ])
  const save = async (urls: string[]) =>
    (await house.request('POST /api/journal-entries', owner, { ...voucher, attachment_urls: urls })).body.id
  const [kept, shared, dropped, asked, loose] = await Promise.all(
    ['kept.txt', 'shared.txt', 'dropped.txt', 'asked.txt', 'loose.txt'].map(upload),
  )
  const all = [kept, shared, dropped, asked, loose] as string[]
  await save([kept, shared] as string[])
  const mistaken = await save([shared, dropped] as string[])
  await house.request('POST /api/agent/chat', owner, { question: '这是什么？', attachment_urls: [asked] })

  expect(await statusFor(colleague, dropped as string)).toBe(200)
  await house.request(`DELETE /api/journal-entries/${mistaken}`, owner)
  expect(await statusFor(colleague, dropped as string)).toBe(403)
  await clean(now)
  // Nothing links to `dropped` and `loose` by now; only their age, below ninety days, keeps them.
  expect(await Promise.all(all.map((url) => statusFor(owner, url)))).toEqual(Array(5).fill(200))

  await clean(inNinetyDays)
  // `shared` outlives the deleted voucher because the first one still links to it, and `asked`
  // stays until its conversation is removed below.
  expect(await Promise.all(all.map((url) => statusFor(owner, url)))).toEqual([200, 200, 404, 200, 404])
  await removeOldConversations({ service: house.service, now: new Date('2036-01-01') })
  await clean(inNinetyDays)
  const names = readdirSync(join(house.service.settings.DATA_DIR, 'files', owner.workspaceId))
  expect(names.sort()).toEqual([kept, shared].map((url) => url?.split('/').at(-1)).sort())
})

it('keeps a file that is attached at the last moment', async () => {
  const url = await upload('late.txt')
  await house.superuser.query('begin')
  await house.superuser.query(
    `insert into file_links (workspace_id, file_id, kind, record_id)
     select workspace_id, id, 'journal_entry', 'late' from files where title = 'late.txt'`,
  )
  const cleaning = clean(inNinetyDays)
  // The removal has to be waiting before the commit. The uncommitted link is invisible to its
  // first look, but the link's foreign key locks the file's row, so `for update` waits; the delete
  // then looks again and finds the link.
  await expect.poll(house.countWaiting).toBe(1)
  await house.superuser.query('commit')
  await cleaning
  expect(await statusFor(owner, url)).toBe(200)
})
