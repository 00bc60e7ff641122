import { expect, test } from 'vitest'
import { defaultJurisdictionProfile, type EntityType, type JurisdictionCode } from '#domain/jurisdictions/index.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { factsRead } from '../fields/facts-read.ts'
import { isCodeFine, isComplete, setupChanges, setupStart } from './setup-form.ts'

const founded = (jurisdiction: JurisdictionCode) =>
  ({ name: '一号', jurisdiction_profile: defaultJurisdictionProfile(jurisdiction) }) as Workspace
const formIn = (jurisdiction: JurisdictionCode, entity_type: EntityType = 'enterprise'): Workspace => ({
  ...setupStart(founded(jurisdiction)),
  entity_type,
})

const code = '91330106MA2B000001'

test.each<[JurisdictionCode, EntityType, object, boolean]>([
  ['CN', 'enterprise', {}, false],
  ['CN', 'enterprise', { unified_social_credit_code: code, taxpayer_type: 'general' }, true],
  ['CN', 'enterprise', { unified_social_credit_code: '91330106MA2BO00001', taxpayer_type: 'general' }, false],
  ['CN', 'individual_business', { unified_social_credit_code: code }, true],
  ['CN', 'freelancer', {}, true],
  ['CN', 'freelancer', { name: ' ' }, false],
  ['HK', 'enterprise', {}, false],
  ['HK', 'enterprise', { company_type: 'hk_private_limited' }, true],
  ['MO', 'enterprise', {}, true],
])('in %s the set-up of %s with %j is complete: %s', (jurisdiction, entityType, filled, complete) =>
  expect(isComplete({ ...formIn(jurisdiction, entityType), ...filled })).toBe(complete),
)

test('an empty code may be saved for later, a wrong one may not', () => {
  expect(isCodeFine(formIn('CN'))).toBe(true)
  expect(isCodeFine({ ...formIn('CN'), unified_social_credit_code: '123' })).toBe(false)
})

test('each kind of business sends what fits it', () => {
  const freelancer: Workspace = { ...formIn('CN', 'freelancer'), taxpayer_type: 'general', bookkeeping_mode: 'simple' }
  expect(setupChanges({ ...founded('CN'), taxpayer_type: 'general' }, freelancer)).toMatchObject({
    taxpayer_type: null,
    accounting_standard: 'small_business',
    bookkeeping_mode: 'simple',
  })
  expect(setupChanges(founded('CN'), formIn('CN', 'individual_business')).taxpayer_type).toBe('small_scale')
  const inHongKong = formIn('HK')
  const typed = { ...inHongKong.jurisdiction_profile, legal_identifier: '123' }
  const abroad = setupChanges(founded('HK'), { ...inHongKong, jurisdiction_profile: typed })
  expect(abroad.jurisdiction_profile).toEqual({ legal_identifier: '123' })
  for (const mainlandOnly of ['unified_social_credit_code', 'taxpayer_type', 'accounting_standard']) {
    expect(abroad).not.toHaveProperty(mainlandOnly)
  }
})

test('of a company that was set up before, only what is new is sent', () => {
  const filled: Workspace = {
    ...formIn('CN'),
    unified_social_credit_code: code,
    taxpayer_type: 'general',
    industry: '软件',
  }
  const saved = (company: Workspace): Workspace => {
    const { jurisdiction_profile: profile, ...plain } = setupChanges(founded('CN'), company)
    return {
      ...founded('CN'),
      ...plain,
      jurisdiction_profile: { ...company.jurisdiction_profile, ...profile },
    } as Workspace
  }
  const stored = saved(filled)
  const form = setupStart(stored)
  expect(setupChanges(stored, form)).toEqual({})
  expect(setupChanges(stored, { ...form, industry: null, accounting_standard: 'enterprise' })).toEqual({
    industry: null,
    accounting_standard: 'enterprise',
    jurisdiction_profile: { accounting_framework: 'cn_enterprise' },
  })
  const freelancer = saved({ ...form, entity_type: 'freelancer', bookkeeping_mode: 'simple' })
  expect(setupChanges(freelancer, setupStart(freelancer))).toEqual({})
})

test('a licence fills the form, and its framework sets the standard', () => {
  const form = formIn('CN')
  const read = {
    legal_name: '杭州云起科技有限公司',
    legal_identifier: code,
    unified_social_credit_code: code,
    accounting_framework: 'cn_enterprise',
  }
  const filled = { ...form, ...factsRead(read, form.jurisdiction_profile) }
  expect(filled).toMatchObject({ legal_name: '杭州云起科技有限公司', accounting_standard: 'enterprise' })
  expect(setupChanges(founded('CN'), filled)).toMatchObject({
    unified_social_credit_code: code,
    jurisdiction_profile: { legal_identifier: code, accounting_framework: 'cn_enterprise' },
  })
})
