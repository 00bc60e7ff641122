import type { PortalField } from '../../agent/portal/portal.ts'
import type { TaxCorrectionTask } from './task.ts'

/** What people confirm before they submit the return themselves. */
export interface SubmissionDisclosure {
  filing_period: string
  form_name: string
  key_fields: (PortalField & { original_value: number; proposed_value: number })[]
  /** In yuan, two decimals. */
  tax_change: number
  tax_authority: string
}

/** Each of them holds the one before: the last line of the return is what is paid. */
const taxLines = ['实际应纳所得税额', '应纳税额', '应纳所得税额']
/** By its number or its name: 中华人民共和国企业所得税年度纳税申报表（A类）. */
const isMainForm = ({ form }: PortalField): boolean =>
  /A100000|年度纳税申报表\(A类\)/i.test(form.normalize('NFKC').replace(/\s/g, ''))

/** "八、实际应纳所得税额（28+29-30）" as people copy it from the form is the line 实际应纳所得税额. */
const lineName = (field: string): string =>
  field
    .normalize('NFKC')
    .replace(/\s/g, '')
    .replace(/^(?:第?\d+行?[.、:]?|\(?[一二三四五六七八九十]+\)?[、.]?)+/, '')
    .replace(/^(?:[减加]|其中):/, '')
    .replace(/\(.*\)$/, '')

/** The one line that says what tax the return asks for. */
export function taxLineOf<Field extends PortalField>(fields: readonly Field[]): Field | undefined {
  const others = fields.filter((field) => !isMainForm(field))
  for (const among of [fields.filter(isMainForm), others]) {
    for (const name of taxLines) {
      const line = among.find(({ field }) => lineName(field) === name)
      if (line) return line
    }
  }
  return undefined
}

const inCents = (yuan: number): number => Math.round(yuan * 100)

/** Undefined where the workbook names no line of the tax itself: nobody guesses it. */
export function buildSubmissionDisclosure({
  fiscal_year: year,
  field_mappings: mappings,
  tax_authority,
}: Pick<TaxCorrectionTask, 'fiscal_year' | 'field_mappings' | 'tax_authority'>): SubmissionDisclosure | undefined {
  const tax = taxLineOf(mappings)
  if (!tax) return undefined
  return {
    filing_period: `${year}-01-01 至 ${year}-12-31`,
    form_name: [...new Set(mappings.map(({ form }) => form))].join('、'),
    key_fields: mappings.map(({ form, field, original_value, proposed_value }) => ({
      form,
      field,
      original_value,
      proposed_value,
    })),
    tax_change: (inCents(tax.proposed_value) - inCents(tax.original_value)) / 100,
    tax_authority,
  }
}
