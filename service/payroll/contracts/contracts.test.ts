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
const as = Object.fromEntries(
  await Promise.all(SystemRoles.map(async (role) => [role, await house.memberOf(owner.workspaceId, role)])),
) as Record<SystemRole, Required<Caller>>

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
let id = ''

const store = (more: Partial<typeof laborContracts.$inferInsert> = {}) =>
  house.database.transact({ workspaceId: owner.workspaceId }, async (db) => {
    const row = { ...signed, id: newId(), ...more }
    await db.insert(laborContracts).values(row)
    return row.id
  })
const listAs = (caller: Caller) => house.request('GET /api/labor-contracts', caller)

beforeEach(async () => {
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
  expect([status, paper.status]).toEqual([seen === 'nothing' ? 403 : 200, seen === 'all' ? 200 : 403])
  if (seen === 'nothing') return
  const [contract] = body.items
  expect([contract.id_card_no, contract.monthly_salary]).toEqual(
    seen === 'all' ? [signed.idCardNo, '12500.00'] : ['****002X', undefined],
  )
})

it('tells by its days whether a contract is in force', async () => {
  await store({ startDate: '2025-01-01', endDate: '2026-12-22' })
  await store({ startDate: '2024-01-01', endDate: null })
  await store({ startDate: '2023-01-01', terminatedOn: '2026-12-23' })
  const { body } = await listAs(owner)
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
  expect(read).toMatch(/劳动合同.*第1条.*第 1 页，共 2 页.*第60条/s)
})

it('deletes a contract for those who draw them up', async () => {
  const remove = (caller: Caller) => house.request(`DELETE /api/labor-contracts/${id}`, caller)
  expect((await remove(as.finance_specialist)).status).toBe(403)
  expect((await remove(as.legal_specialist)).status).toBe(200)
  expect((await remove(owner)).status).toBe(404)
})
