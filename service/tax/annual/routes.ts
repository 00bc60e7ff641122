/*
 * Serves the annual report, its analysis and its workbook. The analysis gets `transact` in place
 * of an open `db`, since `analyseYear` runs its own transactions.
 */
import { taxAnnualReportApi } from '#domain/tax/annual/api.ts'
import { apart, serve } from '../../core/http/serve.ts'
import { workbookAnswer } from '../../core/http/workbooks.ts'
import { analyseYear } from './analysis.ts'
import { annualReport } from './report.ts'
import { annualWorkbook } from './workbook.ts'

export const taxAnnualRoutes = serve(taxAnnualReportApi, {
  one: ({ db, query }) => annualReport(db, query.year),
  analyse: apart(({ service: { settings }, transact, member, body }) =>
    analyseYear({ settings, transact, member, year: body.year }),
  ),
  workbook: async ({ db, query, record }) => {
    const { fiscal_year: year } = query
    const file = await annualWorkbook(db, year)
    // Recorded after the workbook is built, so a failed export leaves no entry.
    record({
      action: 'export',
      entityType: 'tax_filing_form',
      entityDescription: `${year}年度企业所得税年度纳税申报表`,
    })
    return workbookAnswer(`${year}年度企业所得税年度纳税申报表.xlsx`, file)
  },
})
