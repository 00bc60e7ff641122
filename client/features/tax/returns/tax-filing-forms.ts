import { invoiceFamilies } from '#client/core/books.ts'
import { showWarning } from '#client/core/errors/report.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { failureFrom } from '#domain/failures.ts'
import { type TaxFilingForm, taxFilingFormsApi } from '#domain/tax/returns/api.ts'
import { formTypesFor, type TaxFilingFormType } from '#domain/tax/returns/kinds.ts'

const refreshes = ['tax_filing_forms', 'tax_filing_form_deals', 'close-preflight', 'compliance-calendar']
/** Prepaid tax, and losses that a yearly return has used up. */
const settledBy = ['tax-annual-report', 'tax-loss-carryforward']

/** The year's returns, the latest first. */
export const useTaxFilingForms = (fiscal_year: number, form_type?: TaxFilingFormType) =>
  useRead('tax_filing_forms', taxFilingFormsApi.list, { query: { fiscal_year, form_type } })

/** What the company files for a year: as its present kind tells, until the service has looked back. */
export function useFormTypes(fiscal_year: number): readonly TaxFilingFormType[] {
  const company = useWorkspace().currentWorkspace
  const { data } = useRead('tax_filing_form_types', taxFilingFormsApi.types, { query: { fiscal_year } })
  return data?.types ?? (company ? formTypesFor(company) : [])
}

export const useGenerateTaxFilingForm = (onDone: (form: TaxFilingForm) => void) =>
  useWrite(taxFilingFormsApi.generate, { action: '生成申报表', done: '申报表生成成功', refreshes, onDone })

export const useUpdateTaxFilingForm = (onDone: (form: TaxFilingForm) => void) =>
  useWrite(taxFilingFormsApi.save, { action: '保存申报表', done: '申报表已保存', refreshes, onDone })

/** What has changed since the return was made is read anew and shown, before anybody confirms it. */
export function useConfirmTaxFilingForm(form: TaxFilingForm, onDone: (form: TaxFilingForm) => void) {
  const action = '确认申报表'
  const renewal = useWrite(taxFilingFormsApi.generate, {
    action,
    refreshes,
    onDone: (renewed) => {
      onDone(renewed)
      showWarning('数据有变化，申报表已更新', { description: '请核对后再次确认。手工修改的行已保留。' })
    },
  })
  const { form_type, fiscal_year, period_number } = form
  const confirming = useWrite(taxFilingFormsApi.confirm, {
    action,
    done: '申报表已确认',
    refreshes: [...refreshes, ...settledBy],
    onDone,
    tellFailure: (error) => {
      const isOutdated = failureFrom(error).code === 'TAX_FILING_FORM_OUTDATED'
      if (isOutdated) renewal.mutate({ body: { form_type, fiscal_year, period_number } })
      return isOutdated
    },
  })
  return {
    confirm: ({ id, updated_at: seen }: TaxFilingForm) => confirming.mutate({ params: { id }, query: { seen } }),
    isPending: confirming.isPending || renewal.isPending,
  }
}

/** What a draft counts on a guess. Every voucher and invoice may change it, so it is read whenever a return is opened. */
export const useReturnDeals = ({ id }: TaxFilingForm) =>
  useRead('tax_filing_form_deals', taxFilingFormsApi.deals, { params: { id } }, { staleTime: 0 })

export const useAnswerDeals = (onDone: (form: TaxFilingForm) => void) =>
  useWrite(taxFilingFormsApi.answerDeals, {
    action: '确认发票入账情况',
    done: '已按确认的结果更新申报表',
    refreshes: [...refreshes, ...invoiceFamilies],
    onDone,
  })
