/** The one kind of US company for which a filing package can be prepared. */
export const UsSupportedProfile = {
  country: 'US',
  state: 'WY',
  entity_type: 'foreign_owned_single_member_llc',
  federal_tax_classification: 'disregarded_entity',
  functional_currency: 'USD',
  reporting_currency: 'USD',
  obligations: ['form_5472_pro_forma_1120', 'wyoming_annual_report'],
} as const

/** Whether a company whose registered type is this could be one; types are told later, so an unknown one could. */
export const mayBeUsLlc = (companyType: string | null | undefined): boolean => !companyType || companyType === 'us_llc'

/**
 * Takes its names from the supported profile but widens each fixed value to a string, so that a
 * profile that doesn't match can still be expressed and compared.
 */
type UsProfileFacts = { [Fact in Exclude<keyof typeof UsSupportedProfile, 'obligations'>]: string }

export interface UsProfile extends UsProfileFacts {
  obligations: string[]
}

/**
 * Only `issued` meets the EIN check; the other three all block alike.
 */
export type EinStatus = 'issued' | 'applied' | 'not_applied' | 'unknown'

export interface UsIntakeFacts {
  ein_status: EinStatus
  has_related_party_transactions: boolean
  has_us_source_income: boolean
}

export interface UsFilingIssue {
  code: 'EIN_REQUIRED' | 'FORM_5472_REVIEW' | 'US_SOURCE_INCOME_REVIEW'
  severity: 'blocking' | 'review'
  message: string
}

export interface UsReadinessResult {
  ok: boolean
  profile: UsProfile
  /**
   * The very list that `profile` holds, not a second copy: a change to one shows in the other.
   */
  obligations: string[]
  issues: UsFilingIssue[]
}

/**
 * Each row is an issue together with the condition that raises it. Issues are reported in this
 * order, and a new check needs only a row here and its code in `UsFilingIssue`.
 */
const checks: readonly (UsFilingIssue & { isRaisedBy: (intake: UsIntakeFacts) => boolean })[] = [
  {
    code: 'EIN_REQUIRED',
    severity: 'blocking',
    message: 'An EIN is required before the filing package can be finalized.',
    isRaisedBy: (intake) => intake.ein_status !== 'issued',
  },
  {
    code: 'FORM_5472_REVIEW',
    severity: 'review',
    message: 'Related-party transactions require Form 5472 source review.',
    isRaisedBy: (intake) => intake.has_related_party_transactions,
  },
  {
    code: 'US_SOURCE_INCOME_REVIEW',
    severity: 'review',
    message: 'US-source income may create additional federal or state filing obligations.',
    isRaisedBy: (intake) => intake.has_us_source_income,
  },
]

/**
 * Copies the obligations as well, since spreading the profile alone would hand every caller the
 * one shared list.
 */
export const defaultUsLlcProfile = (): UsProfile => ({
  ...UsSupportedProfile,
  obligations: [...UsSupportedProfile.obligations],
})

/**
 * Compares the six single facts; obligations aren't looked at, and the parameter's type doesn't
 * ask for them.
 */
export const isUsSupportedProfile = (profile: UsProfileFacts): boolean =>
  profile.country === UsSupportedProfile.country &&
  profile.state === UsSupportedProfile.state &&
  profile.entity_type === UsSupportedProfile.entity_type &&
  profile.federal_tax_classification === UsSupportedProfile.federal_tax_classification &&
  profile.functional_currency === UsSupportedProfile.functional_currency &&
  profile.reporting_currency === UsSupportedProfile.reporting_currency

/**
 * Starts from a fresh supported profile, so `ok` turns on the blocking issues alone. With an EIN
 * applied for and related-party transactions there are two issues and `ok` is false; once it is
 * issued, one review issue is left and `ok` is true.
 */
export function usFilingReadiness(intake: UsIntakeFacts): UsReadinessResult {
  const profile = defaultUsLlcProfile()
  // Leaves `isRaisedBy` behind, so that the result is plain data without functions.
  const issues = checks
    .filter(({ isRaisedBy }) => isRaisedBy(intake))
    .map(({ code, severity, message }) => ({ code, severity, message }))
  return {
    ok: isUsSupportedProfile(profile) && !issues.some(({ severity }) => severity === 'blocking'),
    profile,
    obligations: profile.obligations,
    issues,
  }
}
