/*
 * Checks the rules of workspaces that need neither server nor browser: which patch an edit
 * produces, which VAT rate applies, which business view is available, which roles can be handed
 * on, which payroll features are shown and how codes read as labels. Most checks are tables whose
 * rows hold an input and the expected result.
 */
import { describe, expect, it, test } from 'vitest'
import { roleLabel } from '../role-label.ts'
import { resolveBusinessViewContext } from './business-view.ts'
import { assignableRoles, noRoleCapabilities, type WorkspaceRole } from './members.ts'
import { companyTypeLabel, entityTypeLabel, taxpayerTypeLabel } from './options.ts'
import { CorePayrollFeatures, defaultPayrollFeatures, togglePayrollGroup } from './payroll-features.ts'
import { buildWorkspacePatch } from './profile-changes.ts'
import type { Workspace } from './record.ts'
import { effectiveVatRate } from './vat.ts'
import { viewChanges, viewChoicesOf } from './view-choices.ts'

describe('a change of the profile', () => {
  // Each case lays its edits over this record one level deep, so an edited profile replaces the
  // stored one whole. The empty string and the 0 are there to show that clearing them to null
  // counts as a change.
  const stored = {
    name: '一号',
    industry: '',
    registered_capital: 0,
    unified_social_credit_code: null,
    jurisdiction_profile: { jurisdiction: 'CN', fiscal_year_end_month: 12, tax_identifier: null },
    reporting_profile: { is_publicly_accountable: null, rule_version: '1' },
    settings: { setup_completed: true },
  } as unknown as Workspace

  // Each row holds the edit and the patch expected from it. A new credit code is sent as
  // tax_number too, while the location fields aren't sent at all. Of a profile or the settings
  // only the differing parts go out: is_publicly_accountable without the unchanged rule_version.
  // The patch passes through JSON first, so it is compared in the form in which it would travel.
  it.each([
    [{}, {}],
    [
      { industry: null, registered_capital: null },
      { industry: null, registered_capital: null },
    ],
    [{ unified_social_credit_code: '9' }, { unified_social_credit_code: '9', tax_number: '9' }],
    [{ policy_location_source: 'manual', tax_location_label: '杭州市' }, {}],
    [
      { reporting_profile: { is_publicly_accountable: true, rule_version: '1' } },
      { reporting_profile: { is_publicly_accountable: true } },
    ],
    [
      { jurisdiction_profile: { tax_identifier: 'T1', jurisdiction: 'CN', fiscal_year_end_month: 12 } },
      { jurisdiction_profile: { tax_identifier: 'T1' } },
    ],
    [{ settings: { setup_completed: true, finance: { a: 1 } } }, { settings: { finance: { a: 1 } } }],
  ])('after %j sends %j', (edited, patch) =>
    expect(JSON.parse(JSON.stringify(buildWorkspacePatch(stored, { ...stored, ...edited } as Workspace)))).toEqual(
      patch,
    ),
  )
})

describe('a change of the view', () => {
  // With no stored features the list starts from the defaults of a micro company, four names
  // according to the payroll test below.
  const before = viewChoicesOf({ settings: {}, enterprise_scale: 'micro' } as Workspace)
  const [first = '', ...others] = before.payrollFeatures
  // The first row only moves a name to the end, which must send nothing; the second takes that
  // name away and sends the whole remaining list.
  it.each([
    [{ payrollFeatures: [...others, first] }, {}],
    [{ payrollFeatures: others }, { settings: { view_config: { payroll: { enabled_features: others } } } }],
    [{ timeline: true }, { settings: { view_config: { timeline: { enabled: true } } } }],
    [{ crossBorder: true }, { capability_profile: { cross_border_enabled: true } }],
  ])('to %j sends %j', (chosen, changes) => expect(viewChanges(before, { ...before, ...chosen })).toEqual(changes))
})

