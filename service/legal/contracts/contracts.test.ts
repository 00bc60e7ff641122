import { expect, it } from 'vitest'
import { type Caller, openHouse } from '../../testing/house.ts'

const house = await openHouse()
const owner = await house.owner()
const member = await house.memberOf(owner.workspaceId, 'member')
const viewer = await house.memberOf(owner.workspaceId, 'viewer')
const finance = await house.memberOf(owner.workspaceId, 'finance_specialist')

const draft = (more: object = {}) => ({
  draftId: crypto.randomUUID(),
  title: '年度软件服务合同',
  contractType: 'service',
  partyA: '测试公司',
  counterpartyName: '南通绵语纺织有限公司',
  amount: '10000',
  endDate: '2027-01-15',
  paymentPlan: [{ label: '首付款', amount: '10000', expectedDate: '2026-12-31', direction: 'payable' }],
  ...more,
})

const propose = (caller: Caller, given: object) =>
  house.request('POST /api/agent/tools/apply_contract_upsert/invoke', caller, {
    arguments: { mode: 'create', draft: given },
    idempotency_key: crypto.randomUUID(),
  })
const confirm = (caller: Caller, id: string) => house.request(`POST /api/agent/action-plans/${id}/confirm`, caller)

async function save(caller: Caller, given: object): Promise<string> {
  const { body } = await propose(caller, given)
  const confirmed = await confirm(caller, body.action_plan.id)
  expect(confirmed.body.action_plan.status).toBe('completed')
  return confirmed.body.action_plan.output_payload.contract_id
}
const read = async (id: string, caller: Caller = owner) =>
  (await house.request(`GET /api/contracts/${id}`, caller)).body
const list = async (query = '', caller: Caller = owner) =>
  (await house.request(`GET /api/contracts${query}`, caller)).body
const change = (id: string, body: object, caller: Caller = owner) =>
  house.request(`PUT /api/contracts/${id}`, caller, body)

it('stores a contract that is saved twenty times at once a single time', async () => {
  const wanted = draft()
  const plans = await Promise.all(
    // After a lost answer the form may have changed by a letter.
    Array.from({ length: 20 }, async (_, place) => {
      const { body } = await propose(member, { ...wanted, remark: `第 ${place} 次` })
      return body.action_plan.id
    }),
  )
  const answers = await Promise.all(plans.map((id) => confirm(member, id)))
  expect(answers.filter(({ status }) => status === 200)).toHaveLength(1)
  const { contracts, total } = await list(`?draft_id=${wanted.draftId}`)
  expect([total, contracts[0]]).toMatchObject([1, { contract_number: 'HT-2026-0001', amount: '10000.00' }])
  expect((await propose(member, wanted)).body.error).toMatch('这份合同已保存为“年度软件服务合同”')
  expect(await read(contracts[0].id)).toMatchObject({
    versions: [{ version_no: 1, version_type: 'original', file_url: null }],
  })
})

it('refuses what the form would refuse, and writes nothing', async () => {
  const { body } = await propose(owner, draft({ title: '', amount: '9000' }))
  expect(body).toMatchObject({ error: '请填写合同名称；付款计划金额合计必须等于合同总金额' })
  expect((await propose(viewer, draft())).body.error).toMatch('没有该操作的权限')
})

it('makes partners of those who buy or sell, and of nobody else', async () => {
  await save(owner, draft({ contractType: 'sales', counterpartyName: '买方公司' }))
  await save(owner, draft({ contractType: 'loan', counterpartyName: '出借银行' }))
  const { body } = await house.request('GET /api/partners', owner)
  const types = Object.fromEntries(body.map(({ name, partner_type: type }: Record<string, string>) => [name, type]))
  expect(types).toMatchObject({ 买方公司: 'customer' })
  expect(types).not.toHaveProperty('出借银行')
})

