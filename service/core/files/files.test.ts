/*
 * Drives the upload, access-url and read routes, and the linking behind them, through a test house
 * with a folder on the disk. The owner, a finance colleague and a stranger from another company
 * are shared by the tests, which run one after another; what one left in the `incoming` folder
 * would show up in a later check. The two quota tests open houses of their own, since their low
 * limits would stop the others.
 */
import { readdirSync, renameSync, rmSync, symlinkSync } from 'node:fs'
import disks from 'node:fs/promises'
import { syncBuiltinESMExports } from 'node:module'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { expect, it, vi } from 'vitest'
import { type Caller, openHouse, voucherOf } from '../../testing/house.ts'
import { admit, can } from '../access/access.ts'
import { readAccessToken } from '../access/tokens.ts'
import { fileHolder, linkFiles } from './files.ts'

const house = await openHouse({ PUBLIC_URL: 'https://app.example.com', CLIENT_ORIGINS: 'tauri://localhost' })
const owner = await house.owner()
const finance = await house.memberOf(owner.workspaceId, 'finance_specialist')
const stranger = await house.owner()

/**
 * Plain ASCII, so the length in characters is the size in bytes; the `%PDF-` start gives it its
 * type by content.
 */
const pdf = '%PDF-1.7\n1 0 obj<<>>endobj\ntrailer<<>>'

function upload(caller: Caller, content: string, name: string, bucket?: string) {
  const form = new FormData()
  form.set('file', new File([content], name))
  if (bucket) form.set('bucket', bucket)
  return house.request('POST /api/storage/upload', caller, form)
}
/**
 * Uploads stand here while they arrive; a finished or failed one has to be gone.
 */
const incoming = () => readdirSync(join(house.service.settings.DATA_DIR, 'files', 'incoming'))
const accessTo = (caller: Caller, url: string) => house.request('POST /api/storage/access-url', caller, { url })
const pathOf = (url: string) => url.replace('https://app.example.com', '')

