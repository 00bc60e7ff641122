/*
 * Tries snapshots from the order to the sealed files: that they copy one moment, can be checked
 * without the service, stay unchanged, and clean up after a failure. Jobs don't run by themselves
 * here, so a test calls `work`, or `seal` where the request waits for the job. Most tests share
 * one company, whose vouchers add up from test to test, until one of them deletes it.
 */
import { execFileSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { sql } from 'drizzle-orm'
import { afterAll, expect, it } from 'vitest'
import type { AuditSnapshotDetail } from '#domain/audit/snapshots.ts'
import { removeUnusedFiles } from '../core/files/unused-files.ts'
import { runJobsDue } from '../core/jobs/jobs.ts'
import { type Answer, type Caller, openHouse, voucherOf } from '../testing/house.ts'
import { temporaryFolder } from '../testing/temporary-folder.ts'
import { makeSnapshot, sealSnapshot, snapshotScope } from './index.ts'
import { snapshotFolder } from './snapshot-files.ts'

const house = await openHouse()
const owner = await house.owner()
const folder = temporaryFolder('snapshot')
afterAll(folder.remove)

/**
 * Runs the due jobs of this one kind, so no others get in between.
 */
const work = () => runJobsDue(house.service, [makeSnapshot])

/** As the service does it, where jobs run beside the requests. */
async function seal(body: object = {}): Promise<Answer> {
  // The request answers once the job is done or its patience has run out, so simply awaiting it
  // would bring back a snapshot that is still `processing`. `finally` also ends the loop when the
  // request fails.
  let isAnswered = false
  const answer = house.request('POST /api/audit-snapshots', owner, body).finally(() => {
    isAnswered = true
  })
  while (!isAnswered) {
    await work()
    await pause(20)
  }
  return answer
}

const detailOf = async (id: string): Promise<AuditSnapshotDetail> =>
  (await house.request(`GET /api/audit-snapshots/${id}`, owner)).body

/**
 * Asks the app directly, because the tests need the raw response, as text or as bytes. The
 * workspace is the owner's, whoever calls.
 */
const download = (caller: Caller, { id }: AuditSnapshotDetail, name: string) =>
  house.app.request(`/api/audit-snapshots/${id}/files/${name}`, {
    headers: { authorization: `Bearer ${caller.token}`, 'x-workspace-id': owner.workspaceId },
  })
/**
 * Cuts at every comma, quoted or not, so columns after a field that holds one are shifted. Good
 * enough for the first columns and for finding a text in a row.
 */
const rowsOf = async (snapshot: AuditSnapshotDetail, table: string): Promise<string[][]> => {
  const text = await (await download(owner, snapshot, `${table}.csv`)).text()
  return text
    .trim()
    .split('\r\n')
    .slice(1)
    .map((line) => line.split(','))
}

/**
 * 113.00 on one side balances 100.00 + 13.00 on the other. That it has three lines is what later
 * tests count on.
 */
const voucher = await voucherOf(house, owner, [
  ['1122', '113.00', ''],
  ['5001', '', '100.00'],
  ['2221', '', '13.00'],
])
const post = (more: object = {}) => house.request('POST /api/journal-entries', owner, { ...voucher, ...more })

it('copies one moment, however many people write meanwhile', async () => {
  const { database, superuser, clock } = house
  // Exactly 20 vouchers are there before the slow snapshot begins, the number that both of its
  // files have to show.
  await Promise.all(Array.from({ length: 20 }, () => post()))
  const { workspaceId, id: userId } = owner
  // Between its files it waits for somebody who has just written, and then reads what was there before.
  const slow = snapshotScope<object>('slow books', [], () => ({
    tables: ['before', 'after'].map((name) => ({
      name,
      rows: sql`select count(*) as "凭证", pg_advisory_xact_lock(77)::text from journal_entries`,
    })),
  }))
  const id = await database.transact({ workspaceId }, (db) =>
    sealSnapshot(db, slow, {}, { workspaceId, userId, now: clock.now }),
  )
  // The order is committed but no job has run yet, so there are no files to show.
  expect(await detailOf(id)).toMatchObject({ status: 'processing', manifest_hash: '', manifest: { files: [] } })
  // Taken by another session, so the job has to stop at its first table until it is released.
  await superuser.query('select pg_advisory_lock(77)')
  const working = work()
  // Goes on only once somebody waits for the lock, so the next voucher surely falls into the
  // middle of the copying.
  await expect.poll(house.countWaiting).toBe(1)
  expect((await post()).status).toBe(200)
  await superuser.query('select pg_advisory_unlock(77)')
  await working
  const snapshot = await detailOf(id)
  // The 21st voucher was committed before the second table was read. Had each query seen its own
  // moment, `after` would show 21.
  expect([await rowsOf(snapshot, 'before'), await rowsOf(snapshot, 'after')]).toEqual([[['20', '']], [['20', '']]])

  let isSealed = false
  // Twenty writers post without a break until the rounds are over, so each snapshot is made while
  // vouchers are coming in.
  const posting = Array.from({ length: 20 }, async () => {
    while (!isSealed) await post()
  })
  for (let round = 0; round < 3; round++) {
    const { body } = await seal()
    const numbers = (await rowsOf(body, 'journal_entries')).map(([number]) => number)
    const lines = (await rowsOf(body, 'journal_entry_lines')).map(([number]) => number)
    const acts = (await rowsOf(body, 'audit_logs')).filter(([, act, type]) => act === '创建' && type === '记账凭证')
    // Each voucher has its three lines, in the same order, and no line is there without its
    // voucher: numbers 1 and 2 have to give 1, 1, 1, 2, 2, 2.
    expect(lines).toEqual(numbers.flatMap((number) => [number, number, number]))
    // A voucher and the entry that logs its creation are both in the snapshot or both missing, so
    // their counts agree.
    expect(acts).toHaveLength(numbers.length)
  }
  isSealed = true
  // Lets the last requests finish, so that none of them writes into the next test.
  await Promise.all(posting)
})

it('is checked with sha256sum alone', async () => {
  const { body: snapshot, status } = await seal()
  expect([status, snapshot.status]).toEqual([200, 'sealed'])
  const names = snapshot.manifest.files.map(({ storageKey }: { storageKey: string }) => storageKey.split('/').at(-1))
  for (const name of names) {
    // Kept as bytes, since a detour through text could change them and so the checksum.
    writeFileSync(join(folder.path, name), Buffer.from(await (await download(owner, snapshot, name)).arrayBuffer()))
  }
  // `execFileSync` throws when the program ends with an error, so a wrong checksum can't pass
  // unseen. `--strict` makes it fail for badly formed lines too.
  const check = () =>
    execFileSync('sha256sum', ['--check', '--strict', 'manifest.sha256'], {
      cwd: folder.path,
      stdio: 'pipe',
    }).toString()
  // One line for each file that was checked. The manifest is among the names but doesn't list
  // itself, hence one less.
  expect(check().trim().split('\n')).toHaveLength(names.length - 1)
  // The manifest's own checksum stands in the snapshot's record, which ties the files on disk to
  // it.
  expect(execFileSync('sha256sum', ['manifest.sha256'], { cwd: folder.path }).toString()).toContain(
    snapshot.manifest_hash,
  )
  const accounts = join(folder.path, 'accounts.csv')
  writeFileSync(accounts, readFileSync(accounts, 'utf8').replace('库存现金', '现金'))
  // One changed account name in the copy is enough for the check to fail.
  expect(check).toThrow()
})

it('names who made a voucher or closed a period, also once the account is closed', async () => {
  const member = await house.memberOf(owner.workspaceId, 'member')
  await house.superuser.query(`update users set name = '李会计' where id = $1`, [member.id])
  await house.request('POST /api/journal-entries', member, { ...voucher, description: '离职前' })
  // Written straight into the table, so that the year counts as closed by this member without
  // going through a closing.
  const { rows } = await house.superuser.query(
    `update accounting_periods set closed_by = $2 where workspace_id = $1 and period_type = 'year' returning id`,
    [owner.workspaceId, member.id],
  )
  // The account is closed before the snapshot is made, so the name has to outlast it.
  await house.request('DELETE /api/auth/profile', member, {})
  const { body: snapshot } = await seal()
  // For each table a text that picks out the row: the voucher's description, the period's id and,
  // in the log, the name itself. If no row has it, `row` is undefined and the expectation fails.
  const named = { journal_entries: '离职前', accounting_periods: rows[0].id, audit_logs: '李会计' }
  for (const [table, text] of Object.entries(named)) {
    const [row] = (await rowsOf(snapshot, table)).filter((texts) => texts.includes(text))
    expect(row, table).toContain('李会计')
  }
})

it('shows its files to whoever may see what is in them, and its list to all who audit', async () => {
  const { body: snapshot } = await seal()
  const lawyer = await house.memberOf(owner.workspaceId, 'legal_specialist')
  const viewer = await house.memberOf(owner.workspaceId, 'viewer')
  expect((await house.request(`GET /api/audit-snapshots/${snapshot.id}`, lawyer)).status).toBe(200)
  const statuses = [lawyer, viewer].map(async (caller) => (await download(caller, snapshot, 'accounts.csv')).status)
  expect(await Promise.all(statuses)).toEqual([403, 200])
  // With its slashes encoded, the name reaches the route as one parameter and isn't taken for a
  // longer path.
  expect((await download(viewer, snapshot, '..%2F..%2Fsecret')).status).toBe(404)
})

it('of a period holds its vouchers only', async () => {
  await post({ date: '2026-03-05' })
  const { body: periods } = await house.request('GET /api/accounting-periods?year=2026', owner)
  // A month or a quarter may end on this day. Either one holds 5 March, so it doesn't matter which
  // is found first.
  const quarter = periods.find(({ end_date }: { end_date: string }) => end_date === '2026-03-31')
  const { body } = await seal({ period_id: quarter.id })
  // Three rows are the lines of the one voucher in March; those of the other vouchers are left
  // out.
  expect(body).toMatchObject({ period_id: quarter.id, manifest: { tables: { journal_entry_lines: { rowCount: 3 } } } })
})

it('is made by the assistant once somebody has confirmed it', async () => {
  const invoke = (tool: string) => house.request(`POST /api/agent/tools/${tool}/invoke`, owner, { arguments: {} })
  const { action_plan: plan } = (await invoke('audit_snapshots.create')).body
  const { body } = await house.request(`POST /api/agent/action-plans/${plan.id}/confirm`, owner)
  const id = body.action_plan.output_payload.snapshot_id
  // Confirming only places the order. Nothing has run the job yet, which `work` does next.
  expect((await detailOf(id)).status).toBe('processing')
  await work()
  expect((await detailOf(id)).status).toBe('sealed')
  expect((await invoke('audit_snapshots.query')).body.data.snapshots.map((one: { id: string }) => one.id)).toContain(id)
})

it('stays as it is, with the evidence that it names, until its company goes', async () => {
  const form = new FormData()
  form.set('file', new File(['金额：113.00 元'], '收据.txt'))
  const { url } = (await house.request('POST /api/storage/upload', owner, form)).body
  const { id } = (await post({ attachment_urls: [url] })).body
  const { body: snapshot } = await seal()
  expect(await rowsOf(snapshot, 'evidence_files')).toEqual([expect.arrayContaining(['收据.txt'])])

  const colleague = await house.memberOf(owner.workspaceId, 'finance_specialist')
  // With the voucher gone, nothing but the snapshot still holds on to the receipt.
  await house.request(`DELETE /api/journal-entries/${id}`, owner)
  // Runs the clean-up as of a much later day, so the file isn't spared merely for being new.
  await removeUnusedFiles({ service: house.service, now: new Date('2027-12-31') })
  const statusFor = async (caller: Caller) =>
    (await house.request('POST /api/storage/access-url', caller, { url })).status
  // The file is still there for the owner who uploaded it, but that a snapshot names it doesn't
  // open it to a colleague.
  expect([await statusFor(owner), await statusFor(colleague)]).toEqual([200, 403])

  // Neither a sealed snapshot nor its list of files may change, not even by one more row, and its
  // evidence can't be deleted. The inserted copy gets place 99, so it can't clash with a place
  // that is taken.
  for (const statement of [
    `update audit_snapshots set status = 'failed'`,
    'delete from audit_snapshots',
    `update audit_snapshot_files set sha256 = ''`,
    `insert into audit_snapshot_files select workspace_id, snapshot_id, 99, name, type, row_count, size, sha256
     from audit_snapshot_files`,
    'delete from files',
  ]) {
    await expect(house.superuser.query(statement), statement).rejects.toThrow(/stay as they are|no more files/)
  }
  // Deleting the whole company is the one way that takes its snapshots along. The tests below make
  // companies of their own, since the owner's workspace is gone from here on.
  expect((await house.request(`DELETE /api/workspaces/${owner.workspaceId}`, owner)).status).toBe(200)
  expect((await house.superuser.query('select from audit_snapshots')).rowCount).toBe(0)
})

it.each([
  ['nothing', sql`select 1 / 0`, 0],
  ['periods, at which the process has ended each time', sql`select 1`, 8],
])('says that it has failed for %s, and leaves nothing behind', async (name, rows, tries) => {
  const company = await house.owner()
  const { workspaceId, id: userId } = company
  // The first table is sound, so when the second one divides by zero a file has already been
  // written and has to be removed again.
  const broken = snapshotScope<object>(name, [], () => ({
    tables: [
      { name: 'accounts', rows: sql`select code from accounts` },
      { name: 'others', rows },
    ],
  }))
  const id = await house.database.transact({ workspaceId }, (db) =>
    sealSnapshot(db, broken, {}, { workspaceId, userId, now: house.clock.now }),
  )
  // Makes the job look as if it had been begun this often. With 8 tries its query would work, so
  // the `failed` below shows that it was given up without another run.
  await house.superuser.query('update jobs set tries = $1 where company_id = $2', [tries, workspaceId])
  await work()
  expect((await house.request('GET /api/audit-snapshots', company)).body).toMatchObject([{ id, status: 'failed' }])
  // The folder itself has to be gone, not just emptied.
  expect(existsSync(snapshotFolder(house.service.settings, workspaceId, id))).toBe(false)
})

it('is made one at a time, and takes room from what the company may keep', async () => {
  const small = await openHouse({ COMPANY_STORAGE_MB: '1' })
  const company = await small.owner()
  const order = () => small.request('POST /api/audit-snapshots', company, {})
  // Left unawaited at first, because the request waits for a job that doesn't run until further
  // down.
  const first = order()
  // Once the row can be seen the first order is committed, so the second one is sure to meet it.
  await expect.poll(async () => (await small.superuser.query('select from audit_snapshots')).rowCount).toBe(1)
  expect((await order()).body.code).toBe('SNAPSHOT_UNDER_WAY')
  await runJobsDue(small.service, [makeSnapshot])
  const { manifest } = (await first).body as AuditSnapshotDetail
  const size = manifest.files.reduce((total, file) => total + file.size, 0)
  const form = (length: number) => {
    const filled = new FormData()
    filled.set('file', new File([Buffer.alloc(length, 'a')], 'a.txt'))
    return filled
  }
  const upload = async (length: number) =>
    (await small.request('POST /api/storage/upload', company, form(length))).body.code ?? 'stored'
  // One MB is 1,048,576 bytes, and the snapshot has used `size` of them. One byte more than the
  // rest is refused and takes no room, so the upload after it fills the space exactly.
  expect([await upload(1024 ** 2 - size + 1), await upload(1024 ** 2 - size)]).toEqual([
    'COMPANY_STORAGE_FULL',
    'stored',
  ])
})
