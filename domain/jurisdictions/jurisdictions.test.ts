/*
 * Pins down how a workspace's profile is read: which fields count as missing, how typed text
 * becomes a code, how a code becomes a label, and what happens when the jurisdiction is absent or
 * unknown. The rows with toString and constructor use names that objects inherit, so a plain
 * property lookup in place of an own-key check would show up here.
 */
import { describe, expect, it } from 'vitest'
import {
  defaultJurisdictionProfile,
  getJurisdictionSettings,
  type JurisdictionCode,
  mainlandWorkspaceId,
  missingWorkspaceProfileFields,
  normalizeAccountingFramework,
  normalizeCompanyType,
  profileFieldValueLabel,
  resolveWorkspaceCapabilities,
} from './index.ts'

describe('a workspace profile', () => {
  // The default profile already carries a framework. Clearing it lets the Hong Kong row expect
  // 会计报告框架 as missing, while the US row keeps its default and lacks the EIN alone.
  const bare = (jurisdiction: JurisdictionCode) => ({
    ...defaultJurisdictionProfile(jurisdiction),
    accounting_framework: null,
  })
  it.each([
    [{}, ['经营主体', '统一社会信用代码', '纳税人类型', '会计准则']],
    [{ entity_type: 'freelancer' }, []],
    [{ entity_type: 'individual_business', taxpayer_type: 'small_scale', accounting_standard: 'x' }, ['营业执照号']],
    [{ entity_type: 'enterprise', jurisdiction_profile: bare('HK') }, ['公司类型', '商业登记号码', '会计报告框架']],
    [
      { entity_type: 'enterprise', company_type: 'us_llc', jurisdiction_profile: defaultJurisdictionProfile('US') },
      ['Employer Identification Number (EIN)'],
    ],
  ])('%j lacks %j', (workspace, labels) => expect(missingWorkspaceProfileFields(workspace)).toEqual(labels))
})

it.each<[string, JurisdictionCode | undefined, string | null]>([
  ['HKFRS_Private_Entities', 'HK', 'hk_sme_frf_frs'],
  [' 小企业会计准则 ', 'CN', 'cn_small_business'],
  ['us_gaap', 'CN', null],
  ['professional_confirmation_required', undefined, null],
  ['toString', undefined, null],
])('reads the framework %j for %s as %s', (text, jurisdiction, framework) =>
  expect(normalizeAccountingFramework(text, jurisdiction)).toBe(framework),
)

// The first name holds both 股份 and 有限, so it passes only while the narrower keyword is tried
// first. The full-width name needs NFKC folding before "llc" can be found in it.
it.each<[string, JurisdictionCode, string | null]>([
  ['杭州云起股份有限公司', 'CN', 'joint_stock'],
  ['某某一人有限公司', 'MO', 'mo_single_member_quota_company'],
  ['Ｃｌｏｕｄ ＬＬＣ', 'US', 'us_llc'],
  ['', 'CN', null],
])('reads the company type of %j in %s as %s', (text, jurisdiction, type) =>
  expect(normalizeCompanyType(text, jurisdiction)).toBe(type),
)

it('takes an unknown jurisdiction for the mainland without cross-border business', () => {
  const both = { cross_border_enabled: true, inventory_enabled: true }
  expect(resolveWorkspaceCapabilities('XX', both)).toMatchObject({
    jurisdiction: 'CN',
    crossBorderEnabled: false,
    inventoryEnabled: true,
  })
  expect(resolveWorkspaceCapabilities('CN', both).crossBorderEnabled).toBe(true)
})

it.each([
  ['taxpayer_type', 'individual', '个人/个体工商户'],
  ['company_type', 'us_llc', '美国有限责任公司（LLC）'],
  ['company_type', 'constructor', 'constructor'],
  ['legal_identifier_type', 'passport', '法律识别证件'],
  ['industry', '软件', '软件'],
])('shows the %s %j as %j', (field, value, label) => expect(profileFieldValueLabel(field, value)).toBe(label))

it.each([
  ['MO', '/mo-complementary-tax-workpapers'],
  ['US', null],
  ['toString', undefined],
])('knows the workpapers of %s at %s', (code, path) => {
  // Optional chaining would turn the null of the US into undefined. The ternary keeps "no
  // workpapers" apart from "no such jurisdiction", which toBe tells apart.
  const settings = getJurisdictionSettings(code)
  expect(settings ? settings.workpaperHref : settings).toBe(path)
})

it.each([
  [undefined, undefined],
  [{ id: 'w' }, 'w'],
  [{ id: 'w', jurisdiction_profile: { jurisdiction: 'HK' as const } }, undefined],
])('of %j asks the mainland calendar for %s', (workspace, id) => expect(mainlandWorkspaceId(workspace)).toBe(id))
