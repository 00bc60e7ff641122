/*
 * Tests the life of an account over HTTP: closing it, exporting its data, its picture and its
 * address. The tests share one server and make their own people and companies; a superuser
 * connection sets up states that the routes don't offer and looks at what they left in the tables.
 * Closing is tested from several sides, because an account may vanish entirely or leave an
 * anonymous row behind, depending on what still refers to it.
 */
import { setTimeout as pause } from 'node:timers/promises'
import { decodeJwt } from 'jose'
import sharp from 'sharp'
import { expect, it } from 'vitest'
import type { AuditLogEntry } from '#domain/audit/api.ts'
import { bankOf } from '../testing/bank.ts'
import { bookkeeperOf } from '../testing/books.ts'
import { type Caller, openHouse, voucherOf } from '../testing/house.ts'
import { isSignedIn, lastMail, password, personWithPassword } from '../testing/people.ts'
import { exportData } from './data-export.ts'

/**
 * Decodes without checking the signature, which is enough for a token that this server has just
 * issued.
 */
const sessionOf = (token: string): string => String(decodeJwt(token).sid)
/**
 * The public address is set because the picture test expects full links that begin with it.
 */
const house = await openHouse({ PUBLIC_URL: 'https://app.example.com' })

it('closes an account for good, and keeps the books that name it', async () => {
  const owner = await house.owner()
  // Without a password hash the route asks for no password, so the empty body gets as far as the
  // rule about owned companies: 409, not 400.
  await house.superuser.query('update users set password_hash = null where id = $1', [owner.id])
  const refused = await house.request('DELETE /api/auth/profile', owner, {})
  // The refusal has to name the company that stands in the way.
  expect(refused).toMatchObject({ status: 409, body: { solution: expect.stringContaining('测试公司') } })

  const member = await house.memberOf(owner.workspaceId, 'member')
  const voucher = await voucherOf(house, member, [
    ['1001', '5.00', ''],
    ['1002', '', '5.00'],
  ])
  // This entry is what makes the member's account end as `anonymized`; the loner below, who made
  // nothing, ends as `erased`.
  expect((await house.request('POST /api/journal-entries', member, voucher)).status).toBe(200)
  expect((await house.request('DELETE /api/auth/profile', member, {})).body).toEqual({ status: 'anonymized' })
  expect(await isSignedIn(house, member.token)).toBe(false)
  const { rows } = await house.superuser.query('select email, name, erased_at from users where id = $1', [member.id])
  // The replacement address is built from the id, so it stays unique among closed accounts and
  // tells nothing of the old one.
  expect(rows).toEqual([{ email: `${member.id}@erased.invalid`, name: '已注销用户', erased_at: house.clock.now }])

  const entry = async () => (await house.request('GET /api/journal-entries', owner)).body.entries[0]
  expect((await entry()).creator.full_name, 'who made a voucher is known for as long as it is kept').toBe('测试')
  // With the signers gone, the only name left is the one on the anonymous user row.
  await house.superuser.query('delete from voucher_signers')
  expect((await entry()).creator.full_name, 'erased by an earlier version').toBe('已注销用户')

  // This one has a password: closing without it is refused with 400, and with it the row itself
  // disappears.
  const loner = await personWithPassword(house)
  expect((await house.request('DELETE /api/auth/profile', loner, {})).status).toBe(400)
  expect((await house.request('DELETE /api/auth/profile', loner, { password })).body).toEqual({ status: 'erased' })
  expect((await house.superuser.query('select 1 from users where id = $1', [loner.id])).rowCount).toBe(0)
})

