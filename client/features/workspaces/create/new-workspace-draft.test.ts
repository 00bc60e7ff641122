import { expect, test } from 'vitest'
import { defaultJurisdictionProfile } from '#domain/jurisdictions/index.ts'
import { bodyOf, newDraft, withEntityType, withJurisdictionProfile } from './new-workspace-draft.ts'

const hongKong = defaultJurisdictionProfile('HK')

test('another jurisdiction brings its own company types and ends cross-border business for good', () => {
  const draft = withJurisdictionProfile({ ...newDraft('CN'), name: ' 港岛 ', crossBorder: true }, hongKong)
  expect(draft).toMatchObject({ companyType: 'hk_private_limited', crossBorder: false })
  expect(withJurisdictionProfile(draft, defaultJurisdictionProfile('CN')).crossBorder).toBe(false)

  const body = JSON.parse(JSON.stringify(bodyOf(draft)))
  expect(body).toMatchObject({ name: '港岛', company_type: 'hk_private_limited' })
  for (const mainlandOnly of ['taxpayer_type', 'accounting_standard', 'capability_profile']) {
    expect(body).not.toHaveProperty(mainlandOnly)
  }
  expect(body.jurisdiction_profile).not.toHaveProperty('accounting_framework')
})

test('a freelancer pays no VAT as a taxpayer of either kind', () => {
  const draft = withEntityType(newDraft('CN'), 'freelancer')
  expect(bodyOf(draft)).toMatchObject({ taxpayer_type: undefined, accounting_standard: 'small_business' })
  expect(bodyOf(withEntityType(draft, 'enterprise'))).toMatchObject({
    taxpayer_type: 'small_scale',
    company_type: 'limited_liability',
  })
})
