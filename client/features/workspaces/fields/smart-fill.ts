/*
 * Decides whether a company may use smart fill and builds the function that passes recognized
 * fields on. Both rest on one reading of the jurisdiction code. Fields are normalized first; then
 * the accounting pair is split off, so that onApply never receives it for a company with a settled
 * framework.
 */
import { isJurisdictionCode, type JurisdictionCode } from '#domain/jurisdictions/index.ts'
import {
  type ExtractedRegistration,
  type NormalizedRegistration,
  normalizeExtractedRegistration,
} from '#domain/registration/index.ts'

interface SmartFillApplierOptions {
  jurisdiction: string | null | undefined
  entityType: string | null | undefined
  existingAccountingFramework: string | null | undefined
  onApply: (fields: NormalizedRegistration) => void
}

/**
 * A missing code counts as 'CN', while one that isn't known gives undefined and makes the company
 * ineligible.
 */
const jurisdictionOf = (code: string | null | undefined): JurisdictionCode | undefined => {
  const wanted = code ?? 'CN'
  return isJurisdictionCode(wanted) ? wanted : undefined
}

/** Somebody without a licence has nothing to read from. */
const isSmartFillEligible = (jurisdiction: string | null | undefined, entityType: string | null | undefined) =>
  jurisdictionOf(jurisdiction) !== undefined && entityType !== 'freelancer'

/** Turns the chosen fields into values fit for the company; a framework that was settled stays. */
export function createSmartFillApplier({
  jurisdiction,
  entityType,
  existingAccountingFramework,
  onApply,
}: SmartFillApplierOptions) {
  return {
    eligible: isSmartFillEligible(jurisdiction, entityType),
    applyFields: (fields: ExtractedRegistration) => {
      const { accounting_framework, accounting_standard, ...others } = normalizeExtractedRegistration(
        fields,
        jurisdictionOf(jurisdiction),
      )
      // The standard is held back together with the framework.
      if (existingAccountingFramework) return onApply(others)
      // An absent value adds no key, so merging these fields can't blank one that exists.
      onApply({
        ...others,
        ...(accounting_framework && { accounting_framework }),
        ...(accounting_standard && { accounting_standard }),
      })
    },
  }
}

export const frameworkFields = ['accounting_framework', 'accounting_standard'] as const
