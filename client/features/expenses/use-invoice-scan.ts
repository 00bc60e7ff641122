/*
 * Takes an invoice from the picked file to a filled-in expense line. The file is first kept on the
 * device and noted as waiting on its line, then uploaded, exchanged for its stored address and
 * given to recognition, whose reply may prefill the line. What could not be sent is tried again
 * when the connection returns, when the page mounts online, or when saving asks for it. The lines
 * belong to the caller and change only through its two callbacks.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { reportError, showSuccess, showWarning } from '#client/core/errors/report.ts'
import { uploadFile } from '#client/core/files/upload.ts'
import { dropFile, keepFile, keptFile } from '#client/core/kept-files.ts'
import { probeConnection, useIsOnline } from '#client/core/offline/connection.ts'
import { isOutOfReach } from '#client/core/offline/send.ts'
import type { AgentChatReply } from '#domain/agent/api.ts'
import type { StoredFile } from '#domain/files.ts'
import { applyInvoiceRecognition, type DraftClaimItem, type WaitingFile } from './draft-items.ts'
import { recognizeExpenseInvoice } from './expenses.ts'

type Changes = (line: DraftClaimItem) => DraftClaimItem

export const readableInvoices = 'image/*,application/pdf,text/xml,.xml'

/** A chooser offers other files too, once somebody asks it for all. */
const isInvoiceFile = ({ type, name }: File): boolean =>
  type.startsWith('image/') || /\.(pdf|xml|jpe?g|png|heic|heif|webp)$/i.test(name)

/** What people read of the outcome. */
const usualWords = {
  tellRead: (_: AgentChatReply): void => showSuccess('发票识别完成'),
  tellUnread: ({ answer }: AgentChatReply): void =>
    showWarning('发票已添加为附件，内容未能识别', { description: answer.replace(/\n+/g, ''), duration: 10_000 }),
  tellFailure: (error: unknown): void => reportError(error, { action: '发票识别' }),
}
export type ScanWords = typeof usualWords

interface ScannedClaim {
  /** As they are on the screen. */
  lines: readonly DraftClaimItem[]
  change: (key: string, changes: Changes) => void
  /** For what came later, and belongs to whichever lines know of it. */
  changeEach: (changes: Changes) => void
  words?: ScanWords
}

/**
 * Keeps an invoice with its line until the service has it, and has it read then. Without a connection it waits, also
 * when the page ends meanwhile.
 */
