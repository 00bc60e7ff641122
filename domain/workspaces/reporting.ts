/*
 * Works out which accounting framework fits a company from its stated facts and its size.
 * assessReporting picks the assessor of the jurisdiction; those for the mainland, Hong Kong and
 * Macau first collect the open questions and stop there if any remain, then gather the reasons
 * against the simpler framework and let decide choose. The reasons are sentences for the user,
 * each paired with the condition under which it applies.
 */
import type { JurisdictionCode } from '../jurisdictions/index.ts'

export const GroupReportingRoles = ['none', 'parent', 'subsidiary'] as const

/** What the user says; null is "not known yet". */
export interface ReportingFacts {
  is_publicly_accountable: boolean | null
  is_regulated_financial_entity: boolean | null
  group_reporting_role: (typeof GroupReportingRoles)[number] | null
  organized_accounting_required: boolean | null
  has_mandatory_full_reporting_obligation: boolean | null
}

export type AssessmentStatus = 'eligible' | 'ineligible' | 'needs_information' | 'future_scope'

/**
 * Carries the facts beside the result, so a reader sees which answers led to it. From these
 * assessors recommended_framework is null just when information is still needed.
 */
export interface ReportingProfile extends ReportingFacts {
  assessment_status: AssessmentStatus
  assessment_reasons: string[]
  recommended_framework: string | null
  rule_version: string
}

/**
 * Starting from these, the mainland, Hong Kong and Macau assessors all answer 'needs_information'.
 */
export const unknownReportingFacts: ReportingFacts = {
  is_publicly_accountable: null,
  is_regulated_financial_entity: null,
  group_reporting_role: null,
  organized_accounting_required: null,
  has_mandatory_full_reporting_obligation: null,
}

const assessmentLabels: Readonly<Record<string, string>> = {
  eligible: '适用当前小微企业方案',
  ineligible: '不适用当前简化方案',
  future_scope: '超出当前 MVP',
}
/**
 * 'needs_information' has no entry in the table on purpose of this fallback, which also serves
 * null, undefined and any unknown status.
 */
export const assessmentLabel = (status: string | null | undefined): string =>
  assessmentLabels[status ?? ''] ?? '需要补充资料'

export interface AssessedCompany {
  facts: ReportingFacts
  enterpriseScale: string | null
  employeeCount: number | null
  totalAssets: number | null
  annualRevenue: number | null
}

/**
 * Leaves out the facts and the rule version, because assessReporting adds both around the
 * assessor's result.
 */
type Assessment = Omit<ReportingProfile, keyof ReportingFacts | 'rule_version'>
type Fact = readonly [isMissing: boolean, reason: string]

/**
 * Keeps the reasons whose flag is true, in the order given. It gathers open questions first and
 * points against later, so in the second use the flag means that the point applies.
 */
const missing = (facts: readonly Fact[]): string[] =>
  facts.filter(([isMissing]) => isMissing).map(([, reason]) => reason)

const needsInformation = (reasons: string[]): Assessment => ({
  assessment_status: 'needs_information',
  assessment_reasons: reasons,
  recommended_framework: null,
})

/** The larger standard where anything speaks against the simpler one, else the simpler one. */
const decide = (
  against: string[],
  simple: string,
  full: { framework: string; status: AssessmentStatus },
): Assessment =>
  against.length > 0
    ? { assessment_status: full.status, assessment_reasons: against, recommended_framework: full.framework }
    : { assessment_status: 'eligible', assessment_reasons: [], recommended_framework: simple }