it('names people on what a company must keep, also those who had left it, and shows no made-up address', async () => {
  const owner = await house.owner()
  // Three people, each to be named in a different place: a voucher, an expense claim and the audit
  // log.
  const [maker, claimant, changer] = await Promise.all([1, 2, 3].map(() => house.memberOf(owner.workspaceId, 'admin')))
  const people = [maker, claimant, changer].filter((person) => person !== undefined)
  const ask = async (...request: Parameters<typeof house.request>) => {
    const { status, body } = await house.request(...request)
    expect(status).toBe(200)
    return body
  }
  const { categories } = await ask('POST /api/expense-categories/initialize', owner)
  const items = [{ category_id: categories[0].id, expense_date: '2026-12-20', amount: '45' }]
  const voucher = await voucherOf(house, owner, [
    ['1001', '5.00', ''],
    ['1002', '', '5.00'],
  ])
  await ask('POST /api/journal-entries', maker, voucher)
  await ask('POST /api/expense-claims', claimant, { title: '出差', items })
  await ask(`PATCH /api/workspaces/${owner.workspaceId}`, changer, { industry: '软件' })
  // The position becomes part of the name, so 0 is the maker, 1 the claimant and 2 the changer, as
  // the expectations below rely on.
  for (const [place, person] of people.entries()) {
    // Renamed after their work was done, so the names expected below are those held when the
    // account closed, not those at the time of the entry.
    await house.superuser.query('update users set name = $2 where id = $1', [person.id, `前同事${place}`])
    // Membership goes first, so no name can be found through the list of members.
    await house.superuser.query('delete from workspace_members where user_id = $1', [person.id])
    const closed = await house.request('DELETE /api/auth/profile', { id: person.id, token: person.token }, {})
    expect(closed.body).toEqual({ status: 'anonymized' })
  }
  const [entry] = (await ask('GET /api/journal-entries', owner)).entries
  expect(entry.creator).toEqual({ full_name: '前同事0', email: null })
  const { claims } = await ask('GET /api/expense-claims', owner)
  expect(claims).toMatchObject([{ applicant_name: '前同事1', applicant_email: null }])
  // The owner now has neither a name nor a real address. The export must show a general label for
  // them and not the placeholder.
  await house.superuser.query(`update users set name = null, email = 'a1@wechat.placeholder' where id = $1`, [owner.id])
  const log: AuditLogEntry[] = await ask('GET /api/audit-logs?search=前同事2', owner)
  expect(log).toMatchObject([{ user_name: '前同事2', user_email: null, entity_type: 'workspace' }])
  const exported = await house.app.request('/api/audit-logs/export', {
    headers: { authorization: `Bearer ${owner.token}`, 'x-workspace-id': owner.workspaceId },
  })
  const file = await exported.text()
  // The file has to name all three former colleagues and the nameless owner.
  for (const name of ['前同事0', '前同事1', '前同事2', '微信用户']) expect(file).toContain(name)
  expect(file).not.toMatch(/erased\.invalid|wechat\.placeholder/)
})

// Founding a company and taking one over both race against closing the account that would own it.
// Either side may win, so the answers are not checked, only what remains at the end.
it('leaves no company to an account that is closed while it founds or takes over one', async () => {
  const wanted = { name: '测试公司', entity_type: 'enterprise', jurisdiction_profile: { jurisdiction: 'CN' } }
  const close = (person: Caller) => house.request('DELETE /api/auth/profile', { ...person, workspaceId: '' }, {})
  // The pause grows from 0 to 21 ms over eight rounds, so the closing lands at different points of
  // the other request.
  for (let round = 0; round < 8; round++) {
    const owner = await house.owner()
    const [founder, heir] = [await house.person(), await house.memberOf(owner.workspaceId, 'admin')]
    const transfer = `POST /api/workspaces/${owner.workspaceId}/transfer-owner`
    const begin = [
      () => house.request('POST /api/workspaces', founder, wanted),
      () => house.request(transfer, owner, { target_user_id: heir.id }),
      () => pause(round * 3).then(() => close(founder)),
      () => pause(round * 3).then(() => close(heir)),
    ]
    // Odd rounds start the requests as listed, even ones in reverse, so that in round 0 the
    // closings are begun first.
    await Promise.all((round % 2 ? begin : begin.toReversed()).map((act) => act()))
  }
  // Looks for companies without an owner whose account is still open. It covers the whole
  // database, so companies left by the earlier tests have to meet the rule as well.
  const { rowCount } = await house.superuser.query(`select from workspaces w where not exists
    (select from workspace_members m join users u on u.id = m.user_id
     where m.workspace_id = w.id and m.role = 'owner' and u.erased_at is null)`)
  expect(rowCount).toBe(0)
})

