/*
 * Drives the labour contract routes through requests to one house: who sees which terms, how days
 * decide the status, the PDF, removal, composing from a wizard's draft, and minimum wages. The
 * owner and one member for each role are shared by the tests, whereas the register is emptied and
 * given a single signed contract before each. Starting rows are inserted directly by `store` and
 * then read back through the API.
 */
import { writeFileSync } from 'node:fs'
import { afterAll, beforeEach, expect, it } from 'vitest'
import { type SystemRole, SystemRoles } from '#domain/permissions.ts'
import { newId } from '../../core/ids.ts'
import { readDocument } from '../../file-formats/index.ts'
import { type Caller, openHouse } from '../../testing/house.ts'
import { temporaryFolder } from '../../testing/temporary-folder.ts'
import { laborContracts } from '../tables.ts'

const house = await openHouse()
const folder = temporaryFolder('contracts')
afterAll(folder.remove)
const owner = await house.owner()
/**
 * Keyed by role, so `as.viewer` is a caller in the owner's workspace.
 */
const as = Object.fromEntries(
  await Promise.all(SystemRoles.map(async (role) => [role, await house.memberOf(owner.workspaceId, role)])),
) as Record<SystemRole, Required<Caller>>

/**
 * The salary is in cents: 1_250_000n is what the API gives as '12500.00'.
 */
const signed = {
  workspaceId: owner.workspaceId,
  employeeName: '张三',
  idCardNo: '11010519491231002X',
  contractType: 'fixed_term',
  position: '会计',
  monthlySalary: 1_250_000n,
  startDate: '2026-01-01',
  endDate: '2026-12-31',
}
/**
 * Set anew before each test, so it has to be read while a test runs, not while the tests are being
 * defined.
 */
let id = ''

const store = (more: Partial<typeof laborContracts.$inferInsert> = {}) =>
  house.database.transact({ workspaceId: owner.workspaceId }, async (db) => {
    // `more` is spread last, so it can replace any of the values, even with null.
    const row = { ...signed, id: newId(), ...more }
    await db.insert(laborContracts).values(row)
    return row.id
  })
const listAs = (caller: Caller) => house.request('GET /api/labor-contracts', caller)

beforeEach(async () => {
  // Without a condition this takes the contracts of all workspaces, including those composed by an
  // earlier test.
  await house.superuser.query('delete from labor_contracts')
  id = await store({ content: '# 劳动合同\n\n甲方每月支付工资 12,500 元。' })
})

it.each<[SystemRole, 'all' | 'without pay' | 'nothing']>([
  ['admin', 'all'],
  ['finance_specialist', 'all'],
  ['member', 'all'],
  ['legal_specialist', 'all'],
  ['viewer', 'without pay'],
  ['tax_specialist', 'nothing'],
  ['employee', 'nothing'],
])('a member of role %s sees of labour contracts: %s', async (role, seen) => {
  const { status, body } = await listAs(as[role])
  const paper = await house.request(`GET /api/labor-contracts/${id}/export`, as[role])
  // List and export are judged apart: 'all' means 200 for both, 'without pay' 200 and 403,
  // 'nothing' 403 twice.
  expect([status, paper.status]).toEqual([seen === 'nothing' ? 403 : 200, seen === 'all' ? 200 : 403])
  if (seen === 'nothing') return
  // A reader without the terms gets the last four characters of the ID number, and no salary key
  // at all.
  const [contract] = body.items
  expect([contract.id_card_no, contract.monthly_salary]).toEqual(
    seen === 'all' ? [signed.idCardNo, '12500.00'] : ['****002X', undefined],
  )
})

it('tells by its days whether a contract is in force', async () => {
  // The expected statuses hold on a house day from 2026-12-23 to 2026-12-31: an end on the 22nd
  // has passed, a termination on the 23rd has taken effect, and the contract from `beforeEach`,
  // ending on the 31st, still runs.
  await store({ startDate: '2025-01-01', endDate: '2026-12-22' })
  await store({ startDate: '2024-01-01', endDate: null })
  await store({ startDate: '2023-01-01', terminatedOn: '2026-12-23' })
  const { body } = await listAs(owner)
  // The latest start comes first: 2026 from `beforeEach`, then 2025, 2024 and 2023.
  expect(body.items.map(({ status }: { status: string }) => status)).toEqual([
    'active',
    'expired',
    'active',
    'terminated',
  ])
})

