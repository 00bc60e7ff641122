import { type Filer, filerTypeOf } from '../filings.ts'

export const TaxFilingFormTypeLabels = {
  vat_small_scale: '增值税纳税申报表（小规模纳税人）',
  vat_general: '增值税纳税申报表（一般纳税人）',
  cit_quarterly: '企业所得税季度预缴申报表（A类）',
  cit_annual: '企业所得税年度纳税申报表（A类，16张表）',
} as const
export type TaxFilingFormType = keyof typeof TaxFilingFormTypeLabels

export type TaxFilingPeriodType = 'monthly' | 'quarterly' | 'annual'

export const TaxFilingFormStatusLabels = { draft: '草稿', confirmed: '已确认', filed: '已申报' } as const
export type TaxFilingFormStatus = keyof typeof TaxFilingFormStatusLabels

/** The head of a return, and its lines by field in decimal text. */
export interface TaxFilingFormData {
  taxpayer_name: string
  filing_period: string
  /** As a fraction, where the form has one. */
  tax_rate: number | null
  is_small_micro: boolean
  [line: string]: string | number | boolean | null
}

/** What isn't there counts as nothing. */
export const lineOf = (data: Readonly<Record<string, unknown>>, field: string): string => String(data[field] ?? '0.00')

/** The returns that the books can fill in, in the order in which they are offered. */
export const GeneratedFormTypes = ['vat_small_scale', 'vat_general', 'cit_quarterly', 'cit_annual'] as const
export type GeneratedFormType = (typeof GeneratedFormTypes)[number]

/** What a company may have to file. Whose income is taxed as a person's has no return of a company's. */
export function formTypesFor(filer: Filer): GeneratedFormType[] {
  const isTaxedAsPerson = filerTypeOf(filer) === 'individual'
  const isNoneOfTheirs: Readonly<Record<GeneratedFormType, boolean>> = {
    vat_small_scale: filer.taxpayer_type === 'general',
    vat_general: filer.taxpayer_type === 'small_scale',
    cit_quarterly: isTaxedAsPerson,
    cit_annual: isTaxedAsPerson,
  }
  return GeneratedFormTypes.filter((type) => !isNoneOfTheirs[type])
}

interface KeptForm {
  id: string
  form_type: TaxFilingFormType
  fiscal_year: number
  period_number: number
  status: TaxFilingFormStatus
}

/** Of returns that come with the latest first, the confirmed ones whose place a later one has taken. */
export function replacedIn(forms: readonly KeptForm[]): ReadonlySet<string> {
  const known = new Set<string>()
  const replaced = forms.filter(({ form_type, fiscal_year, period_number, status }) => {
    const period = `${form_type} ${fiscal_year} ${period_number}`
    if (status === 'draft' || known.has(period)) return status !== 'draft'
    known.add(period)
    return false
  })
  return new Set(replaced.map(({ id }) => id))
}
