/*
 * Pins down what people read when a blocker stops them. The table runs titles through
 * `blockerEntryFor`, once with the name of an act and once without; the later tests cover the
 * repair label, the hint and the labels of tax locations. Texts are written out whole, so new
 * wording in the catalogue has to be repeated here.
 */
import { expect, test } from 'vitest'
import { blockerEntryFor, CityMaintenanceTaxLocationChoices, cityMaintenanceTaxLocationLabel } from './blockers.ts'

test.each([
  ['TAX_LOCATION_CONFIRMATION_REQUIRED', '报税前需要确认税务所在地', '需要先确认税务所在地'],
  [
    'CITY_MAINTENANCE_TAX_LOCATION_CONFIRMATION_REQUIRED',
    '报税前需要确认城建税所在地类型',
    '需要先确认城建税所在地类型',
  ],
  ['TAX_LOCATION_PROFILE_MISSING', '报税前需要先建立税务所在地档案', '需要先建立税务所在地档案'],
  ['US_TAX_PROFILE_REQUIRED', '报税前需要先完成美国税务档案', '需要先完成美国税务档案'],
  ['US_TAX_INTAKE_BLOCKED', '报税被美国税务档案中的阻塞项阻止', '美国税务档案存在阻塞项'],
  ['RECONCILIATION_LEDGER_ACCOUNT_MAPPING_REQUIRED', '报税前需要先绑定银行科目', '需要先绑定银行科目'],
  ['RECONCILIATION_FUNCTIONAL_CURRENCY_MISSING', '报税前需要先配置记账本位币', '需要先配置记账本位币'],
  ['WORKSPACE_FUNCTIONAL_CURRENCY_MISSING', '报税前需要先配置记账本位币', '需要先配置记账本位币'],
  ['WORKSPACE_CAPABILITY_DISABLED', '报税前需要启用对应业务能力', '需要先启用对应业务能力'],
  ['JURISDICTION_TAX_MISMATCH', '报税需要适用中国内地规则的工作区', '此操作需要适用中国内地规则的工作区'],
  ['ZONE_BOUNDARY_EVIDENCE_REQUIRED', '报税前需要提供特殊功能区证据', '需要先提供特殊功能区证据'],
])('%s names the act that it keeps from happening', (code, withAction, without) => {
  const entry = blockerEntryFor(code)
  // The `?.` turns a missing entry into two undefined values, so a dropped code shows up as a
  // failed comparison, not as a thrown error.
  expect([entry?.title('报税'), entry?.title()]).toEqual([withAction, without])
})

test('a repair names the act that it repeats; an unknown code has no entry', () => {
  const location = blockerEntryFor('TAX_LOCATION_CONFIRMATION_REQUIRED')
  expect([location?.fixLabel?.('计算增值税'), location?.fixLabel?.()]).toEqual([
    '一键确认并重新计算增值税',
    '一键确认税务所在地',
  ])
  expect(location?.hint('杭州市')).toContain('「杭州市」')
  // `toString` is inherited by plain objects: indexing the catalogue without an own-key check
  // would return a function here, not null.
  expect([blockerEntryFor('CONFLICT'), blockerEntryFor('toString')]).toEqual([null, null])
})

test('the kinds of location show the tax rate that follows from them', () => {
  expect(CityMaintenanceTaxLocationChoices.map(({ label }) => label)).toEqual([
    '市区（城建税 7%）',
    '县城、镇（城建税 5%）',
    '其他地区（城建税 1%）',
  ])
  expect(cityMaintenanceTaxLocationLabel('village')).toBe('未识别')
})
