import {
  defaultJurisdictionProfile,
  frameworkOfStandard,
  jurisdictionOf,
  missingSetupFields,
  standardOfFramework,
} from '#domain/jurisdictions/index.ts'
import { usccPattern } from '#domain/registration/index.ts'
import { normalizeAccountingStandard, normalizeTaxpayerType, taxpayerTypeOf } from '#domain/workspaces/options.ts'
import { buildWorkspacePatch } from '#domain/workspaces/profile-changes.ts'
import type { WorkspaceChange } from '#domain/workspaces/profile-patch.ts'
import type { Workspace } from '#domain/workspaces/record.ts'

/** The company's record as the wizard begins with it. */
export function setupStart(workspace: Workspace): Workspace {
  const jurisdiction = jurisdictionOf(workspace)
  const profile = { ...defaultJurisdictionProfile(jurisdiction), ...workspace.jurisdiction_profile }
  const start = {
    ...workspace,
    company_type: workspace.entity_type === 'enterprise' ? workspace.company_type : null,
    jurisdiction_profile: profile,
  }
  if (jurisdiction !== 'CN') return start
  return {
    ...start,
    unified_social_credit_code: workspace.unified_social_credit_code || profile.legal_identifier,
    taxpayer_type: normalizeTaxpayerType(workspace.taxpayer_type),
    accounting_standard:
      standardOfFramework(profile.accounting_framework) ?? normalizeAccountingStandard(workspace.accounting_standard),
  }
}

/** An empty code passes: the licence may still be on its way. */
export function isCodeFine(company: Workspace): boolean {
  const code = company.unified_social_credit_code
  return jurisdictionOf(company) !== 'CN' || !code || usccPattern.test(code)
}

/** Nothing is missing, once each kind of business has what it has by itself. */
export const isComplete = (company: Workspace): boolean =>
  company.name.trim() !== '' && isCodeFine(company) && missingSetupFields(completed(company)).length === 0

/** The record with what follows from the kind of business. */
function completed(company: Workspace): Workspace {
  const isCompany = company.entity_type === 'enterprise'
  const plain = {
    ...company,
    company_type: isCompany ? company.company_type : null,
    bookkeeping_mode: (company.entity_type === 'freelancer' && company.bookkeeping_mode) || 'standard',
  }
  if (jurisdictionOf(company) !== 'CN') return plain
  const standard = isCompany ? company.accounting_standard : 'small_business'
  return {
    ...plain,
    taxpayer_type: taxpayerTypeOf(company.entity_type, company.taxpayer_type),
    accounting_standard: standard,
    jurisdiction_profile: {
      ...company.jurisdiction_profile,
      legal_identifier: company.unified_social_credit_code,
      accounting_framework: frameworkOfStandard(standard),
    },
  }
}

/** Of all that the form says, what is new against the record from which it was filled. */
export const setupChanges = (filledFrom: Workspace, company: Workspace): WorkspaceChange =>
  buildWorkspacePatch(filledFrom, completed(company))
