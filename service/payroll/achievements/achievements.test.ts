/*
 * Drives the tech achievement routes through requests to one shared house. The first test follows
 * filings from refused input through creation, submission and removal to the export; the second
 * compares what different roles see of a reward. Each asks for its own owner and creates its own
 * employee.
 */
import { expect, it } from 'vitest'
import { openHouse } from '../../testing/house.ts'

const house = await openHouse()
const route = '/api/tech-achievements'

it('files achievements once, and changes nothing afterwards', async () => {
  const owner = await house.owner()
  const { body: employee } = await house.request('POST /api/employees', owner, {
    name: '王小明',
    hire_date: '2026-01-01',
  })
  // This fills in more than its type needs: the reward of 99 has no place in an investment
  // deferral and comes back as null below.
  const filing = {
    employee_id: employee.id,
    achievement_type: 'investment_deferral',
    achievement_name: '节能电机专利',
    filing_date: '2026-12-01',
    valuation_amount: '1,234.5',
    cash_reward_amount: '99',
    deferral_period: '36',
    tax_treatment: 'deferred',
  }
  const create = (more: object) => house.request(`POST ${route}`, owner, { ...filing, ...more })
  // Each case spoils the valid filing in one respect, so the message shows which rule refused it.
  for (const [wrong, message] of [
    [{ achievement_name: ' ' }, '请填写员工和成果名称'],
    [{ valuation_amount: '' }, '投资入股类型需要填写评估金额'],
    [{ achievement_type: 'cash_reward', cash_reward_amount: null }, '现金奖励类型需要填写奖励金额'],
    [{ deferral_period: '1.5' }, '递延期限应为1至600的整数月'],
  ] as const)
    expect(await create(wrong)).toMatchObject({ status: 422, body: { message } })

  const { body: first } = await create({})
  expect(first).toMatchObject({ valuation_amount: '1234.50', cash_reward_amount: null, deferral_period: 36 })
  const { body: second } = await create({ achievement_type: 'exemption', tax_treatment: 'exempt' })
  // An exemption has neither a valuation nor a period, so what it inherits from `filing` is
  // dropped.
  expect(second).toMatchObject({ valuation_amount: null, deferral_period: null, status: 'draft' })

  const submit = () => house.request(`POST ${route}/${first.id}/post`, owner, {})
  const remove = (id: string) => house.request(`DELETE ${route}/${id}`, owner)
  // Three submissions and a removal race for the same draft. Whichever changes it first gets 200
  // and the others no longer find a draft, so one success is expected without saying whose.
  const answers = await Promise.all([submit(), submit(), submit(), remove(first.id)])
  expect(answers.map(({ status }) => status).filter((status) => status === 200)).toHaveLength(1)
  expect((await remove(second.id)).status).toBe(200)
  expect((await remove(second.id)).status).toBe(404)

  const file = await house.request(`GET ${route}/export?achievement_type=exemption&year=2026`, owner)
  expect([file.status, file.headers.get('content-type')]).toEqual([200, expect.stringContaining('spreadsheet')])
})

it('tells of rewards only those who see the payroll or manage deductions', async () => {
  const owner = await house.owner()
  const { body } = await house.request('POST /api/employees', owner, { name: '王小明', hire_date: '2026-01-01' })
  await house.request(`POST ${route}`, owner, {
    employee_id: body.id,
    achievement_type: 'cash_reward',
    achievement_name: '节能电机专利',
    filing_date: '2026-12-01',
    cash_reward_amount: '5000',
    tax_treatment: 'taxable',
  })
  // Roles with null still get the filing and its name; just the amount is blanked. `expect` is
  // given the role so that a failure names it.
  for (const [role, seen] of [
    ['finance_specialist', '5000.00'],
    ['member', '5000.00'],
    ['tax_specialist', null],
    ['viewer', null],
  ] as const) {
    const member = await house.memberOf(owner.workspaceId, role)
    const list = await house.request(`GET ${route}?achievement_type=cash_reward`, member)
    expect(list.body.records, role).toMatchObject([{ achievement_name: '节能电机专利', cash_reward_amount: seen }])
  }
})