it('keeps a file and opens it for five minutes', async () => {
  const { body: stored } = await upload(finance, pdf, '发票 三月.pdf', 'invoices')
  expect(stored).toMatchObject({
    url: expect.stringMatching(/^\/uploads\/invoices\/[\da-f-]{36}\.pdf$/),
    name: '发票 三月.pdf',
    mimeType: 'application/pdf',
    sizeBytes: pdf.length,
  })
  const { body } = await accessTo(finance, stored.url)
  expect(body.url).toMatch(/^https:\/\/app\.example\.com\/uploads\/invoices\//)
  const opened = await house.request(`GET ${pathOf(body.url)}`)
  expect(opened).toMatchObject({ status: 200, body: pdf })
  expect(opened.headers.get('content-disposition')).toMatch(/^inline; filename\*=UTF-8''%E5%8F%91/)

  expect((await house.request(`GET ${stored.url}`)).status).toBe(403)
  expect((await house.request(`GET ${pathOf(body.url).replace('signature=', 'signature=_')}`)).status).toBe(403)
  // The end itself no longer counts: five minutes later to the millisecond is too late.
  house.later(5 * 60_000)
  expect((await house.request(`GET ${pathOf(body.url)}`)).status).toBe(403)
})

// A picture's name doesn't make a picture: the first is text by content and is served as such.
// None of the three types is PDF or in `pictures`, so each gets `attachment` and the sandbox.
it.each([
  ['photo.png', '<script>alert(1)</script>', 'text/plain; charset=utf-8'],
  ['page.html', '<script>alert(1)</script>', 'text/html; charset=utf-8'],
  ['drawing.svg', '<svg xmlns="http://www.w3.org/2000/svg"><script/></svg>', 'image/svg+xml'],
])('lets %s only be saved when its content could run here', async (name, content, type) => {
  const { body: stored } = await upload(finance, content, name)
  const { body } = await accessTo(finance, stored.url)
  const { headers } = await house.request(`GET ${pathOf(body.url)}`)
  expect(headers.get('content-type')).toBe(type)
  expect(headers.get('content-disposition')).toMatch(/^attachment/)
  expect(headers.get('content-security-policy')).toContain('sandbox')
  expect(headers.get('x-content-type-options')).toBe('nosniff')
})

it('opens files for their uploader, for who may see the record, and for nobody else', async () => {
  // Registers a kind in the map that `mayOpen` reads, which works because the app runs in this
  // same process.
  const ofVouchers = fileHolder('test_voucher', ({ member }) => can(member, 'entries:view'))
  const link = (caller: Required<Caller>, urls: string[]) =>
    house.database.transact(caller, async (db) => {
      const { now } = house.clock
      const claims = await readAccessToken(caller.token, house.service.settings.TOKEN_SECRET, now)
      if (!claims) throw new Error('no token')
      const { workspaceId } = caller
      const { user, member } = await admit(db, { access: 'member', claims, workspaceId, address: '', now })
      if (member) await linkFiles(db, { user, member }, ofVouchers, '1', urls)
    })
  const { body: stored } = await upload(owner, pdf, 'contract.pdf')
  // Another company doesn't find the row, hence 404; a colleague finds it, but no record opens it
  // yet, hence 403.
  expect((await accessTo(stranger, stored.url)).status).toBe(404)
  expect((await accessTo(finance, stored.url)).status).toBe(403)
  for (const url of [stored.url, 'https://[']) await expect(link(finance, [url])).rejects.toMatchObject({ status: 422 })
  // The link now opens the file to finance; linking an empty list further down takes that away
  // again.
  await link(owner, [stored.url])
  expect((await accessTo(finance, stored.url)).status).toBe(200)
  await link(finance, [stored.url])
  await link(finance, [])
  expect((await accessTo(finance, stored.url)).status).toBe(403)
})

// The first fails by its origin. `%2F` decodes to a slash, which the name pattern in `partsOf`
// doesn't accept, and the last resolves to a path on our origin outside `/uploads/`.
it.each([
  'https://elsewhere.example.com/uploads/default/a.pdf',
  '/uploads/avatars/a.webp',
  '/uploads/default/..%2F..%2Ftoken-secret',
  '/etc/passwd',
  'not an address',
])('opens nothing for %s', async (url) => expect((await accessTo(owner, url)).status).toBe(404))

it('answers the configured origins, and no others, with credentials', async () => {
  const preflight = (origin: string) =>
    house.request('OPTIONS /api/journal-entries', undefined, undefined, {
      origin,
      'access-control-request-method': 'POST',
      'access-control-request-headers': 'idempotency-key',
    })
  const { headers } = await preflight('tauri://localhost')
  expect(headers.get('access-control-allow-origin')).toBe('tauri://localhost')
  expect(headers.get('access-control-allow-credentials')).toBe('true')
  expect(headers.get('access-control-allow-headers')).toContain('idempotency-key')
  expect((await preflight('https://elsewhere.example.com')).headers.get('access-control-allow-origin')).toBeNull()
})

const beginning = '--x\r\ncontent-disposition: form-data; name="file"; filename="a.bin"\r\n\r\n'

/** Uploads a form as it comes, piece by piece. */
function send(pieces: () => Iterable<Buffer | string> | AsyncIterable<Buffer | string>) {
  const headers = {
    authorization: `Bearer ${owner.token}`,
    'x-workspace-id': owner.workspaceId,
    'content-type': 'multipart/form-data; boundary=x',
  }
  const body = Readable.toWeb(Readable.from(pieces(), { objectMode: false }))
  const request = { method: 'POST', headers, body, duplex: 'half' } as RequestInit
  return house.app.request('/api/storage/upload', request, { incoming: { socket: { remoteAddress: '127.0.0.1' } } })
}

it('refuses what is too large as it arrives, and leaves nothing of a failed upload behind', async () => {
  const part = Buffer.alloc(1024 * 1024)
  const form = (megabytes: number, ending: string) =>
    function* () {
      yield beginning
      for (let sent = 0; sent < megabytes; sent++) yield part
      yield ending
    }
  const whole = '\r\n--x--\r\n'
  // Three megabytes are fine, 51 pass the limit of 50, and the last form lacks its closing
  // boundary.
  const answers = await Promise.all([send(form(3, whole)), send(form(51, whole)), send(form(2, ''))])
  expect(answers.map(({ status }) => status)).toEqual([200, 413, 422])
  expect(incoming()).toEqual([])
})

it('goes on receiving when the connections of many uploads broke off', async () => {
  const brokenOff = () =>
    send(function* () {
      yield beginning
      yield 'half a file'
      throw new Error('aborted')
    })
  // Eight is the number the next test finds arriving at once for one person: if broken uploads
  // kept their places, the upload at the end would get none.
  const answers = await Promise.all(Array.from({ length: 8 }, brokenOff))
  expect(new Set(answers.map(({ status }) => status))).toEqual(new Set([422]))
  expect(incoming()).toEqual([])
  expect((await upload(owner, pdf, 'contract.pdf')).status).toBe(200)
})

it('receives the files of others while many uploads of one person trickle, and ends these', async () => {
  // `setTimeout` stays real, so the 20 ms pauses below pass while the intervals move only by hand.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const trickling = Array.from({ length: 70 }, () =>
    send(async function* () {
      yield beginning
      yield 'half a file'
      await new Promise(() => {})
    }),
  )
  // Of the owner's seventy, eight are being received and the others wait; the colleague in the
  // same company still gets through.
  await expect.poll(() => incoming().length).toBe(8)
  const colleague = await house.memberOf(owner.workspaceId, 'finance_specialist')
  expect((await upload(colleague, pdf, 'contract.pdf')).status).toBe(200)
  const isOver = Promise.all(trickling)
  // Each round gives real disk and stream work 20 ms, then moves the intervals on by 30 seconds,
  // until `isOver` wins the race with its array; the pause yields `undefined`.
  while (!(await Promise.race([isOver, new Promise((done) => setTimeout(done, 20))]))) vi.advanceTimersByTime(30_000)
  vi.useRealTimers()
  expect(new Set((await isOver).map(({ status }) => status))).toEqual(new Set([422]))
  expect(incoming()).toEqual([])
})

