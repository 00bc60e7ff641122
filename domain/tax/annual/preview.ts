/*
 * Ties the figures of the main form's first part to their calculation fields, labels and line
 * numbers, with one number for each of the two forms. The table is the single source: the type of
 * the figure names is derived from it, and it is exported whole with its fields. For a given year,
 * a function keeps the rows that the year's form has and gives each its one number.
 */
import { type AnnualForm, formOfYear } from './form.ts'

/** The main form's first part as the preview shows it, with the fields of the calculation behind it. */
const rows = [
  { figure: 'revenue', field: 'operating_revenue', label: '营业收入', since2024: 1, until2023: 1 },
  { figure: 'costOfSales', field: 'operating_cost', label: '营业成本', since2024: 2, until2023: 2 },
  { figure: 'taxesAndSurcharges', field: 'taxes_and_surcharges', label: '税金及附加', since2024: 3, until2023: 3 },
  { figure: 'sellingExpenses', field: 'selling_expenses', label: '销售费用', since2024: 4, until2023: 4 },
  { figure: 'adminExpenses', field: 'admin_expenses', label: '管理费用', since2024: 5, until2023: 5 },
  { figure: 'researchExpenses', field: 'research_expenses', label: '研发费用', since2024: 6, until2023: null },
  { figure: 'financialExpenses', field: 'financial_expenses', label: '财务费用', since2024: 7, until2023: 6 },
  { figure: 'investmentIncome', field: 'investment_income', label: '投资收益', since2024: 9, until2023: 9 },
  { figure: 'operatingProfit', field: 'operating_profit', label: '营业利润', since2024: 15, until2023: 10 },
  { figure: 'nonOperatingIncome', field: 'non_operating_income', label: '营业外收入', since2024: 16, until2023: 11 },
  {
    figure: 'nonOperatingExpenses',
    field: 'non_operating_expenses',
    label: '营业外支出',
    since2024: 17,
    until2023: 12,
  },
  { figure: 'totalProfit', field: 'total_profit', label: '利润总额', since2024: 18, until2023: 13 },
] as const satisfies readonly ({ figure: string; field: string; label: string } & Record<AnnualForm, number | null>)[]

/**
 * Derived from the rows, so a new row extends the union without a second list to keep in step.
 */
export type AnnualPreviewFigure = (typeof rows)[number]['figure']
export const annualPreviewRows = rows

/** With the numbers of the year's form, by which people copy. */
export const previewRowsOf = (year: number) =>
  rows.flatMap(({ figure, label, ...numbers }) => {
    const no = numbers[formOfYear(year)]
    // null means that the form has no such line, so researchExpenses drops out under until2023.
    return no === null ? [] : [{ no, figure, label }]
  })
