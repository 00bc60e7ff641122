import { buildExportFileName, exportToExcel } from '#client/core/files/export-table.ts'
import { momentText } from '#client/ui/moment.tsx'
import type { BankTransaction } from '#domain/banking/lines/api.ts'
import type { BankLineTexts } from './bank-line-texts.ts'

const title = '待匹配流水'

/** `scope` names the account, or all of them. */
export const exportLines = (lines: readonly BankTransaction[], scope: string, texts: BankLineTexts): Promise<void> =>
  exportToExcel(
    lines.map((line) => ({
      交易日期: texts.day(line),
      银行账户: texts.account(line),
      交易类型: line.transaction_type === 'credit' ? '收款' : '付款',
      金额: texts.amount(line),
      交易对手: line.counterparty || '-',
      摘要: line.description || '-',
      匹配状态: line.status === 'unmatched' ? '未匹配' : '已匹配',
      备注: line.notes || '-',
    })),
    {
      fileName: buildExportFileName(`${title}_${scope}`),
      sheetName: title,
      title: `${title} - ${scope}`,
      periodInfo: `导出时间: ${momentText(new Date(), 'time')}`,
    },
  )
