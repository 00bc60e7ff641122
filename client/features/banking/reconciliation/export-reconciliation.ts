/*
 * Turns a reconciliation statement into two-column rows and hands them to the spreadsheet export.
 * The rows walk from the book balance through its two corrections to the adjusted book balance, do
 * the same for the bank, and end with the difference and the verdict. Nothing is recalculated
 * here: totals and balances are taken from the statement as they stand, and amounts leave as
 * formatted text.
 */
import { buildExportFileName, exportToExcel } from '#client/core/files/export-table.ts'
import type { ReconciliationStatement } from '#domain/banking/reconciliation/api.ts'
import { formatAccountAmount } from '../bank-data.ts'

const title = '银行余额调节表'

const periodOf = ({ reconciliationStartDate, reconciliationEndDate }: ReconciliationStatement): string =>
  `${reconciliationStartDate} 至 ${reconciliationEndDate}`

export function reconciliationRecords(statement: ReconciliationStatement): { 项目: string; 金额: string }[] {
  const { outstandingEntries: outstanding, isBalanced, ignored } = statement
  const money = (amount: string) => formatAccountAmount(amount, statement.currency)
  // Without ignored bank lines there are 15 rows, blank separators included; with them one more,
  // placed between the difference and the verdict.
  const rows = [
    ['账户名称', statement.bankAccountName],
    ['对账期间', periodOf(statement)],
    ['', ''],
    ['账面余额', money(statement.bookBalance)],
    ['加：银行已收企业未收', money(outstanding.bankRecordedCompanyNot.totalAmount)],
    ['减：银行已付企业未付', money(outstanding.bankPaidCompanyNot.totalAmount)],
    ['调整后账面余额', money(statement.adjustedBookBalance)],
    ['', ''],
    ['银行对账单余额', money(statement.bankStatementBalance)],
    ['加：企业已收银行未收', money(outstanding.companyRecordedBankNot.totalAmount)],
    ['减：企业已付银行未付', money(outstanding.companyPaidBankNot.totalAmount)],
    ['调整后银行余额', money(statement.adjustedBankBalance)],
    ['', ''],
    ['差额', money(statement.difference)],
    ...(ignored ? [['已忽略的银行流水（未计入调节）', money(ignored.totalAmount)]] : []),
    ['对账结果', isBalanced ? '平衡 ✓' : '不平衡 ✗'],
  ]
  // A pair lacking a cell would come out as an empty string, not undefined.
  return rows.map(([item = '', amount = '']) => ({ 项目: item, 金额: amount }))
}

export const exportReconciliation = (statement: ReconciliationStatement): Promise<void> =>
  exportToExcel(reconciliationRecords(statement), {
    fileName: buildExportFileName(`${title}_${statement.bankAccountName}`),
    sheetName: title,
    title,
    periodInfo: `对账期间: ${periodOf(statement)}`,
  })
