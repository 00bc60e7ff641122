/*
 * Saves all invoices that match a query as a spreadsheet. `allInvoices` gathers them page by page,
 * `invoiceRecord` turns each into a row, and the number of rows goes back to `useWork` for its
 * message.
 */
import { buildExportFileName, exportToExcel } from '#client/core/files/export-table.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { businessVatInvoicesApi } from '#domain/banking/invoices/api.ts'
import {
  type BusinessVatInvoice,
  InvoiceDirectionLabels,
  InvoiceStatusLabels,
  InvoiceTypeShortLabels,
} from '#domain/banking/invoices/invoice.ts'
import type { InvoiceQuery } from './invoice-data.ts'
import { ratesOf } from './invoice-looks.tsx'

const mostAtOnce = 200

/** Every invoice that fits, however few of them are on the screen. */
async function allInvoices(query: InvoiceQuery): Promise<BusinessVatInvoice[]> {
  // Keyed by id, because an invoice added between two calls can shift the pages and bring the same
  // one twice.
  const found = new Map<string, BusinessVatInvoice>()
  for (let offset = 0; ; offset += mostAtOnce) {
    const { items, total } = await call(businessVatInvoicesApi.list, { query: { ...query, limit: mostAtOnce, offset } })
    for (const invoice of items) found.set(invoice.id, invoice)
    // With 450 invoices the offsets are 0, 200 and 400, and 400 + 50 reaches the total. The empty
    // page ends the loop too; otherwise a total above what is delivered would keep it running
    // forever.
    if (items.length === 0 || offset + items.length >= total) return [...found.values()]
  }
}

/** A number, so that a spreadsheet adds it up. */
const amountCell = (amount: string) => ({ value: Number(amount), type: Number, format: '0.00' }) as const

/**
 * Fields that may be missing become empty text, so no cell receives null.
 */
export const invoiceRecord = (invoice: BusinessVatInvoice) => ({
  发票方向: InvoiceDirectionLabels[invoice.direction],
  发票类型: InvoiceTypeShortLabels[invoice.invoice_type],
  发票标识: invoice.invoice_identifier,
  发票代码: invoice.invoice_code,
  发票号码: invoice.invoice_number,
  开票日期: invoice.issue_date,
  购方名称: invoice.buyer_name,
  购方税号: invoice.buyer_tax_number ?? '',
  销方名称: invoice.seller_name,
  销方税号: invoice.seller_tax_number ?? '',
  不含税金额: amountCell(invoice.amount_excl_tax),
  税额: amountCell(invoice.tax_amount),
  价税合计: amountCell(invoice.amount_incl_tax),
  税率: ratesOf(invoice),
  状态: InvoiceStatusLabels[invoice.status],
  关联凭证: invoice.has_entry ? '已关联' : '未关联',
  备注: invoice.remarks ?? '',
})

export function useInvoiceExport() {
  const save = async (query: InvoiceQuery) => {
    // All pages must arrive before a row is built, so a failed call leaves no partial file.
    const records = (await allInvoices(query)).map(invoiceRecord)
    const title = '增值税发票清单'
    await exportToExcel(records, { fileName: buildExportFileName(title), sheetName: '发票清单', title })
    return records.length
  }
  return useWork(save, {
    action: '导出',
    done: '导出成功',
    more: (count) => `已导出 ${count} 条发票记录`,
  })
}
