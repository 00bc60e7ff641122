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

interface KeptForm {
  id: string
  form_type: string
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
