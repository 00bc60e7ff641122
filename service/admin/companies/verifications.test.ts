/*
 * Runs the verification queue through its HTTP routes, from an owner's request to the operator's
 * decision and what the owner then sees. One house serves all the tests, while a new owner with
 * one pending request is made before each. Requests from earlier tests may therefore still be in
 * the queue, so a test finds its own by id and compares totals with an earlier reading. The clock
 * belongs to the house and moves only when a test moves it on.
 */
import { beforeEach, expect, it } from 'vitest'
import type { VerificationToDecide } from '#domain/admin/companies/verifications.ts'
import { type Caller, openHouse } from '../../testing/house.ts'
import { approve, verify } from '../../testing/verify.ts'

const house = await openHouse()
const { request } = house
const operator = await house.operator()

let owner: Required<Caller>
let id: string
beforeEach(async () => {
  owner = await house.owner()
  const { url } = await house.upload(owner, '营业执照.pdf', '%PDF-1.7 licence')
  id = (await request('POST /api/workspace-verifications', owner, { license_file_url: url, note: '加急' })).body.request
    .id
})

/**
 * It asks for all statuses so that the request is still found once it is decided or withdrawn.
 */
const shown = async (): Promise<VerificationToDecide> =>
  (await queue('status=all&limit=200')).requests.find((one: VerificationToDecide) => one.id === id)
/**
 * Reads the request anew on each call, so it approves the name and code as they stand at that
 * moment. A test that needs an outdated view has to keep one from shown itself.
 */
const approval = async () => approve(house, operator, await shown())
const rejection = (note = '照片模糊') =>
  request(`POST /api/admin/workspace-verifications/${id}/decision`, operator, {
    decision: 'reject',
    note,
  })
const queue = async (query = '') => (await request(`GET /api/admin/workspace-verifications?${query}`, operator)).body
const newsOf = async (caller: Caller) => (await request('GET /api/notifications', caller)).body

it('shows the newest first, with what the licence must agree with, and the true total', async () => {
  // Written straight to the table after the request was made: an undecided request shows the
  // company as it is now.
  await house.superuser.query(
    `update workspaces set legal_name = '宁波海泊有限公司', unified_social_credit_code = '91330203MA2J6E8N0W' where id = $1`,
    [owner.workspaceId],
  )
  const { requests, count, status } = await queue('limit=1')
  expect([requests.length, status]).toEqual([1, 'pending'])
  expect(requests[0]).toMatchObject({
    id,
    legal_name: '宁波海泊有限公司',
    unified_social_credit_code: '91330203MA2J6E8N0W',
    note: '加急',
  })
  // The queue is sorted by creation time, so the clock has to move for the second request to be
  // surely the newer.
  house.later(1000)
  const other = await house.owner()
  const { url } = await house.upload(other, 'b.pdf', '%PDF-1.7 other')
  await request('POST /api/workspace-verifications', other, { license_file_url: url })
  expect((await queue('limit=1')).count).toBe(count + 1)
  expect((await queue('status=all&limit=1')).requests[0].workspace_id).toBe(other.workspaceId)
})

it('names who else was verified with the same code', async () => {
  const code = '91330203MA2J6E8N1C'
  const bearCode = (company: Required<Caller>) =>
    house.superuser.query('update workspaces set unified_social_credit_code = $1 where id = $2', [
      code,
      company.workspaceId,
    ])
  await bearCode(owner)
  const holder = await house.owner()
  await bearCode(holder)
  // The holder has the code by now but no approval, and bearing the code alone does not count.
  expect((await shown()).verified_with_code).toEqual([])
  await verify(house, holder)
  expect((await shown()).verified_with_code).toEqual([expect.any(String)])
})

it('opens the licence for five minutes', async () => {
  const { url } = (await request(`GET /api/admin/workspace-verifications/${id}/access-url`, operator)).body
  const open = () => house.app.request(url)
  expect(await (await open()).text()).toBe('%PDF-1.7 licence')
  // One millisecond past five minutes, 300,001 in all, and the same link is refused.
  house.later(5 * 60_000 + 1)
  expect((await open()).status).toBe(403)
})

