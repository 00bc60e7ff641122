/*
 * Holds what differs between the two kinds of workpaper and derives their dates and years from it.
 * The role lists feed the evidence schemas and the readiness checks, and the amount labels name
 * figures in the messages of `sumFault`. The functions compare the month and day of a date as
 * text, which works because both sides are zero-padded "MM-DD".
 */
import { addMonths, type Day, yearOf } from '../../dates.ts'
import type { JurisdictionSettings } from '../../jurisdictions/index.ts'
import type { Option } from '../../options.ts'

interface WorkpaperKindEntry {
  jurisdiction: keyof typeof JurisdictionSettings
  /** Of what a workpaper is checked against. It stays with the workpaper when the rules change. */
  ruleVersion: string
  /** Month and day on which the year ends for most taxpayers. */
  yearEnd: string
  /** For how many years after it the documents have to be kept. */
  keptYears: number
  /**
   * The values are the field names of the input schemas. `sumFault` looks labels up by them, so a
   * renamed field has to be renamed here too.
   */
  amounts: readonly Option[]
  statuses: readonly Option[]
  /**
   * A role listed here can be registered, and `missingRoles` counts it as missing until it is.
   */
  evidenceRoles: readonly Option[]
}

/**
 * `as const` keeps the keys and values as literal types, from which `WorkpaperKind` is taken,
 * while `satisfies` still checks each entry against the interface.
 */
export const WorkpaperKinds = {
  hk_profits_tax: {
    jurisdiction: 'HK',
    ruleVersion: '利得税规则 2026.1',
    yearEnd: '03-31',
    keptYears: 7,
    amounts: [
      { value: 'profit_before_tax_hkd', label: '除税前利润（HKD）' },
      { value: 'tax_adjustments_hkd', label: '税项调整（HKD）' },
      { value: 'assessable_profits_or_adjusted_loss_hkd', label: '应评税利润／经调整亏损（HKD）' },
      { value: 'loss_brought_forward_hkd', label: '结转亏损（HKD）' },
    ],
    statuses: [
      { value: 'draft', label: '草稿' },
      { value: 'under_review', label: '独立复核中' },
      { value: 'ready_for_signer', label: '待授权签署' },
      { value: 'signer_receipt_archived', label: '外部回执已归档' },
      { value: 'retired', label: '已停用' },
    ],
    evidenceRoles: [
      { value: 'financial_statements', label: '审计财务报表' },
      { value: 'tax_computation', label: '税项计算表' },
      { value: 'auditor_report', label: '审计报告' },
      { value: 'supplementary_form', label: '补充表格' },
      { value: 'conversion_support', label: '换算支持' },
      { value: 'adjustment_support', label: '税项调整支持' },
    ],
  },
  mo_complementary_tax: {
    jurisdiction: 'MO',
    ruleVersion: '所得补充税规则 2026.1',
    yearEnd: '12-31',
    keptYears: 8,
    amounts: [
      { value: 'accounting_profit_mop', label: '会计利润（MOP）' },
      { value: 'tax_adjustments_mop', label: '税项调整（MOP）' },
      { value: 'taxable_income_mop', label: '应课税收益（MOP）' },
    ],
    statuses: [
      { value: 'draft', label: '草稿' },
      { value: 'under_review', label: '复核中' },
      { value: 'ready_for_signer', label: '待签署' },
      { value: 'external_receipt_archived', label: '外部回执已归档' },
      { value: 'retired', label: '已停用' },
    ],
    evidenceRoles: [
      { value: 'm1_income_declaration', label: 'Declaração M/1（收益申报书）' },
      { value: 'financial_statement_annex_a', label: '财务报表附件 A' },
      { value: 'financial_statement_annex_b', label: '财务报表附件 B' },
      { value: 'accountant_attestation', label: '负责会计师证明' },
      { value: 'group_a_support', label: 'A 组账簿支持' },
      { value: 'macau_address_support', label: '澳门地址证明' },
    ],
  },
} as const satisfies Record<string, WorkpaperKindEntry>
export type WorkpaperKind = keyof typeof WorkpaperKinds

export const TwoTierElections = [
  { value: 'not_elected', label: '未选用两级制' },
  { value: 'elected', label: '申请两级制（须补充关联主体声明）' },
] as const satisfies Option[]

/** The end of the last year that is over. */
export function lastYearEnd(kind: WorkpaperKind, today: Day): Day {
  // On the closing day itself the year doesn't count as over yet. For Hong Kong, 2027-03-31 gives
  // 2026-03-31, since "03-31" is not greater than itself, and one day later the result is
  // 2027-03-31.
  const { yearEnd } = WorkpaperKinds[kind]
  const year = yearOf(today)
  return `${today.slice(5) > yearEnd ? year : year - 1}-${yearEnd}`
}

/**
 * Counted from the end of the period, not from the day of registration: Hong Kong accounts to
 * 2026-03-31 give 84 months and so 2033-03-31.
 */
export const retentionDay = (kind: WorkpaperKind, periodEnd: Day): Day =>
  addMonths(periodEnd, 12 * WorkpaperKinds[kind].keptYears)

/** A Hong Kong year runs from April: "2025-26" for accounts that end in March 2026. */
export function yearOfAssessment(periodEnd: Day): string {
  // March 31 still belongs to the year that began the April before; from April 1 nothing is taken
  // off, so 2026-04-01 falls in "2026-27". The second half is cut from the full next year, which
  // makes 2099 read "2099-00".
  const year = yearOf(periodEnd) - (periodEnd.slice(5) > '03-31' ? 0 : 1)
  return `${year}-${String(year + 1).slice(2)}`
}

/**
 * Both the Macau form and the check on its body call this, so the two can't disagree on the year.
 */
export const incomeYear = (periodEnd: Day): number => yearOf(periodEnd)
