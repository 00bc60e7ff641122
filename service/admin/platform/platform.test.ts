import { createServer } from 'node:net'
import { afterEach, describe, expect, it } from 'vitest'
import { MEGABYTE } from '#domain/files.ts'
import { type Caller, openHouse, voucherOf } from '../../testing/house.ts'
import { personWithPassword, signIn } from '../../testing/people.ts'

const house = await openHouse()
const { request } = house
const operator = await house.operator('settings:manage')
const reader = await house.operator('users:read')
const save = (key: string, value: unknown) => request(`PUT /api/admin/settings/${key}`, operator, { value })
const held = async (caller = reader, asked = request) =>
  Object.fromEntries(
    (await asked('GET /api/admin/settings', caller)).body.map((entry: { key: string; value_json: unknown }) => [
      entry.key,
      entry.value_json,
    ]),
  )
afterEach(() => house.superuser.query('delete from system_settings'))

describe('settings', () => {
  it('always tell what holds', async () => {
    const untouched = {
      token_expires_days: 30,
      max_upload_size_bytes: 50 * MEGABYTE,
      allowed_file_types: [],
      maintenance_mode: false,
      registration_enabled: true,
      storage_provider: 'local',
    }
    expect(await held()).toEqual(untouched)
    expect((await save('token_expires_days', 7)).status).toBe(200)
    expect(await held()).toEqual({ ...untouched, token_expires_days: 7 })
  })

  it.each([
    ['token_expires_days', 0, 422],
    ['token_expires_days', 366, 422],
    ['token_expires_days', 1.5, 422],
    ['token_expires_days', '7', 422],
    ['max_upload_size_bytes', 501 * MEGABYTE, 422],
    ['allowed_file_types', ['pdf'], 422],
    ['maintenance_mode', 'true', 422],
    ['storage_provider', 's3', 409],
    ['landing_hero', true, 404],
  ])('refuse %s: %o', async (key, value, status) => {
    expect((await save(key, value)).status).toBe(status)
    expect((await house.superuser.query('select from system_settings')).rowCount).toBe(0)
  })

  it("can't open the registration that the server has closed, and say by what", async () => {
    const closed = await openHouse({ REGISTRATION_OPEN: '0' })
    const caller = await closed.operator()
    expect(await held(caller, closed.request)).toMatchObject({ registration_enabled: false })
    const open = await closed.request('PUT /api/admin/settings/registration_enabled', caller, { value: true })
    expect([open.status, open.body.message]).toEqual([409, expect.stringContaining('REGISTRATION_OPEN')])
  })
})

it('maintenance shuts out all but operators from the next request on, and nobody who is to end it', async () => {
  const owner = await house.owner()
  const staff = await personWithPassword(house)
  const role = `insert into console_role_holders (user_id, role_id)
    select $1, role_id from console_role_holders where user_id = $2`
  await house.superuser.query(role, [staff.id, operator.id])
  const work = async (caller: Caller) => {
    const { status, body } = await request('GET /api/workspaces', caller)
    return [status, body.code]
  }
  await save('maintenance_mode', true)

  expect(await work(owner)).toEqual([503, 'MAINTENANCE'])
  expect((await request('POST /api/journal-entries', owner, {})).body).toEqual({
    code: 'MAINTENANCE',
    message: '系统正在维护，请稍后再试',
  })
  expect((await request('GET /api/auth/profile', owner)).status).toBe(200)
  const { body } = await signIn(house, staff.email)
  expect(await work({ id: staff.id, token: body.accessToken })).toEqual([200, undefined])
  const renewed = await request('POST /api/auth/refresh', undefined, { token: body.refreshToken })
  const back = { id: staff.id, token: renewed.body.accessToken }
  expect((await request('PUT /api/admin/settings/maintenance_mode', back, { value: false })).status).toBe(200)
  expect(await work(owner)).toEqual([200, undefined])
})

describe('the upload limit', () => {
  const send = (caller: Caller, size: number, name = 'a.txt') =>
    house.upload(caller, name, 'x'.repeat(size)) as Promise<Partial<{ url: string; code: string; message: string }>>

  it('holds from the next upload on, and is told with the profile', async () => {
    const owner = await house.owner()
    await save('max_upload_size_bytes', 2 * MEGABYTE)
    expect((await request('GET /api/auth/profile', owner)).body.max_upload_size_bytes).toBe(2 * MEGABYTE)
    expect(await send(owner, 2 * MEGABYTE + 1)).toMatchObject({
      code: 'TOO_LARGE',
      message: '文件不能超过 2MB，请压缩或拆分后重试',
    })
    expect(await send(owner, 2 * MEGABYTE - 1)).toMatchObject({ url: expect.any(String) })
    await save('max_upload_size_bytes', 60 * MEGABYTE)
    expect(await send(owner, 51 * MEGABYTE), 'more than an import').toMatchObject({ url: expect.any(String) })
  })

  it('goes with the allowed types, by content', async () => {
    const owner = await house.owner()
    await save('allowed_file_types', ['application/pdf'])
    expect(await send(owner, 10, 'a.pdf')).toMatchObject({ code: 'FILE_TYPE_NOT_ALLOWED' })
    expect(await house.upload(owner, 'a.txt', '%PDF-1.7 real')).toMatchObject({ url: expect.any(String) })
  })
})

