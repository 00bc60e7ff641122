import { z } from 'zod'
import { endpoint, file, reply } from '../../endpoint.ts'
import { Year } from '../../inputs.ts'
import type { AnnualPreviewFigure } from './preview.ts'

export interface TaxAnnualReport {
  year: number
  /** Basic information. */
  a000000: {
    taxpayerIdNumber: string
    taxpayerName: string
    industry: string
    accountingStandard: string
    shareholders: { name: string; shareholdingRatio: number }[]
  }
  /** Lines of the main form, in decimal text. */
  a100000: Record<AnnualPreviewFigure, string>
  /** What only people can fill in. */
  needsManualInput: string[]
}

export interface TaxAnnualReportAnalysis {
  /** As markdown. */
  analysis: string
  generated_by: 'rules' | 'model'
}

const year = Year('请选择年度')

export const taxAnnualReportApi = {
  one: endpoint('GET /api/reports/tax-annual-report', 'tax:view', {
    query: z.object({ workspace_id: z.uuid().optional(), year }),
    reply: reply<TaxAnnualReport>(),
  }),
  /** The figures come from the books, whatever is sent along. */
  analyse: endpoint('POST /api/reports/tax-annual-report/ai-analysis', 'tax:view', {
    isLogged: false,
    body: z.object({ workspace_id: z.uuid().optional(), year, a100000_data: z.unknown() }),
    reply: reply<TaxAnnualReportAnalysis>(),
  }),
  workbook: endpoint('GET /api/tax-filing-forms/cit-annual/workbook.xlsx', 'tax:view', {
    query: z.object({ fiscal_year: year }),
    reply: file(),
  }),
}