it('finds, counts and exports over all contracts, not over the page', async () => {
  const company = await house.owner()
  const of = (more: object) => save(company, draft({ amount: undefined, paymentPlan: [], ...more }))
  const ends = { today: '2026-12-23', 'in 30 days': '2027-01-22', 'in 31 days': '2027-01-23', yesterday: '2026-12-22' }
  for (const [title, endDate] of Object.entries(ends)) await of({ title, endDate })
  await of({ title: 'renewed', endDate: '2026-12-01', autoRenewal: true })
  await of({ title: '=1+1', endDate: undefined, status: 'draft', counterpartyName: '百分号%公司' })

  const { contracts, counts } = await list('?limit=1', company)
  expect([contracts.length, counts]).toEqual([1, { total: 6, active: 4, expiring: 2, expired: 1 }])
  const titles = async (query: string) =>
    (await list(query, company)).contracts.map(({ title }: { title: string }) => title)
  expect(await titles('?status=expired')).toEqual(['yesterday'])
  expect(await titles('?status=active&contract_type=service&q=30')).toEqual(['in 30 days'])
  expect(await titles(`?q=${encodeURIComponent('%公司')}`)).toEqual(['=1+1'])

  const expiring = await house.request('GET /api/contracts/expiring', company)
  expect(expiring.body).toMatchObject({
    total: 2,
    within_week: 1,
    contracts: [{ title: 'today' }, { title: 'in 30 days' }],
  })
  const file = String(await house.download('/api/contracts/export?status=draft', company))
  expect(file).toBe(
    '\uFEFF合同标题,合同编号,类型,甲方,乙方,金额,签署日期,到期日期,状态\n' +
      '"\t=1+1","HT-2026-0006","服务合同","测试公司","百分号%公司","","","","草稿"',
  )
})

it('changes what is named, by the rules of the form, and never undoes a colleague’s change', async () => {
  const id = await save(owner, draft())
  const before = await read(id)
  const after = await change(id, { title: '', contract_number: '', amount: null, updated_at: before.updated_at })
  expect(after.body).toMatchObject({ title: before.title, contract_number: null, amount: null })
  const told = { counterparty_contact: '王经理', counterparty_phone: '0571-1', contract_subject: '保养' }
  await change(id, { ...told, renewal_notice_days: 60 })
  expect(await read(id)).toMatchObject({ ...told, renewal_notice_days: 60, counterparty_credit_code: null })
  house.later(1000)
  await change(id, { remark: '同事的修改' }, member)
  expect(await change(id, { remark: '旧的', updated_at: after.body.updated_at })).toMatchObject({
    status: 409,
    body: { message: expect.stringContaining('已被其他人修改') },
  })
  const wrong: [object, string][] = [
    [{ effective_date: '2027-02-01' }, '结束日期不能早于开始日期'],
    [{ amount: '1e3' }, '合同总金额格式不正确'],
    [
      { amount: '5', payment_plan: [{ label: 'a', amount: '6', expectedDate: '2027-01-01', direction: 'payable' }] },
      '合计',
    ],
    [{ status: 'expired' }, '合同尚未到期'],
    [{ renewal_notice_days: 366 }, '0 到 365'],
  ]
  for (const [body, message] of wrong) {
    expect(await change(id, body)).toMatchObject({ status: 422, body: { message: expect.stringContaining(message) } })
  }
  expect(await read(id)).toMatchObject({ remark: '同事的修改', effective_date: null })
  expect((await change(id, { remark: 'x' }, viewer)).status).toBe(403)
})

it('takes a contract with a later end back into force, and leaves alone what is left of one that was ended', async () => {
  const id = await save(owner, draft({ endDate: '2026-12-01' }))
  expect(await read(id)).toMatchObject({ status: 'expired' })
  const extended = await change(id, { status: 'expired', expiry_date: '2027-12-01' })
  expect(extended.body).toMatchObject({ status: 'active', expiry_date: '2027-12-01' })
  expect((await change(id, { status: 'terminated' })).body.status).toBe('terminated')
  expect((await change(id, { amount: '10000', remark: '已结算' })).body).toMatchObject({ remark: '已结算' })
})

