/*
 * Answers the requests about monthly tax filings: listing, checking, marking as filed, paying and
 * downloading. Whatever concerns a single filing here first looks it up by the id in the path and
 * goes on with its period, from which the declared incomes are read. Both downloads share one path
 * and differ only in title and in the sheets they ask for.
 */
import { accountingDay } from '#domain/dates.ts'
import { iitFilingsApi } from '#domain/payroll/filings/api.ts'
import { checkPayees } from '#domain/payroll/filings/check.ts'
import { type DeclaredSheet, wageSheet } from '#domain/payroll/filings/sheets.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { workbookAnswer } from '../../core/http/workbooks.ts'
import { existingId } from '../../core/refusal.ts'
import { servePayroll } from '../access.ts'
import { readDeclared } from './declared.ts'
import { listFilings, readFiling } from './filed-income.ts'
import { markFiled, payTax } from './filing-steps.ts'
import { filingWorkbook } from './workbooks.ts'

/**
 * Asks for no more than db and params, so that calls of other routes fit too.
 */
const filingOf = ({ db, params }: Pick<CallOf<typeof iitFilingsApi.exportPayroll>, 'db' | 'params'>) =>
  readFiling(db, existingId(params.id, '个税申报'))

async function download(call: CallOf<typeof iitFilingsApi.exportPayroll>, title: string, wanted?: DeclaredSheet[]) {
  const { id, period } = await filingOf(call)
  const name = `${title}_${period}.xlsx`
  call.record({ action: 'export', entityType: 'iit_filing', entityId: id, entityDescription: name })
  return workbookAnswer(name, await filingWorkbook(call.db, period, wanted))
}

export const filingRoutes = servePayroll(iitFilingsApi, {
  list: ({ db }) => listFilings(db),
  validate: async (call) => {
    const { period } = await filingOf(call)
    // Worked out anew on each request and not stored here; the day checked against and the time
    // reported come from the same clock.
    const found = checkPayees(await readDeclared(call.db, period), accountingDay(call.now))
    return { ...found, validated_at: call.now.toISOString() }
  },
  markFiled,
  pay: payTax,
  exportPayroll: (call) => download(call, '工资薪金所得申报表', [wageSheet]),
  // Without a list of sheets, the workbook holds all kinds of income and the withholding company's
  // own sheet.
  exportSummary: (call) => download(call, '扣缴个人所得税报告表'),
})