function assessMainland({ facts, enterpriseScale }: AssessedCompany): Assessment {
  const open = missing([
    [facts.is_publicly_accountable === null, '请确认是否属于公众责任主体'],
    [facts.is_regulated_financial_entity === null, '请确认是否属于受规管金融或保险主体'],
    [facts.group_reporting_role === null, '请确认企业集团报告角色'],
    [!enterpriseScale, '请选择企业规模'],
  ])
  // Must come before the reasons are weighed: an unanswered group role is null, which differs from
  // 'none' and would count as belonging to a group.
  if (open.length > 0) return needsInformation(open)
  const against = missing([
    [facts.is_publicly_accountable === true, '公众责任主体应执行《企业会计准则》'],
    [facts.is_regulated_financial_entity === true, '金融或保险主体应执行《企业会计准则》'],
    [facts.group_reporting_role !== 'none', '企业集团的母公司和子公司应执行《企业会计准则》'],
    [enterpriseScale === 'medium' || enterpriseScale === 'large', '大中型企业应执行《企业会计准则》'],
  ])
  // One reason is enough. A company of scale 'medium' with both facts false and the role 'none'
  // gets 'cn_enterprise' with a single reason; the same company at 'small' gets
  // 'cn_small_business' with none.
  return decide(against, 'cn_small_business', { framework: 'cn_enterprise', status: 'future_scope' })
}

/** A small private company stays within two of three limits. */
const hongKongLimits = { money: 100_000_000, employees: 100 }

function assessHongKong({ facts, ...size }: AssessedCompany): Assessment {
  // The sizes are compared with null, so 0 employees or no revenue counts as an answer.
  const open = missing([
    [facts.is_publicly_accountable === null, '请确认是否属于公众责任主体'],
    [facts.is_regulated_financial_entity === null, '请确认是否属于受规管金融或保险主体'],
    [size.employeeCount === null, '请填写从业人数'],
    [size.totalAssets === null, '请填写资产总额'],
    [size.annualRevenue === null, '请填写最近年度收入'],
  ])
  if (open.length > 0) return needsInformation(open)
  // Counts the limits that are passed; reaching one exactly doesn't count. 120 employees, assets
  // of 150,000,000 and revenue of 50,000,000 give 2, which is enough to speak against the simpler
  // framework, while 120 employees alone give 1. The fallback to 0 only satisfies the types, as
  // null has returned above.
  const exceeded = [
    (size.employeeCount ?? 0) > hongKongLimits.employees,
    (size.totalAssets ?? 0) > hongKongLimits.money,
    (size.annualRevenue ?? 0) > hongKongLimits.money,
  ].filter(Boolean).length
  const against = missing([
    [facts.is_publicly_accountable === true, '公众责任主体不适用中小企财务报告框架'],
    [facts.is_regulated_financial_entity === true, '受规管金融或保险主体不适用中小企财务报告框架'],
    [exceeded >= 2, '收入、资产、人数中有两项超过小型私人公司的上限'],
  ])
  // Unlike the mainland and Macau, the larger framework comes with 'ineligible' here.
  return decide(against, 'hk_sme_frf_frs', { framework: 'hkfrs', status: 'ineligible' })
}

/**
 * Looks at two facts only; the size of the company plays no part.
 */
function assessMacau({ facts }: AssessedCompany): Assessment {
  const open = missing([
    [facts.organized_accounting_required === null, '请确认是否依法须设置有组织会计'],
    [facts.has_mandatory_full_reporting_obligation === null, '请确认是否属于依法强制采用完整准则的主体'],
  ])
  if (open.length > 0) return needsInformation(open)
  const against = missing([
    [facts.has_mandatory_full_reporting_obligation === true, '依法须采用完整的《财务报告准则》'],
  ])
  return decide(against, 'mo_simplified_financial_reporting_standards', {
    framework: 'mo_financial_reporting_standards',
    status: 'future_scope',
  })
}

/**
 * Keyed by every JurisdictionCode, so a new jurisdiction won't compile without an assessor.
 */
const assessors: Readonly<Record<JurisdictionCode, (company: AssessedCompany) => Assessment>> = {
  CN: assessMainland,
  HK: assessHongKong,
  MO: assessMacau,
  // With no reasons against, decide takes its simple branch and answers 'eligible' without asking
  // anything; the third argument is there because decide requires it.
  US: () => decide([], 'us_gaap', { framework: 'us_gaap', status: 'eligible' }),
}

/** Which accounting framework fits, and what still has to be said before that is known. */
export const assessReporting = (jurisdiction: JurisdictionCode, company: AssessedCompany): ReportingProfile => ({
  ...company.facts,
  ...assessors[jurisdiction](company),
  rule_version: '2026.1',
})
