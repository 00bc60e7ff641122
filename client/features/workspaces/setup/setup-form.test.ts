import { expect, test } from 'vitest'
import { defaultJurisdictionProfile, type EntityType, type JurisdictionCode } from '#domain/jurisdictions/index.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { buildSetupBody, isCodeFine, isComplete, setupChanges, setupFormOf, withSmartFill } from './setup-form.ts'

const formIn = (jurisdiction: JurisdictionCode) =>
  setupFormOf({ name: '一号', jurisdiction_profile: defaultJurisdictionProfile(jurisdiction) } as Workspace)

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
  expect(isComplete({ ...formIn(jurisdiction), ...filled }, entityType)).toBe(complete),
)

test('an empty code may be saved for later, a wrong one may not', () => {
  expect(isCodeFine(formIn('CN'))).toBe(true)
  expect(isCodeFine({ ...formIn('CN'), unified_social_credit_code: '123' })).toBe(false)
})

test('each kind of business sends what fits it', () => {
  expect(buildSetupBody({ ...formIn('CN'), bookkeeping_mode: 'simple' }, 'freelancer')).toMatchObject({
    taxpayer_type: null,
    accounting_standard: 'small_business',
    bookkeeping_mode: 'simple',
    jurisdiction_profile: { accounting_framework: 'cn_small_business' },
  })
  expect(buildSetupBody(formIn('CN'), 'individual_business').taxpayer_type).toBe('small_scale')
  const abroad = buildSetupBody({ ...formIn('HK'), legal_identifier: '123' }, 'enterprise')
  expect(abroad.jurisdiction_profile).toMatchObject({ legal_identifier: '123', tax_identifier: null })
  for (const mainlandOnly of ['unified_social_credit_code', 'taxpayer_type', 'accounting_standard']) {
    expect(abroad).not.toHaveProperty(mainlandOnly)
  }
})

test('of a company that was set up before, only what is new is sent', () => {
  const blank = setupFormOf({ name: '一号', jurisdiction_profile: defaultJurisdictionProfile('CN') } as Workspace)
  const filled = { ...blank, unified_social_credit_code: code, taxpayer_type: 'general' as const, industry: '软件' }
  const stored = { name: '一号', ...buildSetupBody(filled, 'enterprise') } as Workspace
  const form = setupFormOf(stored)
  expect(setupChanges(stored, form, 'enterprise')).toEqual({})
  expect(setupChanges(stored, { ...form, industry: '', accounting_standard: 'enterprise' }, 'enterprise')).toEqual({
    industry: null,
    accounting_standard: 'enterprise',
    jurisdiction_profile: { accounting_framework: 'cn_enterprise' },
  })
  const freelancer = { ...stored, ...buildSetupBody({ ...form, bookkeeping_mode: 'simple' }, 'freelancer') }
  expect(setupChanges(freelancer, setupFormOf(freelancer), 'freelancer')).toEqual({})
})

test('a licence fills the form, and its framework sets the standard', () => {
  const form = withSmartFill(formIn('CN'), {
    legal_name: '杭州云起科技有限公司',
    legal_identifier: code,
    unified_social_credit_code: code,
    accounting_framework: 'cn_enterprise',
  })
  expect(form).toMatchObject({ legal_name: '杭州云起科技有限公司', accounting_standard: 'enterprise' })
  expect(buildSetupBody(form, 'enterprise')).toMatchObject({
    unified_social_credit_code: code,
    jurisdiction_profile: { legal_identifier: code, accounting_framework: 'cn_enterprise' },
  })
})