it('leaves the address of a closed account nowhere', async () => {
  const owner = await house.owner()
  const { roles } = (await house.request('GET /api/workspace-roles', owner)).body
  const invite = (email: string) =>
    house.request('POST /api/invitations/send', owner, {
      email,
      role_id: roles.find(({ name }: { name: string }) => name === 'employee').id,
    })
  // One accepts the invitation and the other never does, so the address also sits in an invitation
  // that is still open.
  const [joined, hesitant] = [await house.person('joined@gone.example'), await house.person('hesitant@gone.example')]
  for (const email of ['joined@gone.example', 'hesitant@gone.example']) expect((await invite(email)).status).toBe(200)
  // The token reaches the invited person by mail only, so it is read from there.
  const token = /token=([\w.-]+)/.exec(await lastMail(house, 'joined@gone.example'))?.[1] ?? ''
  expect((await house.request('POST /api/invitations/accept', joined, { token })).status).toBe(200)
  // Ownership goes to the joined person and back. That brings their account into the records of a
  // transfer, and leaves them owning nothing, since an owner could not close the account.
  const transfer = `POST /api/workspaces/${owner.workspaceId}/transfer-owner`
  const member = { ...joined, workspaceId: owner.workspaceId }
  expect((await house.request(transfer, owner, { target_user_id: joined.id })).status).toBe(200)
  expect((await house.request(transfer, member, { target_user_id: owner.id })).status).toBe(200)
  for (const person of [joined, hesitant]) {
    expect((await house.request('DELETE /api/auth/profile', person, {})).status).toBe(200)
  }
  // The tables are asked of the database itself, so a table added later is searched without a
  // change here.
  const { rows } = await house.superuser.query(
    "select table_name as name from information_schema.tables where table_schema = 'public' and table_type = 'BASE TABLE'",
  )
  for (const { name } of rows) {
    // Casting the row to text searches all its columns at once, JSON included. The table's name is
    // the message, so a failure tells where the address was left.
    const found = await house.superuser.query(`select 1 from "${name}" t where t::text like '%@gone.example%'`)
    expect(found.rowCount, name).toBe(0)
  }
})

it('exports the whole books to their owner, and to a member what they may see', async () => {
  const owner = await house.owner()
  const employee = await house.memberOf(owner.workspaceId, 'employee')
  const viewer = await house.memberOf(owner.workspaceId, 'viewer')
  // A second company that has nothing to do with the others; each export below must hold one
  // company only.
  await house.owner()
  const voucher = await voucherOf(house, owner, [
    ['1001', '5.00', ''],
    ['1002', '', '5.00'],
  ])
  await house.request('POST /api/journal-entries', owner, voucher)
  const exported = async (caller: typeof owner) => {
    // Sent with the token alone and no company, since the export belongs to the account.
    const { body } = await house.request('GET /api/auth/profile/data-export', { id: '', token: caller.token })
    // The colon at the end limits this to property names: a key such as `password_hash` fails,
    // while the same word inside a value passes.
    expect(JSON.stringify(body)).not.toMatch(/"[^"]*(hash|secret|token|password)[^"]*":/)
    expect(body.account.id).toBe(caller.id)
    expect(body.workspaces).toHaveLength(1)
    const [{ records, units, people }] = body.workspaces
    expect(units).toMatchObject({
      workspace: { registered_capital: '万元人民币' },
      journal_entries: { total_debit: '分' },
    })
    // Records carry ids only, so each maker's id must be found among the exported people.
    for (const { created_by } of records.journal_entries) expect(people[created_by]).toBeTruthy()
    expect(people[caller.id]).toBeTruthy()
    return records
  }
  const bank = { account_name: '工行', bank_name: '工行', account_number: '1', account_type: 'basic', currency: 'CNY' }
  const ledger_account_id = await bookkeeperOf(house).idOf(owner, '1002')
  const { body: account } = await house.request('POST /api/bank-accounts', owner, { ...bank, ledger_account_id })
  await bankOf(house).addLine(owner, account.id, 'credit', '70.00')
  const books = await exported(owner)
  // Amounts are exported in hundredths, as the units say: 70.00 becomes 7000 and 5.00 becomes 500.
  expect(books.bank_accounts).toMatchObject([{ current_balance: 7000 }])
  expect(books.journal_entries).toMatchObject([{ total_debit: 500 }])
  expect(books.journal_entry_lines).toHaveLength(2)
  // The owner, the employee and the viewer.
  expect(books.workspace_members).toHaveLength(3)
  const seen = await exported(viewer)
  // The viewer sees the entry, but one membership instead of three.
  expect([seen.journal_entries.length, seen.workspace_members.length]).toEqual([1, 1])
  expect(seen).toHaveProperty('inventory_items')
  const own = await exported(employee)
  // The employee gets the journal as an empty list, while the inventory is left out altogether.
  expect(own.journal_entries).toEqual([])
  expect(own).not.toHaveProperty('inventory_items')
  const { body: log } = await house.request('GET /api/audit-logs?action=export', owner)
  // Each of the three exports left its own line in the log: one of the whole books, two of what a
  // member may see. Sorting makes the order of the log irrelevant.
  expect(log.map(({ entity_description }: AuditLogEntry) => entity_description).sort()).toEqual([
    '全部账簿和记录',
    '本人可查看的账簿和记录',
    '本人可查看的账簿和记录',
  ])
})

