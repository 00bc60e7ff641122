/*
 * Tries the tax rules from four sides: what the API offers a taxpayer, which rule findTaxRule
 * picks for a day and a set of facts, whether the stored rules agree with their own samples, and
 * how a special zone goes from an inferred claim to a lower rate. The tests share one house and
 * its rule table. The zone test changes a rule version there through the superuser, so the order
 * of the tests matters.
 */
import { describe, expect, it } from 'vitest'
import { isMet, taxBy } from '#domain/tax/rules.ts'
import { type Caller, openHouse } from '../testing/house.ts'
import { findTaxRule } from './rules.ts'
import { taxRuleVersions } from './tables.ts'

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
    ['vat.small-scale.exemption.monthly', '财政部 税务总局公告2026年第10号'],
    ['vat.small-scale.rate.1', '财政部 税务总局公告2026年第10号'],
    ['vat.small-scale.rate.3', '中华人民共和国增值税法'],
  ])
  // Compares just the first entry, so more rules for general taxpayers may follow it; the
  // small-scale list above is fixed in full, order included.
  expect((await keys('general'))[0]).toEqual(['vat.general.rate.13', '中华人民共和国增值税法'])
})

it.each(['HK', 'MO', 'US'] as const)('tells companies in %s nothing of the mainland’s rules', async (place) => {
  const { body } = await house.request('GET /api/tax-policies', await house.owner(place))
  expect(body).toEqual({ policies: [] })
})

const smallScale = (monthly_sales: number) => ({ taxpayer_type: 'small_scale', monthly_sales })
const general = (category: string) => ({ taxpayer_type: 'general', category, monthly_sales: 0 })
/**
 * The defaults of 300 employees and 5e7 in assets still pass for the 5% rate, so income alone
 * decides unless `more`, spread last, overrides one of them.
 */
const company = (taxable_income: number, more = {}) => ({ taxable_income, employees: 300, total_assets: 5e7, ...more })
/**
 * A ratio of 60 is just enough: the zone test below gets "ineligible" for 59.
 */
const qualified = {
  registered_in_zone: true,
  catalog_industry_match: true,
  main_business_revenue_ratio: 60,
  substantive_operations: true,
}
// Many rows stand in pairs around a limit. On 2025-12-31 monthly sales of 100,000 are still free
// and 100,000.01 takes 1%, whereas on 2026-01-31 100,000 itself is taxed. An `undefined` rate
// means that no rule was found for that day, which differs from a rate of 0.
it.each([
  ['vat', '2025-12-31', smallScale(100_000), 0],
  ['vat', '2025-12-31', smallScale(100_000.01), 0.01],
  ['vat', '2026-01-31', smallScale(99_999.99), 0],
  ['vat', '2026-01-31', smallScale(100_000), 0.01],
  ['vat', '2028-01-31', smallScale(1), 0.03],
  ['vat', '2026-01-31', general('goods'), 0.13],
  ['vat', '2025-12-31', general('transport'), 0.09],
  ['vat', '2026-01-31', general('service'), 0.06],
  ['vat', '2026-01-31', general('export'), 0],
  ['income_tax', '2026-12-31', company(3_000_000), 0.05],
  ['income_tax', '2026-12-31', company(3_000_000.01), 0.25],
  ['income_tax', '2026-12-31', company(0, { employees: 301 }), 0.25],
  ['income_tax', '2028-12-31', company(0), 0.25],
  ['income_tax', '2022-12-31', company(0), undefined],
  ['income_tax', '2026-12-31', company(4e6, { zone_code: 'CN-HI-FTP', ...qualified }), 0.15],
  ['income_tax', '2026-12-31', company(4e6, { zone_code: 'CN-GD-SZ-QH', ...qualified }), 0.25],
] as const)('%s on %s for %j takes %s', async (tax, day, facts, rate) => {
  const found = await house.database.transact({}, (db) => findTaxRule(db, tax, { facts, day }))
  expect(found?.calculation.rate).toBe(rate)
})

it('begins with rules whose own samples hold, each with a document behind it', async () => {
  const versions = await house.database.transact({}, (db) => db.select().from(taxRuleVersions))
  // Keeps the loop below from passing on an empty or barely filled table.
  expect(versions.length).toBeGreaterThan(15)
  for (const { name, conditions, calculation, fixtures, authorityUrl } of versions) {
    // A bare site address has the path "/", so this asks for a link to a page within the site;
    // `new URL` throws if the address is malformed.
    expect(new URL(authorityUrl).pathname, name).not.toBe('/')
    for (const { base_amount, context, expected_amount } of fixtures) {
      // Pairing the name with the unmet conditions makes a failure show which rule and which
      // conditions disagree.
      expect([name, conditions.filter((condition) => !isMet(condition, context))]).toEqual([name, []])
      // taxBy reckons in hundredths as a bigint, so 1000 goes in as 100000n and the result is
      // divided by 100. BigInt throws on a fraction, so a sample's amount times 100 must come out
      // whole in floating point; 1.1 would not, as it gives 110.00000000000001.
      expect(Number(taxBy(calculation, BigInt(base_amount * 100))) / 100, name).toBe(expected_amount)
    }
  }
})

describe('a special zone', () => {
  const qianhai = 'CN-GD-SZ-QH'
  const evidence = { note: '营业执照' }
  // Brings a company to a confirmed tax location. The address alone yields no claims, which is
  // checked before the confirmation; `zones` reads them afresh at each call.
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
    // Puts the zone's rule in force, which turns its evaluation from "disabled" into one that
    // looks at facts. The table of rates above expects 25% for this zone, so it has to run before
    // this change.
    await house.superuser.query(
      `update tax_rule_versions set effective_to = '2030-12-31' where authority_reference like '%2021〕30号'`,
    )
    const fact = (key: string, value: unknown) =>
      house.request(`PUT ${path}/${qianhai}/facts/${key}`, owner, { value, status: 'verified', evidence })
    // Facts are refused until the zone itself is confirmed, and a note of blanks does not count as
    // evidence for that.
    expect((await fact('registered_in_zone', true)).status).toBe(409)
    expect((await house.request(`POST ${path}/${qianhai}/confirm`, owner, { evidence: { note: ' ' } })).status).toBe(
      422,
    )
    await house.request(`POST ${path}/${qianhai}/confirm`, owner, { evidence })
    await fact('registered_in_zone', true)
    await fact('catalog_industry_match', true)
    await fact('substantive_operations', true)
    expect((await fact('main_business_revenue_ratio', 160)).status).toBe(422)
    // The refused 160 has left nothing behind: the ratio is still missing, and no rate is given
    // while it is.
    expect((await zones())[0].evaluation).toEqual({
      status: 'needs_information',
      rate: null,
      missing_fields: ['main_business_revenue_ratio'],
    })
    // Sending the same fact again replaces its value, so 59 and then 60 try both sides of the
    // limit.
    expect((await fact('main_business_revenue_ratio', 59)).body.evaluation.status).toBe('ineligible')
    expect((await fact('main_business_revenue_ratio', 60)).body.evaluation).toMatchObject({
      status: 'eligible',
      rate: 0.15,
    })
  })

  it('is no matter for companies elsewhere', async () => {
    // Another district of the same city: even with the location confirmed, no claim is inferred.
    const { zones } = await at(await house.owner(), '广东省深圳市福田区某街')
    expect(await zones()).toEqual([])
  })
})