it('counts the platform, and its busiest companies first', async () => {
  const fresh = await openHouse()
  const book = async (owner: Caller) =>
    fresh.request(
      'POST /api/journal-entries',
      owner,
      await voucherOf(fresh, owner, [
        ['1001', '5.00', '0'],
        ['1002', '0', '5.00'],
      ]),
    )
  const quiet = await fresh.owner()
  await book(quiet)
  fresh.later(8 * 24 * 60 * 60_000)
  const [busy, caller] = [await fresh.owner(), await fresh.operator('tenants:read')]
  await book(busy)
  await fresh.superuser.query('update users set banned_at = now() where id = $1', [quiet.id])
  await fresh.superuser.query('update workspaces set suspended_at = now() where id = $1', [quiet.workspaceId])
  // The clock of the test stands elsewhere than that of the database.
  await fresh.superuser.query(`update users set created_at = $1`, [new Date(fresh.clock.now.getTime() - 1000)])
  await fresh.superuser.query(`update workspaces set created_at = '2026-12-23T04:00:00Z'`)
  const { body } = await fresh.request('GET /api/admin/monitoring/overview', caller)
  expect(body.stats).toEqual({
    total_users: 3,
    new_users_7d: 3,
    new_users_30d: 3,
    total_workspaces: 2,
    new_workspaces_7d: 0,
    total_entries: 2,
    new_entries_7d: 1,
    active_sessions: 3,
    banned_users: 1,
    suspended_workspaces: 1,
  })
  const top = await fresh.request('GET /api/admin/monitoring/top-tenants?limit=2', caller)
  expect(top.body.tenants).toMatchObject([
    { id: busy.workspaceId, entries_7d: 1, entry_count: 1, member_count: 1 },
    { id: quiet.workspaceId, entries_7d: 0, entry_count: 1 },
  ])
})

describe('the mail centre', () => {
  it('says so when there is no mailbox', async () => {
    const { status, body } = await request('GET /api/admin/mail', await house.operator())
    expect([status, body.error]).toEqual([503, '未配置邮件服务器，系统发出的邮件可在本地信箱页查看'])
  })

  it('reads the quota from the mailbox, and tells when that is out of reach', async () => {
    const answers: [RegExp, string][] = [
      [/CAPABILITY/, '* CAPABILITY IMAP4rev1 QUOTA\r\n'],
      [/GETQUOTAROOT/, '* QUOTAROOT INBOX ""\r\n* QUOTA "" (STORAGE 512 1024)\r\n'],
      [/NAMESPACE|LIST/, '* LIST () "/" INBOX\r\n'],
    ]
    const imap = createServer((socket) => {
      socket.on('error', () => {})
      socket.write('* OK [CAPABILITY IMAP4rev1 QUOTA] ready\r\n')
      socket.on('data', (data) => {
        for (const line of data.toString().split('\r\n').filter(Boolean)) {
          const [tag] = line.split(' ')
          const told = answers.find(([command]) => command.test(line))?.[1] ?? ''
          socket.write(`${told}${tag} OK done\r\n`)
        }
      })
    })
    await new Promise<void>((listening) => imap.listen(0, '127.0.0.1', listening))
    const { port } = imap.address() as { port: number }
    const withMail = await openHouse({
      MAILBOX_URL: `imap://post%40zelmora.example:secret@127.0.0.1:${port}`,
      MAILBOX_ALIASES: 'info@zelmora.example, jobs@zelmora.example',
      MAILBOX_REPLY_ADDRESSES: 'info@zelmora.example',
    })
    const caller = await withMail.operator()
    const { status, body } = await withMail.request('GET /api/admin/mail', caller)
    expect(status, JSON.stringify(body)).toBe(200)
    expect(body).toMatchObject({
      domain: 'zelmora.example',
      mailbox: { email: 'post@zelmora.example', enabled: true, usedBytes: 512 * 1024, quotaBytes: MEGABYTE },
      aliases: [
        { email: 'info@zelmora.example', canReply: true },
        { email: 'jobs@zelmora.example', canReply: false },
      ],
    })
    expect(JSON.stringify(body)).not.toContain('secret')
    await new Promise((closed) => imap.close(closed))
    expect((await withMail.request('GET /api/admin/mail', caller)).status).toBe(503)
  })
})
