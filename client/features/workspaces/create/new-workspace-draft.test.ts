/*
 * Checks that the fields derived by `movedTo` and `turnedInto`, once merged over a draft, stay
 * consistent with its jurisdiction and entity type, and that `bodyOf` turns the result into a
 * fitting request body. `move` and `turn` do that merge.
 */
import { expect, test } from 'vitest'
import type { EntityType, JurisdictionCode } from '#domain/jurisdictions/index.ts'
import { bodyOf, movedTo, newDraft, turnedInto, type WorkspaceDraft } from './new-workspace-draft.ts'

const move = (draft: WorkspaceDraft, jurisdiction: JurisdictionCode) => ({ ...draft, ...movedTo(jurisdiction, draft) })
/**
 * `turnedInto` doesn't return `entity_type`, so it is set here; otherwise `bodyOf` would still
 * judge the draft by its old kind.
 */
const turn = (draft: WorkspaceDraft, entity_type: EntityType) => ({
  ...draft,
  entity_type,
  ...turnedInto(entity_type, draft),
})

test('another jurisdiction brings its own company types and ends cross-border business for good', () => {
  const mainland = { ...newDraft('CN'), name: ' 港岛 ', capability_profile: { cross_border_enabled: true } }
  const draft = move(mainland, 'HK')
  expect(draft).toMatchObject({
    company_type: 'hk_private_limited',
    capability_profile: { cross_border_enabled: false },
  })
  // For CN `movedTo` returns no `capability_profile`, so the `false` set by the move to HK stays.
  expect(move(draft, 'CN').capability_profile.cross_border_enabled).toBe(false)

  // The round trip through JSON drops keys whose value is `undefined`, as sending does, so the
  // checks for absent properties can hold.
  const body = JSON.parse(JSON.stringify(bodyOf(draft)))
  expect(body).toMatchObject({ name: '港岛', company_type: 'hk_private_limited' })
  for (const mainlandOnly of ['taxpayer_type', 'accounting_standard', 'capability_profile']) {
    expect(body).not.toHaveProperty(mainlandOnly)
  }
  expect(body.jurisdiction_profile).not.toHaveProperty('accounting_framework')
})

test.each(['HK', 'MO'] as const)('a company begun on the site of %s is as one that was moved there', (jurisdiction) =>
  expect(newDraft(jurisdiction)).toEqual(move(newDraft('CN'), jurisdiction)),
)

test('a freelancer pays no VAT as a taxpayer of either kind', () => {
  const draft = turn(newDraft('CN'), 'freelancer')
  expect(bodyOf(draft)).toMatchObject({ taxpayer_type: undefined, accounting_standard: 'small_business' })
  expect(bodyOf(turn(draft, 'enterprise'))).toMatchObject({
    taxpayer_type: 'small_scale',
    company_type: 'limited_liability',
  })
})
