import { useState } from 'react'
import { reportError, showSuccess, showWarning } from '#client/core/errors/report.ts'
import { uploadFile } from '#client/core/files/upload.ts'
import type { StoredFile } from '#domain/files.ts'
import { applyInvoiceRecognition, type DraftClaimItem } from './draft-items.ts'
import { recognizeExpenseInvoice } from './expenses.ts'

type Change = (key: string, changes: (line: DraftClaimItem) => DraftClaimItem) => void

/**
 * Keeps an invoice with its line as soon as it is uploaded, and has it read then. That may take a minute, in which the
 * line can change or go, so both come to it by its key.
 */
export function useInvoiceScan(change: Change) {
  const [uploading, setUploading] = useState<readonly string[]>([])
  const [reading, setReading] = useState<string | null>(null)

  async function upload(key: string, file: File): Promise<StoredFile | undefined> {
    setUploading((keys) => [...keys, key])
    try {
      const stored = await uploadFile(file)
      const { url, name } = stored
      change(key, (line) => ({ ...line, files: [...line.files.filter((one) => one.url !== url), { url, name }] }))
      return stored
    } catch (error) {
      reportError(error, { action: '上传发票' })
      return undefined
    } finally {
      setUploading((keys) => keys.filter((other) => other !== key))
    }
  }

  async function scan(key: string, file: File): Promise<void> {
    const stored = await upload(key, file)
    if (!stored) return
    setReading(key)
    try {
      const reply = await recognizeExpenseInvoice({ file_url: stored.url, mime_type: stored.mimeType })
      if (reply.prefilled_item) {
        change(key, (line) => applyInvoiceRecognition(line, reply))
        showSuccess('发票识别完成')
      } else
        showWarning('发票已添加为附件，内容未能识别', {
          description: reply.answer.replace(/\n+/g, ''),
          duration: 10_000,
        })
    } catch (error) {
      reportError(error, { action: '发票识别' })
    } finally {
      setReading(null)
    }
  }

  return {
    scan,
    /** Without its file a claim would be saved too early. */
    isUploading: uploading.length > 0,
    isReading: reading !== null,
    stateOf: (key: string): string | undefined =>
      uploading.includes(key) ? '正在上传' : reading === key ? '正在识别' : undefined,
  }
}
export type InvoiceScan = ReturnType<typeof useInvoiceScan>