export function useInvoiceScan({ lines, change, changeEach, words = usualWords }: ScannedClaim) {
  /** How much of each has arrived, in percent. */
  const [sent, setSent] = useState<Readonly<Record<string, number>>>({})
  const [reading, setReading] = useState<string | null>(null)
  // A ref, not state, because two sends may begin before the next render and the second has to see
  // the first at once.
  const underway = useRef(new Set<string>())
  // Uploads outlive the render that began them. They read the lines here, as those in their
  // closure may be out of date.
  const latest = useRef(lines)
  useEffect(() => {
    latest.current = lines
  }, [lines])
  const isOnline = useIsOnline()

  const note = (id: string, share: number) => setSent((all) => ({ ...all, [id]: share * 100 }))
  // Gives back the very same object if the line does not wait for this file; upload compares by
  // identity to tell.
  const without = (id: string): Changes => {
    const others = ({ waiting }: DraftClaimItem) => waiting.filter((one) => one.id !== id)
    return (line) => (line.waiting.some((one) => one.id === id) ? { ...line, waiting: others(line) } : line)
  }

  async function upload({ id }: WaitingFile, isLate: boolean): Promise<StoredFile | undefined> {
    const file = await keptFile(id)
    if (!file) {
      // Without its file the entry could never be sent, and isWaiting would hold up the claim for
      // good.
      changeEach(without(id))
      showWarning('有一张发票照片已不在本机', { description: '请重新拍摄后添加到费用中。' })
      return undefined
    }
    try {
      const stored = await uploadFile(file, undefined, undefined, (share) => note(id, share))
      const { url, name } = stored
      changeEach((line) => {
        const left = without(id)(line)
        // A line that stopped waiting for the file while it was uploading does not get it after
        // all.
        if (left === line) return line
        return { ...left, files: [...line.files.filter((one) => one.url !== url), { url, name }] }
      })
      // The device's copy goes only after the upload has succeeded; after a failure it is still
      // there for the next try.
      void dropFile(id)
      return stored
    } catch (error) {
      if (isOutOfReach(error)) void probeConnection()
      // A late try that finds no connection fails silently, as nobody asked for it just then and
      // the file simply goes on waiting.
      if (!isLate || !isOutOfReach(error)) reportError(error, { action: '上传发票' })
      return undefined
    }
  }

  async function read(key: string, { url, mimeType }: StoredFile): Promise<void> {
    setReading(key)
    try {
      const reply = await recognizeExpenseInvoice({ file_url: url, mime_type: mimeType })
      if (reply.prefilled_item) {
        changeEach((line) =>
          line.files.some((file) => file.url === url) ? applyInvoiceRecognition(line, reply) : line,
        )
        words.tellRead(reply)
      } else words.tellUnread(reply)
    } catch (error) {
      words.tellFailure(error)
    } finally {
      setReading(null)
    }
  }

  async function send(key: string, file: WaitingFile, isLate = false): Promise<void> {
    // Keeps a file from being uploaded twice, for instance when retry is pressed while sendWaiting
    // is already at it.
    if (underway.current.has(file.id)) return
    underway.current.add(file.id)
    // Even 0 counts: having an entry in sent is what marks a file as on its way. Later shares
    // become percent, 0.42 giving 42.
    note(file.id, 0)
    const stored = await upload(file, isLate)
    underway.current.delete(file.id)
    setSent(({ [file.id]: _, ...others }) => others)
    // What somebody has typed while it waited stands.
    const isTyped = latest.current.some((line) => line.key === key && line.amount !== '')
    // A late invoice for a line whose amount already reads 88 is attached but not recognized,
    // since the reading could overwrite it. One scanned just now is read in either case.
    if (stored && !(isLate && isTyped)) await read(key, stored)
  }

  /** One after the other: the line may be thin. */
  async function sendWaiting(): Promise<void> {
    for (const { key, waiting } of latest.current) for (const file of waiting) await send(key, file, true)
  }
  // An effect event sees the current functions without being a dependency, so the effect below
  // runs on mount and when isOnline changes, not on each render.
  const sendOnReturn = useEffectEvent(() => void sendWaiting())
  useEffect(() => {
    if (isOnline) sendOnReturn()
  }, [isOnline])

  const isOnItsWay = ({ id }: WaitingFile) => id in sent
  return {
    async scan(key: string, picked: File): Promise<void> {
      if (!isInvoiceFile(picked)) return showWarning('不支持的文件格式', { description: '请选择照片、PDF 或 XML 发票' })
      const file = { id: crypto.randomUUID(), name: picked.name }
      // Kept before the line names it; the other way round, a line could wait for a file the
      // device does not have.
      await keepFile(file.id, picked)
      change(key, (line) => ({ ...line, waiting: [...line.waiting, file] }))
      return send(key, file)
    },
    retry: (key: string, file: WaitingFile) => send(key, file),
    forget(key: string, { id }: WaitingFile): void {
      change(key, without(id))
    },
    /** Whether the claim has to wait for invoices; if so, they are sent once more. */
    isWaiting(): boolean {
      // Counts invoices, not lines: two lines with one and two waiting make 3.
      const count = lines.reduce((sum, { waiting }) => sum + waiting.length, 0)
      if (count === 0) return false
      void sendWaiting()
      showWarning(`还有 ${count} 张发票没有上传`, { description: '联网后会自动上传，全部上传后即可保存报销单。' })
      return true
    },
    /** In percent; undefined while it waits. */
    sentOf: ({ id }: WaitingFile): number | undefined => sent[id],
    isUploading: Object.keys(sent).length > 0,
    isReading: reading !== null,
    stateOf(key: string): string | undefined {
      // Uploading comes before reading, so a line that has a second invoice on its way while the
      // first is read says it is uploading.
      if (lines.some((line) => line.key === key && line.waiting.some(isOnItsWay))) return '正在上传'
      return reading === key ? '正在识别' : undefined
    },
  }
}
export type InvoiceScan = ReturnType<typeof useInvoiceScan>
