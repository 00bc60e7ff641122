import type { AgentMode } from '#domain/agent/conversations/records.ts'
import type { Day } from '#domain/dates.ts'
import type { JurisdictionCode } from '#domain/jurisdictions/index.ts'

/** Told as material: what a company is called is somebody's own text. The rules that stand in for a model read it back. */
export interface Facts {
  company: string
  jurisdiction: JurisdictionCode
  isGeneralTaxpayer: boolean
  /** At which the company usually sells, as a fraction; none where there is no VAT. */
  vatRate?: number | undefined
  today: Day
  /** Of the books. */
  currency: string
  mode: AgentMode
}
export const factsMark = '【公司资料】'

/** Begins what is told of the page in front. */
export const pageMark = '【当前页面资料】'
