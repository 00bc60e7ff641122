import type { FilingKey } from '../filings.ts'
import type { TaxFilingFormData, TaxFilingPeriodType } from './forms.ts'
import type { ReturnLine } from './lines.ts'

/** A kind of tax return. Screens, calendar and assistant follow from it. */
export interface ReturnKind<Type extends string = string> {
  label: string
  period: TaxFilingPeriodType
  /** What is ticked off in the calendar when it has gone to the authority; it tells who files it, too. */
  filing: FilingKey
  /** Taxpayers of this kind file another one in its place. */
  except?: 'small_scale' | 'general'
  /** How people ask for it. Of several that fit, the first is meant. */
  asked: RegExp
  /** The confirmed returns of which it carries on a figure: that of the period before, or all since January. */
  restsOn?: { type: Type; since: 'last period' | 'January'; figure: string }
  /** As the authority has it. */
  form?: ReturnForm
}

export interface ReturnForm {
  heading: string
  /** Beside the taxpayer and the period. */
  tells?: (data: TaxFilingFormData) => string
  amountHead?: string
  lines: readonly ReturnLine[]
}
