import { useState } from 'react'
import { reportError, showSuccess, showWarning } from '#client/core/errors/report.ts'
import { uploadFile } from '#client/core/files/upload.ts'
import type { AgentChatReply } from '#domain/agent/api.ts'
import type { StoredFile } from '#domain/files.ts'
import { applyInvoiceRecognition, type DraftClaimItem } from './draft-items.ts'
import { recognizeExpenseInvoice } from './expenses.ts'

type Change = (key: string, changes: (line: DraftClaimItem) => DraftClaimItem) => void

export const readableInvoices = 'image/*,application/pdf,text/xml,.xml'

/** A chooser offers other files too, once somebody asks it for all. */
const isInvoiceFile = ({ type, name }: File): boolean =>
  type.startsWith('image/') || /\.(pdf|xml|jpe?g|png|heic|heif|webp)$/i.test(name)

/** An invoice on its way, or one that didn't arrive. */
export interface SentInvoice {
  id: string
  /** The line that it belongs to. */
  line: string
  file: File
  /** In percent. */
  sent: number
  hasFailed: boolean
}

/** What people read of the outcome. */
const usualWords = {
  tellRead: (_: AgentChatReply): void => showSuccess('发票识别完成'),
  tellUnread: ({ answer }: AgentChatReply): void =>
    showWarning('发票已添加为附件，内容未能识别', { description: answer.replace(/\n+/g, ''), duration: 10_000 }),
  tellFailure: (error: unknown): void => reportError(error, { action: '发票识别' }),
}
export type ScanWords = typeof usualWords

/**
 * Keeps an invoice with its line as soon as it is uploaded, and has it read then. That may take a minute, in which the
 * line can change or go, so both come to it by its key.
 */
export function useInvoiceScan(change: Change, { tellRead, tellUnread, tellFailure }: ScanWords = usualWords) {
  const [invoices, setInvoices] = useState<readonly SentInvoice[]>([])
  const [reading, setReading] = useState<string | null>(null)
  const note = (id: string, facts: Partial<SentInvoice>) =>
    setInvoices((all) => all.map((one) => (one.id === id ? { ...one, ...facts } : one)))
  const forget = ({ id }: SentInvoice) => setInvoices((all) => all.filter((one) => one.id !== id))

  async function upload(invoice: SentInvoice): Promise<StoredFile | undefined> {
    const { id, line, file } = invoice
    try {
      const stored = await uploadFile(file, undefined, undefined, (share) => note(id, { sent: share * 100 }))
      const { url, name } = stored
      change(line, (item) => ({ ...item, files: [...item.files.filter((one) => one.url !== url), { url, name }] }))
      forget(invoice)
      return stored
    } catch (error) {
      note(id, { hasFailed: true })
      reportError(error, { action: '上传发票' })
      return undefined
    }
  }

  async function send(invoice: SentInvoice): Promise<void> {
    const stored = await upload(invoice)
    if (!stored) return
    const { line } = invoice
    setReading(line)
    try {
      const reply = await recognizeExpenseInvoice({ file_url: stored.url, mime_type: stored.mimeType })
      if (reply.prefilled_item) {
        change(line, (item) => applyInvoiceRecognition(item, reply))
        tellRead(reply)
      } else tellUnread(reply)
    } catch (error) {
      tellFailure(error)
    } finally {
      setReading(null)
    }
  }

  const isOnItsWay = ({ hasFailed }: SentInvoice) => !hasFailed
  return {
    async scan(line: string, file: File): Promise<void> {
      if (!isInvoiceFile(file)) return showWarning('不支持的文件格式', { description: '请选择照片、PDF 或 XML 发票' })
      const invoice = { id: crypto.randomUUID(), line, file, sent: 0, hasFailed: false }
      setInvoices((all) => [...all, invoice])
      return send(invoice)
    },
    retry(invoice: SentInvoice): Promise<void> {
      note(invoice.id, { sent: 0, hasFailed: false })
      return send(invoice)
    },
    forget,
    invoices,
    /** Without its file a claim would be saved too early. */
    isUploading: invoices.some(isOnItsWay),
    isReading: reading !== null,
    stateOf: (key: string): string | undefined =>
      invoices.some((invoice) => invoice.line === key && isOnItsWay(invoice))
        ? '正在上传'
        : reading === key
          ? '正在识别'
          : undefined,
  }
}
export type InvoiceScan = ReturnType<typeof useInvoiceScan>
