/*
 * Drives the workpaper routes over HTTP as three owners, in Hong Kong, Macau and mainland China.
 * It covers amounts, evidence, order in the list, the lock on papers under review and the refusal
 * of companies from elsewhere. The tests share one house, so rows and clock shifts of an earlier
 * test are still there in a later one.
 */
import { expect, it } from 'vitest'
import { openHouse } from '../../testing/house.ts'

/**
 * Macau's list test expects exactly two workpapers, so a test placed before it must not leave
 * another one for that owner.
 */
const house = await openHouse()
const [hongKong, macau, mainland] = await Promise.all([house.owner('HK'), house.owner('MO'), house.owner('CN')])

/**
 * The profit is typed with a thousands comma and one decimal on purpose; the first test expects it
 * back as "-1200.50".
 */
const hk = {
  year_of_assessment: '2025-26',
  accounts_period_end: '2026-03-31',
  profit_before_tax_hkd: '-1,200.5',
  tax_adjustments_hkd: '0',
  assessable_profits_or_adjusted_loss_hkd: '0',
  loss_brought_forward_hkd: '300',
  two_tier_election: 'elected',
  foreign_currency_conversion: { accounts_currency: 'HKD' },
}
const mo = {
  income_year: 2025,
  accounts_period_end: '2025-12-31',
  accounting_profit_mop: '800000',
  tax_adjustments_mop: '-5000',
  taxable_income_mop: '795000',
  tax_group: 'A',
  group_a_declaration_affirmed: true,
  special_regime: 'not_applicable',
  macau_address_reference: '租约 2025-07',
}
/**
 * One digit repeated 64 times has the length of a SHA-256 in hex. Different roles may share that
 * hash, since uniqueness counts the role as well.
 */
const evidence = (evidence_role: string, digit = 'a') => ({
  evidence_role,
  source_type: 'manual_reference',
  source_reference: '档案柜 3',
  content_sha256: digit.repeat(64),
  retention_until: '2033-03-31',
})
const [hkPath, moPath] = ['/api/hk-profits-tax-workpapers', '/api/mo-complementary-tax-workpapers']

it('keeps a year of Hong Kong, and calls it ready for a reviewer once both documents are registered', async () => {
  const { body: created } = await house.request(`POST ${hkPath}`, hongKong, hk)
  expect(created).toMatchObject({
    year_of_assessment: '2025-26',
    profit_before_tax_hkd: '-1200.50',
    two_tier_election: 'elected',
    workpaper_currency: 'HKD',
    status: 'draft',
  })
  const review = async () => (await house.request(`GET ${hkPath}/${created.id}`, hongKong)).body
  const register = (role: string) => house.request(`POST ${hkPath}/${created.id}/evidence`, hongKong, evidence(role))
  const adapter = 'unsupported_taxonomy_adapter'
  // Two reasons go away as documents are registered; the adapter remains even when the status is
  // ready_for_reviewer.
  expect((await review()).ixbrl_readiness.reasons).toEqual([
    adapter,
    'financial_statements_evidence',
    'tax_computation_evidence',
  ])
  await register('financial_statements')
  // Evidence is sorted by ids made from the clock, so the second document needs a later moment for
  // the order expected below.
  house.later(1)
  expect((await review()).ixbrl_readiness.status).toBe('incomplete')
  await register('tax_computation')
  // The same role with the same hash clashes with the first registration.
  expect((await register('tax_computation')).body.code).toBe('EVIDENCE_EXISTS')
  // This role isn't one that Hong Kong's input takes, so it fails validation before any workpaper
  // rule.
  expect((await register('m1_income_declaration')).status).toBe(422)
  // Retention that ends on the very day of the period's end is the boundary case: register wants a
  // later day, so 2026-03-31 against 2026-03-31 is refused.
  const short = { ...evidence('auditor_report'), retention_until: hk.accounts_period_end }
  const refused = await house.request(`POST ${hkPath}/${created.id}/evidence`, hongKong, short)
  expect(refused.body.code).toBe('RETENTION_TOO_SHORT')
  expect(await review()).toMatchObject({
    evidence: [{ evidence_role: 'financial_statements', source_reference: '档案柜 3' }, {}],
    ixbrl_readiness: { status: 'ready_for_reviewer', reasons: [adapter] },
  })
  const { body: index } = await house.request(`POST ${hkPath}/${created.id}/export-index`, hongKong)
  expect(index.evidence).toHaveLength(2)
  // Checks the exact keys, so the source reference stays out of the index.
  expect(Object.keys(index.evidence[0])).toEqual(['evidence_role', 'content_sha256', 'retention_until'])
})

it('keeps several workpapers of a year in Macau, newest first, and lists what is missing of each', async () => {
  const { body: first } = await house.request(`POST ${moPath}`, macau, mo)
  // Both papers end on the same day, so only the id, made from the time, can put the second one
  // first.
  house.later(1)
  const { body: second } = await house.request(`POST ${moPath}`, macau, { ...mo, taxable_income_mop: '790000' })
  await house.request(`POST ${moPath}/${first.id}/evidence`, macau, evidence('accountant_attestation'))
  const { workpapers } = (await house.request(`GET ${moPath}`, macau)).body
  expect(workpapers.map(({ id }: { id: string }) => id)).toEqual([second.id, first.id])
  expect(workpapers[0]).toMatchObject({ income_year: 2025, tax_adjustments_mop: '-5000.00' })
  const { checklist } = (await house.request(`GET ${moPath}/${first.id}`, macau)).body
  expect(checklist.missing_evidence_roles).toHaveLength(5)
  expect(checklist.missing_evidence_roles).not.toContain('accountant_attestation')
})

it('takes evidence only for a draft', async () => {
  const { body } = await house.request(`POST ${hkPath}`, hongKong, hk)
  // Sets the status directly in the database, which spares the test the review steps and their
  // rules on who may act.
  await house.superuser.query(`update tax_workpapers set status = 'under_review' where id = $1`, [body.id])
  const sent = evidence('tax_computation')
  const answer = await house.request(`POST ${hkPath}/${body.id}/evidence`, hongKong, sent)
  expect([answer.status, answer.body.code]).toEqual([409, 'WORKPAPER_NOT_DRAFT'])
  // The refused document left no row, and the index can still be exported during the review.
  expect((await house.request(`POST ${hkPath}/${body.id}/export-index`, hongKong)).body.evidence).toEqual([])
})

// The owner's own id serves as a workpaper id in the last two rows. No such workpaper is needed:
// jurisdiction is checked before the lookup, so the answer is 403 and not a 404.
it.each([
  ['GET', hkPath, mainland, undefined],
  ['POST', hkPath, macau, hk],
  ['GET', moPath, hongKong, undefined],
  ['POST', moPath, mainland, mo],
  ['GET', `${hkPath}/${mainland.id}`, mainland, undefined],
  ['POST', `${moPath}/${mainland.id}/evidence`, hongKong, evidence('group_a_support')],
])('refuses companies from elsewhere: %s %s', async (method, path, caller, sent) => {
  const { status, body } = await house.request(`${method} ${path}`, caller, sent)
  expect([status, body.code]).toEqual([403, 'SITE_JURISDICTION_MISMATCH'])
})