// The rejection is sent with spaces around its reason, and the owner is to read it without them.
it.each([
  ['approval', approval, true, '企业认证已通过', '您提交的营业执照已通过审核，该工作区认证生效。'],
  ['rejection', () => rejection(' 照片模糊 '), false, '企业认证未通过', '照片模糊'],
])('tells whoever asked of the %s', async (_, decide, verified, title, content) => {
  expect((await decide()).status).toBe(200)
  const { body } = await request('GET /api/workspace-verifications', owner)
  expect([body.verified, body.request.decision_note]).toEqual([verified, verified ? null : '照片模糊'])
  expect(JSON.stringify(await newsOf(owner))).toContain(title)
  expect(JSON.stringify(await newsOf(owner))).toContain(content)
})

it('takes the first decision only, and none after a withdrawal or without a reason', async () => {
  // A blank reason is refused before anything is decided, so the request is still pending for the
  // two decisions below.
  expect((await rejection('  ')).status).toBe(422)
  // Either of the two may win, so the statuses are sorted before they are compared and the loser
  // is found by its 409.
  const both = await Promise.all([approval(), rejection()])
  expect(both.map(({ status }) => status).sort()).toEqual([200, 409])
  const late = both.find(({ status }) => status === 409)
  expect(late?.body.code).toBe('WORKSPACE_VERIFICATION_REQUEST_ALREADY_DECIDED')
})

it('refuses to decide what has been withdrawn', async () => {
  await request(`POST /api/workspace-verifications/${id}/withdraw`, owner)
  expect((await approval()).body.code).toBe('WORKSPACE_VERIFICATION_REQUEST_ALREADY_DECIDED')
  expect((await request('GET /api/workspace-verifications', owner)).body.verified).toBe(false)
})

const save = (change: object) => request(`PATCH /api/workspaces/${owner.workspaceId}`, owner, change)
const isVerified = async () => (await request('GET /api/workspace-verifications', owner)).body.verified

it('approves only the name and code that the operator has seen', async () => {
  // Kept from before the change of name, so that the approval below carries what is no longer
  // true.
  const seen = await shown()
  await save({ legal_name: '国家税务总局' })
  expect((await approve(house, operator, seen)).body.code).toBe('WORKSPACE_IDENTITY_CHANGED')
  expect(await isVerified()).toBe(false)
  // The refusal has left the request pending, and approving it as it now reads goes through.
  expect((await approval()).status).toBe(200)
})

it.each([
  ['name', { name: '某某银行' }],
  ['legal name', { legal_name: '某某银行股份有限公司' }],
  ['credit code', { unified_social_credit_code: '91330106MA2B99999X' }],
])('ends with another %s, until that is examined too', async (_, change) => {
  const examined = await shown()
  await approval()
  // The contact person is no part of what was examined, so this change leaves the verification in
  // force.
  expect((await save({ contact_person: '王芳' })).body).not.toHaveProperty('verification_ended')
  expect(await isVerified()).toBe(true)
  expect((await save(change)).body.verification_ended).toBe(true)
  expect(await isVerified()).toBe(false)
  // The ended request still shows the legal name that was approved, not the one just saved.
  expect(await shown(), 'what was approved').toMatchObject({
    legal_name: examined.legal_name,
    ended_at: expect.any(String),
  })
  // Saving yet other values does not bring the approval back; that takes a new request.
  await save({ name: '测试公司', legal_name: null, unified_social_credit_code: null })
  expect(await isVerified(), 'nobody has examined it anew').toBe(false)
  const { url } = await house.upload(owner, '新执照.pdf', '%PDF-1.7 new')
  // The shared id now points to the new request, since approval decides whichever one it names.
  id = (await request('POST /api/workspace-verifications', owner, { license_file_url: url })).body.request.id
  await approval()
  expect(await isVerified()).toBe(true)
})
