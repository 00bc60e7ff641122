import { beforeEach, expect, it } from 'vitest'
import { type Caller, openHouse } from '../../testing/house.ts'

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

const decide = (body: object) => request(`POST /api/admin/workspace-verifications/${id}/decision`, operator, body)
const queue = async (query = '') => (await request(`GET /api/admin/workspace-verifications?${query}`, operator)).body
const newsOf = async (caller: Caller) => (await request('GET /api/notifications', caller)).body

it('shows the newest first, with what the licence must agree with, and the true total', async () => {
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
  house.later(1000)
  const other = await house.owner()
  const { url } = await house.upload(other, 'b.pdf', '%PDF-1.7 other')
  await request('POST /api/workspace-verifications', other, { license_file_url: url })
  expect((await queue('limit=1')).count).toBe(count + 1)
  expect((await queue('status=all&limit=1')).requests[0].workspace_id).toBe(other.workspaceId)
})

it('opens the licence for five minutes', async () => {
  const { url } = (await request(`GET /api/admin/workspace-verifications/${id}/access-url`, operator)).body
  const open = () => house.app.request(url)
  expect(await (await open()).text()).toBe('%PDF-1.7 licence')
  house.later(5 * 60_000 + 1)
  expect((await open()).status).toBe(403)
})

it.each([
  [{ decision: 'approve' }, true, '企业认证已通过', '您提交的营业执照已通过审核，该工作区认证生效。'],
  [{ decision: 'reject', note: ' 照片模糊 ' }, false, '企业认证未通过', '照片模糊'],
])('tells whoever asked: %o', async (decision, verified, title, content) => {
  expect((await decide(decision)).status).toBe(200)
  const { body } = await request('GET /api/workspace-verifications', owner)
  expect([body.verified, body.request.decision_note]).toEqual([verified, verified ? null : '照片模糊'])
  expect(JSON.stringify(await newsOf(owner))).toContain(title)
  expect(JSON.stringify(await newsOf(owner))).toContain(content)
})

it('takes the first decision only, and none after a withdrawal or without a reason', async () => {
  expect((await decide({ decision: 'reject', note: '  ' })).status).toBe(422)
  const both = await Promise.all([decide({ decision: 'approve' }), decide({ decision: 'reject', note: '模糊' })])
  expect(both.map(({ status }) => status).sort()).toEqual([200, 409])
  const late = both.find(({ status }) => status === 409)
  expect(late?.body.code).toBe('WORKSPACE_VERIFICATION_REQUEST_ALREADY_DECIDED')
})

it('refuses to decide what has been withdrawn', async () => {
  await request(`POST /api/workspace-verifications/${id}/withdraw`, owner)
  expect((await decide({ decision: 'approve' })).body.code).toBe('WORKSPACE_VERIFICATION_REQUEST_ALREADY_DECIDED')
  expect((await request('GET /api/workspace-verifications', owner)).body.verified).toBe(false)
})