it('tells of a disk that takes nothing as its own failure, not as a missing file', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  const folder = join(house.service.settings.DATA_DIR, 'files', 'incoming')
  renameSync(folder, `${folder}-away`)
  // Creating a file in `/proc` fails with ENOENT although the folder is there, the same code that
  // a missing file gives.
  symlinkSync('/proc', folder)
  expect((await upload(owner, pdf, 'contract.pdf')).status).toBe(500)
  expect(logged.mock.calls.join()).toContain('ENOENT')
  rmSync(folder)
  renameSync(`${folder}-away`, folder)
})

it('stores no more than a company may keep and a person may bring in a day, however many files come at once', async () => {
  const small = await openHouse({ COMPANY_STORAGE_MB: '5', UPLOADS_PER_DAY_MB: '3' })
  const one = await small.owner()
  const colleague = await small.memberOf(one.workspaceId, 'finance_specialist')
  const bring = async (caller: Caller) => {
    const answers = await Promise.all(
      Array.from({ length: 5 }, () => {
        const form = new FormData()
        form.set('file', new File([Buffer.alloc(1024 * 1024, 'a')], 'a.txt'))
        return small.request('POST /api/storage/upload', caller, form)
      }),
    )
    return answers.map(({ body }) => body.code ?? 'stored').sort()
  }
  const most = 'UPLOAD_QUOTA_REACHED'
  // Three of five fit the person's 3 MB. That leaves 2 of the company's 5 MB, so the colleague
  // stores two and is stopped by the company's limit before their own. Without the wait in
  // `takeSpace`, uploads at the same moment could read the same total and slip through.
  expect(await bring(one)).toEqual([most, most, 'stored', 'stored', 'stored'])
  const full = 'COMPANY_STORAGE_FULL'
  expect(await bring(colleague)).toEqual([full, full, full, 'stored', 'stored'])
})

it('leaves strangers with many accounts only what is set aside for them', async () => {
  const shared = await openHouse({ NEWCOMERS_UPLOADS_PER_DAY_MB: '8' })
  const { superuser } = shared
  const bring = async (caller: Caller) => {
    const form = new FormData()
    form.set('file', new File([Buffer.alloc(1024 * 1024, 'a')], 'a.txt'))
    // The message, because the code is the same as for a person's daily limit.
    return (await shared.request('POST /api/storage/upload', caller, form)).body.message ?? 'stored'
  }
  const from = async (network: string) => {
    const newcomer = await shared.owner()
    await superuser.query('update sessions set address = $2 where user_id = $1', [newcomer.id, network])
    return newcomer
  }
  const old = await from('10.0.0.1')
  // Past the seven days, so the shared allowance doesn't bind this account, though its network has
  // used up its part.
  await superuser.query(`update users set created_at = created_at - interval '8 days' where id = $1`, [old.id])
  const usedUp = expect.stringMatching(/未满 7 天的账号.*在 24 小时后继续/)

  // Each network gets 2 of the 8 MB; four networks use them up, so the fifth gets nothing. A new
  // account each time keeps the personal limit out of it.
  for (const network of ['10.0.0.1', '10.0.0.2', '10.0.0.3', '10.0.0.4']) {
    for (const answer of ['stored', 'stored', usedUp]) expect(await bring(await from(network))).toEqual(answer)
  }
  expect(await bring(await from('10.0.0.5'))).toEqual(usedUp)
  expect(await bring(old)).toBe('stored')
})

it('takes no more files when the disk is nearly full, and still takes vouchers', async () => {
  // 400,000 free blocks of 4,096 bytes are about 1.6 GB of 102 GB.
  const disk = { bsize: 4096, blocks: 25_000_000, bavail: 400_000 } as Awaited<ReturnType<typeof disks.statfs>>
  const statfs = vi.spyOn(disks, 'statfs').mockResolvedValue(disk)
  // Carries the spy over to modules that import `statfs` by name; the second call in `finally`
  // brings the real one back for them.
  syncBuiltinESMExports()
  try {
    expect((await upload(owner, pdf, 'contract.pdf')).body.code).toBe('DISK_NEARLY_FULL')
    expect((await house.request('GET /health')).status).toBe(200)
    const voucher = await voucherOf(house, owner, [
      ['1001', '5.00', ''],
      ['1002', '', '5.00'],
    ])
    expect((await house.request('POST /api/journal-entries', owner, voucher)).status).toBe(200)
  } finally {
    statfs.mockRestore()
    syncBuiltinESMExports()
  }
  expect(incoming()).toEqual([])
})
