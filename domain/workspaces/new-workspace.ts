/*
 * Checks the input for creating a workspace, with the same name and profile schemas that later
 * changes use. Only name and jurisdiction_profile have to be sent.
 */
import { z } from 'zod'
import { valuesOf } from '../options.ts'
import { AccountingStandardOptions, EntityTypeOptions, TaxpayerTypeOptions } from './options.ts'
import { JurisdictionProfileInput, OperatingProfileInput, WorkspaceName } from './profile-patch.ts'

/**
 * Blank input ends as '' here, whereas the text builder of profile-patch.ts turns it into null.
 */
const optionalText = (what: string) => z.string().trim().max(200, `${what}最多200个字符`).nullish()

export const NewWorkspace = z.object({
  name: WorkspaceName,
  entity_type: z.enum(valuesOf(EntityTypeOptions), '请选择经营主体').nullish(),
  legal_name: optionalText('企业全称'),
  company_type: optionalText('公司类型'),
  industry: optionalText('行业'),
  taxpayer_type: z.enum(valuesOf(TaxpayerTypeOptions)).nullish(),
  accounting_standard: z.enum(valuesOf(AccountingStandardOptions)).nullish(),
  /** Fixes the currency of the books for good. */
  jurisdiction_profile: JurisdictionProfileInput,
  operating_profile: OperatingProfileInput.optional(),
  capability_profile: z.object({ cross_border_enabled: z.boolean().optional() }).optional(),
})
/**
 * The input side, so callers may still pass '' for a coded choice.
 */
export type NewWorkspace = z.input<typeof NewWorkspace>
