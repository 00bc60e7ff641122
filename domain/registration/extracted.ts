/*
 * Cleans what was read out of a registration document, in two steps.
 * `sanitizeExtractedRegistration` keeps known fields of the right type, and
 * `normalizeExtractedRegistration` turns their wording into codes and drops what doesn't fit the
 * target jurisdiction. Sanitizing first matters for the detected jurisdiction: only there is it
 * checked to be a known code, while the second step just compares it with the target.
 */
import {
  companyTypeIn,
  isJurisdictionCode,
  type JurisdictionCode,
  normalizeAccountingFramework,
  standardOfFramework,
} from '../jurisdictions/index.ts'
import { recordOf } from '../records.ts'
import { normalizeUscc, usccPattern } from './credit-code.ts'

/** What may be read out of a licence, a tax certificate or a business card. */
export const RegistrationFieldKeys = [
  'name',
  'legal_name',
  'unified_social_credit_code',
  'legal_representative',
  'registered_address',
  'contact_phone',
  'contact_email',
  'industry',
  'business_scope',
  'invoice_bank_name',
  'invoice_bank_account',
  'invoice_address',
  'invoice_phone',
  'taxpayer_type',
  'company_type',
  'accounting_standard',
  'legal_identifier_type',
  'legal_identifier',
  'tax_identifier',
  'accounting_framework',
] as const
export type RegistrationFieldKey = (typeof RegistrationFieldKeys)[number]

export type ExtractedRegistration = { [Key in RegistrationFieldKey]?: string | null } & {
  detected_jurisdiction?: JurisdictionCode
}

/**
 * Null has no place here: a field that was blank, dropped or not understood is absent.
 */
export type NormalizedRegistration = { [Key in RegistrationFieldKey]?: string }

/**
 * Dropped for any target other than `CN`, even when the document comes from that target itself.
 */
const mainlandOnly: readonly string[] = ['unified_social_credit_code', 'taxpayer_type', 'accounting_standard']
/**
 * Dropped when the document comes from elsewhere than the target. Names, addresses and contacts
 * aren't listed and are kept.
 */
const boundToJurisdiction: readonly string[] = [
  ...mainlandOnly,
  'legal_identifier_type',
  'legal_identifier',
  'tax_identifier',
  'company_type',
  'accounting_framework',
]

/** Keeps the known fields of an answer that may hold anything. */
export function sanitizeExtractedRegistration(value: unknown): ExtractedRegistration {
  const fields = recordOf(value)
  const kept: ExtractedRegistration = {}
  // Going through the known keys, not those of the answer, is what leaves unknown ones out.
  for (const key of RegistrationFieldKeys) {
    const field = fields[key]
    // Null is kept as an answer, while a number is dropped, even for a phone or an account.
    if (typeof field === 'string' || field === null) kept[key] = field
  }
  const detected = fields.detected_jurisdiction
  if (isJurisdictionCode(detected)) kept.detected_jurisdiction = detected
  return kept
}

function taxpayerTypeIn(text: string): string | null {
  const wording = text.toLowerCase()
  // Small-scale is tested first, so a text with both wordings, such as 小规模纳税人（非一般纳税人）, gives
  // `small_scale`.
  if (wording === 'small_scale' || wording.includes('小规模')) return 'small_scale'
  return wording === 'general' || wording.includes('一般') ? 'general' : null
}

/**
 * Null means that the wording wasn't understood, and the caller then leaves the field out. Fields
 * without codes come back as they were, spaces included.
 */
function codeFor(key: RegistrationFieldKey, text: string, target: JurisdictionCode | undefined): string | null {
  const wording = text.trim()
  if (key === 'taxpayer_type') return taxpayerTypeIn(wording)
  // Without a target the wording is read as a mainland company type.
  if (key === 'company_type') return companyTypeIn(wording, target ?? 'CN')
  if (key === 'accounting_framework') return normalizeAccountingFramework(wording, target)
  // The standard exists only for the mainland, so its wording is read by `CN` whatever the target.
  if (key === 'accounting_standard') return standardOfFramework(normalizeAccountingFramework(wording, 'CN'))
  return text
}

/** On the mainland both fields hold the credit code; an old licence number must not take its place. */
function mainlandIdentifier({ legal_identifier: legal, unified_social_credit_code: uscc }: NormalizedRegistration) {
  // The first that has the form of a credit code wins: with a 15-digit `legal` and a well-formed
  // `uscc`, the latter is taken. If neither fits, `legal` goes before `uscc`. The form is tested
  // on the normalised code, but the text is returned as it stands.
  return [legal, uscc].find((identifier) => usccPattern.test(normalizeUscc(identifier))) ?? legal ?? uscc
}

/** Turns wording into the codes of the target's jurisdiction and drops what doesn't belong there. */
export function normalizeExtractedRegistration(value: unknown, target?: JurisdictionCode): NormalizedRegistration {
  const fields = recordOf(value)
  const detected = fields.detected_jurisdiction
  // Needs both sides: without a target or a detected jurisdiction nothing counts as foreign.
  const isForeign = Boolean(target && detected && detected !== target)
  const isDropped = (key: string) =>
    (isForeign && boundToJurisdiction.includes(key)) || (target && target !== 'CN' && mainlandOnly.includes(key))

  const normalized: NormalizedRegistration = {}
  for (const key of RegistrationFieldKeys) {
    const text = fields[key]
    if (typeof text !== 'string' || text.trim() === '' || isDropped(key)) continue
    const field = codeFor(key, text, target)
    if (field !== null) normalized[key] = field
  }
  // Has to follow the loop, since it weighs two fields that are both filled there. If neither was
  // read, the result stays as it is; otherwise both get the same value.
  const identifier = target === 'CN' && !isForeign && mainlandIdentifier(normalized)
  return identifier
    ? { ...normalized, legal_identifier: identifier, unified_social_credit_code: identifier }
    : normalized
}