it('puts the signed text on paper, over as many pages as it needs', async () => {
  const content = ['# 劳动合同', ...Array.from({ length: 60 }, (_, index) => `第${index + 1}条 双方应当遵守。`)].join(
    '\n',
  )
  const long = await store({ content })
  const path = `${folder.path}/contract.pdf`
  writeFileSync(path, await house.download(`/api/labor-contracts/${long}/export`, owner))
  const read = JSON.stringify(await readDocument(path, 'application/pdf', {}))
  // Order matters in this pattern: the footer of page 1 of 2 has to stand between the first clause
  // and the sixtieth, which shows that the text carries on across the break.
  expect(read).toMatch(/劳动合同.*第1条.*第 1 页，共 2 页.*第60条/s)
})

it('deletes a contract for those who draw them up', async () => {
  const remove = (caller: Caller) => house.request(`DELETE /api/labor-contracts/${id}`, caller)
  // Finance sees all the terms, as tested above, but seeing them doesn't allow removal.
  expect((await remove(as.finance_specialist)).status).toBe(403)
  expect((await remove(as.legal_specialist)).status).toBe(200)
  expect((await remove(owner)).status).toBe(404)
})

const draft = {
  draft_id: newId(),
  employer_name: '测试公司',
  employee_name: '李四',
  start_date: '2027-01-01',
  end_date: '2029-12-31',
  position: '出纳',
  work_location: '浙江省杭州市',
  base_salary: '8000.00',
  probation_months: 3,
  probation_salary: '7000.00',
}
const compose = (body: object, caller: Caller = as.legal_specialist) =>
  house.request('POST /api/labor-contracts/generate', caller, body)

it('puts a contract into the register once, however often its wizard composes it', async () => {
  // Five requests at once share one `draft_id`; one may insert, and the others have to end as
  // updates instead of failing on a duplicate.
  const answers = await Promise.all(Array.from({ length: 5 }, () => compose(draft)))
  expect(answers.map(({ status }) => status)).toEqual([200, 200, 200, 200, 200])
  // A line break within a name must not start a heading of its own. It becomes a space, so the '#'
  // stays in the middle of a line.
  const { body } = await compose({ ...draft, employee_name: '李小四\n# 标题' })
  expect(body.content).toMatch(
    /^# 劳动合同\n.*李小四 # 标题\n.*## 第一条　合同期限.*前3个月为试用期，至2027年3月31日止/s,
  )
  const { items } = (await listAs(owner)).body
  // One is the signed contract from `beforeEach`, the other the composed one, which carries the
  // name sent last.
  expect(items).toHaveLength(2)
  expect(items[0]).toMatchObject({ employee_name: '李小四 # 标题', monthly_salary: '8000.00', end_date: '2029-12-31' })
})

it('composes nothing that breaks the law, nor for companies from elsewhere', async () => {
  // 6000 of 8000 is 75%, below the 80% in the message; the 7000 in `draft` is 87.5% and passes.
  expect(await compose({ ...draft, probation_salary: '6000' })).toMatchObject({
    status: 422,
    body: { message: expect.stringContaining('80%') },
  })
  expect((await compose(draft, as.viewer)).status).toBe(403)
  expect(await compose(draft, await house.owner('HK'))).toMatchObject({
    status: 409,
    body: { message: '当前工作区不适用中国内地劳动合同规则，请切换到中国内地的工作区' },
  })
  expect((await listAs(owner)).body.items).toHaveLength(1)
})

it('tells the minimum wage of the place where the work is done, as far as it is known', async () => {
  const wageIn = async (query: object) =>
    (await house.request(`GET /api/labor-contracts/min-wage?${new URLSearchParams({ ...query })}`, owner)).body
  // An unknown province and a missing one are both answered with null, not with an error.
  expect([
    await wageIn({ province: '广东省', city: '广州市' }),
    await wageIn({ province: '某地' }),
    await wageIn({}),
  ]).toEqual([{ monthly_wage: '2680.00', is_lowest: false }, null, null])
})
