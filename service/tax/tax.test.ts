import { describe, expect, it } from 'vitest'
import { type Caller, openHouse } from '../testing/house.ts'

const house = await openHouse()

it('offers each taxpayer the rules in force today, with their sources', async () => {
  const owner = await house.owner()
  const keys = async (taxpayer: string) => {
    const { body } = await house.request(`GET /api/tax-policies?rate_type=vat&taxpayer_type=${taxpayer}`, owner)
    return body.policies.map((policy: { rule_key: string; policy_reference: string }) => [
      policy.rule_key,
      policy.policy_reference,
    ])
  }
  expect(await keys('small_scale')).toEqual([
    ['vat.small-scale.exemption.monthly', '财政部 税务总局公告2023年第19号'],
    ['vat.small-scale.rate.1', '财政部 税务总局公告2023年第19号'],
    ['vat.small-scale.rate.3', '中华人民共和国增值税法'],
  ])
  expect((await keys('general'))[0]).toEqual(['vat.general.rate.13', '中华人民共和国增值税法'])
})

describe('a special zone', () => {
  const qianhai = 'CN-GD-SZ-QH'
  const evidence = { note: '营业执照' }
  const at = async (owner: Required<Caller>, address: string) => {
    const path = `/api/workspaces/${owner.workspaceId}`
    await house.request(`PATCH ${path}`, owner, { registered_address: address })
    const zones = async () => (await house.request(`GET ${path}/tax-zones`, owner)).body.claims
    expect(await zones()).toEqual([])
    await house.request(`POST ${path}/tax-location/confirm`, owner)
    return { path: `${path}/tax-zones`, zones }
  }

  it('lowers the rate only by a rule in force, a confirmed boundary and facts that fit', async () => {
    const owner = await house.owner()
    const { path, zones } = await at(owner, '广东省深圳市南山区某街')
    expect(await zones()).toMatchObject([
      { zone_code: qianhai, status: 'inferred', evaluation: { status: 'disabled' } },
    ])
    await house.superuser.query(
      `update tax_rule_versions set effective_to = '2030-12-31' where authority_reference like '%2021〕30号'`,
    )
    const fact = (key: string, value: unknown) =>
      house.request(`PUT ${path}/${qianhai}/facts/${key}`, owner, { value, status: 'verified', evidence })
    expect((await fact('registered_in_zone', true)).status).toBe(409)
    expect((await house.request(`POST ${path}/${qianhai}/confirm`, owner, { evidence: { note: ' ' } })).status).toBe(
      422,
    )
    await house.request(`POST ${path}/${qianhai}/confirm`, owner, { evidence })
    await fact('registered_in_zone', true)
    await fact('catalog_industry_match', true)
    await fact('substantive_operations', true)
    expect((await fact('main_business_revenue_ratio', 160)).status).toBe(422)
    expect((await zones())[0].evaluation).toEqual({
      status: 'needs_information',
      rate: null,
      missing_fields: ['main_business_revenue_ratio'],
    })
    expect((await fact('main_business_revenue_ratio', 59)).body.evaluation.status).toBe('ineligible')
    expect((await fact('main_business_revenue_ratio', 60)).body.evaluation).toMatchObject({
      status: 'eligible',
      rate: 0.15,
    })
  })

  it('is no matter for companies elsewhere', async () => {
    const { zones } = await at(await house.owner(), '广东省深圳市福田区某街')
    expect(await zones()).toEqual([])
  })
})