it('keeps nobody waiting for the readers of exports', async () => {
  const owner = await house.owner()
  // The export is called directly, without a request, so the user that a session would supply is
  // put together by hand.
  const user = {
    ...owner,
    email: '',
    name: null,
    sessionId: sessionOf(owner.token),
    activeAt: house.clock.now,
    isTool: false,
  }
  // Twenty exports are begun and none is read to its end.
  const begun = Array.from({ length: 20 }, async () => {
    const { service, clock } = house
    const { body } = exportData({ service, user, address: '127.0.0.1', requestId: '', now: clock.now })
    const reader = body?.pipeThrough(new TextDecoderStream()).getReader()
    // Reads until the records begin, so that each export is in the midst of the books. A stream
    // that ends early supplies the word itself, which keeps the loop from running forever.
    for (let text = ''; !text.includes('"records"'); ) text += (await reader?.read())?.value ?? '"records"'
    return reader
  })
  const readers = await Promise.all(begun)
  // An ordinary request must get through while all twenty readers stand still. It would wait if
  // each unread export held on to a database connection and these ran out.
  expect((await house.request('GET /api/accounts', owner)).status).toBe(200)
  // Cancelling ends the half-read streams, so they don't outlast the test.
  await Promise.all(readers.map((reader) => reader?.cancel()))
})

it('draws an uploaded picture anew and refuses what is none', async () => {
  const person = await house.person()
  const upload = (content: Buffer | string, caller = person) => {
    const form = new FormData()
    form.set('avatar', new File([content], 'me.png', { type: 'image/png' }))
    return house.request('POST /api/profile/upload-avatar', caller, form)
  }
  // The name and type claim a PNG, yet the content is SVG: the content decides.
  expect((await upload('<svg onload="alert(1)"/>')).status).toBe(422)
  const picture = await sharp({ create: { width: 600, height: 400, channels: 3, background: 'teal' } })
    .png()
    .toBuffer()
  const { avatar_url: address } = (await upload(picture)).body
  // A PNG went in and a WebP comes out, under a new name instead of the uploaded one.
  expect(address).toMatch(/^https:\/\/app\.example\.com\/uploads\/avatars\/[\w-]+-256\.webp$/)
  expect((await house.request('GET /api/auth/profile', person)).body.avatar_url).toBe(address)
  const shown = await house.request(`GET ${new URL(address).pathname}`)
  expect([shown.status, shown.headers.get('content-type')]).toEqual([200, 'image/webp'])
  // Null removes the picture itself as well as the link to it, so the old address must answer 404.
  await house.request('PATCH /api/auth/profile', person, { avatar_url: null })
  expect((await house.request(`GET ${new URL(address).pathname}`)).status).toBe(404)
  // Both look almost like real names: one has hyphens for an id, the other a size too large for a
  // 32-bit integer. They must count as not found, not make the server fail.
  for (const name of [`${'-'.repeat(36)}-256`, `${person.id}-99999999999`]) {
    expect((await house.request(`GET /uploads/avatars/${name}.webp`)).status, name).toBe(404)
  }
  // The address can't be changed here, since that takes a code mailed to the new one.
  expect((await house.request('PATCH /api/auth/profile', person, { email: 'x@example.com' })).status).toBe(422)
  const tireless = await house.person()
  // Empty files are counted too, because counting comes before drawing. Of 22 uploads 20 are
  // within the limit, which leaves two with 429.
  const many = await Promise.all(Array.from({ length: 22 }, () => upload('', tireless)))
  expect(many.filter(({ status }) => status === 429)).toHaveLength(2)
})

it('binds an address to an account that has none', async () => {
  // An address of this form marks an account that came from a messaging app and has no mail of its
  // own yet.
  const person = await house.person('wx1@wechat.placeholder')
  const taken = await house.person()
  const sendCode = (email: string) => house.request('POST /api/auth/profile/send-email-code', person, { email })
  const bind = async (email: string) => {
    await sendCode(email)
    const code = /\d{6}/.exec(await lastMail(house, email))?.[0]
    return (await house.request('POST /api/auth/profile/verify-email-code', person, { email, code })).status
  }
  const { rows } = await house.superuser.query('select email from users where id = $1', [taken.id])
  // The code is sent and is right; that the address belongs to someone else comes out only when it
  // is to be bound.
  expect(await bind(rows[0].email)).toBe(409)
  expect(await bind('new@example.com')).toBe(200)
  // Now that an address is bound, even asking for another code is refused.
  expect((await sendCode('other@example.com')).status).toBe(409)
})