it('keeps each file that was the original, and opens them for whoever sees the contract', async () => {
  const [first, second, third, scan] = await Promise.all(
    ['一', '二', '三', '附件'].map((name) => house.upload(member, `${name}.txt`, `合同${name}`)),
  )
  const id = await save(member, draft({ attachment: { fileUrl: first?.url, fileName: '一.txt' } }))
  await change(id, { file_url: second?.url }, member)
  const add = (url: string | undefined, kind?: string) =>
    house.request(`POST /api/contracts/${id}/attachments`, member, { file_url: url, kind })
  await add(third?.url, 'version')
  const again = await house.upload(member, '附件.txt', '合同附件')
  const twice = await Promise.all([add(scan?.url), add(scan?.url)])
  twice.push(await add(again.url))
  expect(new Set(twice.map(({ body }) => body.id)).size).toBe(1)
  expect(await read(id)).toMatchObject({
    file_url: second?.url,
    versions: [
      { version_no: 3, version_type: 'amendment', file_name: '三.txt' },
      { version_no: 2, version_type: 'original', file_name: '二.txt' },
      { version_no: 1, version_type: 'superseded', file_name: '一.txt' },
    ],
  })
  // Back to the first text, whether the answer was lost or not.
  await Promise.all([add(first?.url, 'version'), add(first?.url, 'version')])
  expect((await read(id)).versions.map((version: { file_name: string }) => version.file_name)).toEqual([
    ...['一.txt', '三.txt', '二.txt', '一.txt'],
  ])
  const open = (url: string | undefined, caller: Caller) =>
    house.request('POST /api/storage/access-url', caller, { url })
  const seen = () =>
    Promise.all([first, second, third, scan].map(async (file) => (await open(file?.url, finance)).status))
  expect(await seen()).toEqual([200, 200, 200, 200])
  await house.request(`DELETE /api/contracts/${id}/attachments/${twice[0]?.body.id}`, member)
  expect(await seen()).toEqual([200, 200, 200, 403])
  await house.request(`DELETE /api/contracts/${id}`, owner)
  expect(await seen()).toEqual([403, 403, 403, 403])
})

it('deletes a file for good once nothing but the history needs it', async () => {
  const { url } = await house.upload(member, '原件.txt', '合同')
  const id = await save(member, draft({ attachment: { fileUrl: url, fileName: '原件.txt' } }))
  const other = await save(member, draft({ attachment: { fileUrl: url, fileName: '原件.txt' } }))
  const remove = (caller: Caller) =>
    house.request(`DELETE /api/storage/file?bucket=default&filename=${url.split('/').at(-1)}`, caller)
  expect((await remove(member)).status).toBe(409)
  await change(id, { file_url: null }, member)
  expect((await remove(member)).status).toBe(409)
  await change(other, { file_url: null }, member)
  expect((await remove(finance)).status).toBe(403)
  expect((await remove(member)).status).toBe(200)
  expect(await read(id)).toMatchObject({ versions: [{ file_url: null, file_name: '原件.txt' }] })
  expect((await house.request('POST /api/storage/access-url', owner, { url })).status).toBe(404)
})

it('shows labour contracts only to those whom payroll lets see wages', async () => {
  const { url } = await house.upload(owner, '张三.txt', '月薪 9876.54 元')
  const labour = draft({
    title: '张三',
    contractType: 'labor',
    amount: '9876.54',
    paymentPlan: [],
    attachment: { fileUrl: url, fileName: 'a' },
  })
  const id = await save(owner, labour)
  const statuses = async (caller: Caller) => [
    (await house.request(`GET /api/contracts/${id}`, caller)).status,
    (await house.request(`GET /api/contracts/${id}/attachments`, caller)).status,
    (await house.request('POST /api/storage/access-url', caller, { url })).status,
    (await list('?contract_type=labor', caller)).total,
    (await house.request(`GET /api/search?q=${encodeURIComponent('张三')}`, caller)).body.groups.length,
  ]
  expect(await statuses(finance)).toEqual([200, 200, 200, 1, 1])
  expect(await statuses(viewer)).toEqual([404, 404, 403, 0, 0])
  const { rows } = await house.superuser.query(`select 1 from audit_logs where audit_logs::text like '%9876.54%'`)
  expect(rows).toEqual([])
})

it('tells the assistant which contracts end, the next one first', async () => {
  const company = await house.owner()
  const ask = async (question: string): Promise<string[]> => {
    const { body } = await house.request('POST /api/agent/chat', company, { question })
    return body.answer.match(/(?:甲|乙|丙)合同|之后最先到期/g) ?? []
  }
  for (const [title, endDate] of Object.entries({ 甲合同: '2028-01-31', 乙合同: '2027-06-30', 丙合同: '2026-11-30' }))
    await save(company, draft({ title, endDate, paymentPlan: [] }))
  expect(await ask('合同什么时候到期')).toEqual(['乙合同', '甲合同'])
  expect(await ask('哪些合同快到期了？')).toEqual(['之后最先到期', '乙合同'])
  expect(await ask('明年到期的合同有哪些')).toEqual(['乙合同'])
})