// A rate of 0.01 isn't offered to general taxpayers, so the recommended 0.13 takes its place. A
// stored 0 must survive although it is falsy. An empty workspace counts as small_scale and gets
// that group's recommended 0.01.
test.each([
  [{ taxpayer_type: 'general', default_vat_rate: 0.06 }, 0.06],
  [{ taxpayer_type: 'general', default_vat_rate: 0.01 }, 0.13],
  [{ taxpayer_type: 'small_scale', default_vat_rate: 0 }, 0],
  [{}, 0.01],
])('for %j the rate is %d', (workspace, rate) => expect(effectiveVatRate(workspace)).toBe(rate))

// The cross-border view needs a jurisdiction besides its capability: with null it is unavailable.
// The key toString must find nothing, which guards against a lookup that reaches the prototype of
// an object.
test.each([
  ['cross-border', { jurisdiction: 'CN', capabilityProfile: { cross_border_enabled: true } }, 'active'],
  ['cross-border', { jurisdiction: null, capabilityProfile: { cross_border_enabled: true } }, 'unavailable'],
  ['hk', { jurisdiction: 'CN' }, 'unavailable'],
  ['hk', { jurisdiction: 'HK' }, 'active'],
  ['toString', { jurisdiction: 'HK' }, undefined],
  [null, {}, undefined],
])('the business view %s of %j is %s', (key, workspace, status) =>
  expect(resolveBusinessViewContext(key, workspace)?.status).toBe(status),
)

test('only what somebody holds themselves can be given to others', () => {
  const role = (name: string, permissions: string[], status = 'active') =>
    ({ name, permissions, status }) as WorkspaceRole
  // Each role but 'fits' and 'empty' fails for a reason of its own: 'beyond' holds a permission
  // that isn't delegable, and 'old' is inactive. 'owner' has the same empty permissions as 'empty'
  // and is still left out, so its name decides.
  const roles = [
    role('owner', []),
    role('empty', []),
    role('fits', ['tax:view']),
    role('beyond', ['entries:post']),
    role('old', [], 'inactive'),
  ]
  const catalogue = { roles, delegable_permissions: ['tax:view'], capabilities: noRoleCapabilities }
  // Without can_assign nothing can be given, however well a role fits.
  expect(assignableRoles(catalogue)).toEqual([])
  const capabilities = { ...noRoleCapabilities, can_assign: true }
  expect(assignableRoles({ ...catalogue, capabilities }).map(({ name }) => name)).toEqual(['empty', 'fits'])
})

test('payroll shows more to larger companies and always what it needs', () => {
  // An unknown scale gets the same four features as a micro company.
  expect([undefined, 'micro', 'small', 'large'].map((scale) => defaultPayrollFeatures(scale).length)).toEqual([
    4, 4, 10, 18,
  ])
  const all = defaultPayrollFeatures('small')
  // Switching off a group that is fully on leaves the four features payroll needs, so ten become
  // four and not none. From a list with one of them, the same call fills the group up to ten.
  expect(togglePayrollGroup(all, CorePayrollFeatures)).toEqual(['employees', 'withholding-agent', 'filings', 'payroll'])
  expect(togglePayrollGroup(['payroll'], CorePayrollFeatures)).toHaveLength(10)
})

// An empty or missing code reads as a phrase of its own, while an unknown one is shown as it is. A
// name given to roleLabel as second argument wins over the built-in label.
test.each([
  [companyTypeLabel(''), '未设置'],
  [companyTypeLabel('hk_partnership'), '香港合伙业务'],
  [entityTypeLabel(null), '待确认'],
  [taxpayerTypeLabel('individual'), '个人（个税申报）'],
  [taxpayerTypeLabel('other'), 'other'],
  [roleLabel('tax_specialist'), '税务专员'],
  [roleLabel('admin', '主管'), '主管'],
  [roleLabel('reviewer'), 'reviewer'],
])('%s reads %s', (label, expected) => expect(label).toBe(expected))
