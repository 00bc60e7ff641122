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
