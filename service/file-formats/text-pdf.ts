/*
 * Makes a PDF of a text with a worker for each, which answers twice: characters bring back their
 * widths, then the pages laid out here with them bring back the finished bytes.
 */
import { once } from 'node:events'
import { Worker } from 'node:worker_threads'
import { pagesOf } from '#domain/paper/layout.ts'
import { fairTurns, type Whose } from '../core/fair-turns.ts'

const writer = new URL('text-pdf.mjs', import.meta.url)
const inTurn = fairTurns('papers', { atOnce: 3, perPerson: 1, perCompany: 2 })

/** A text on paper, its headings as Markdown marks them. */
export const textPdf = (text: string, whose: Whose): Promise<Uint8Array<ArrayBuffer>> =>
  inTurn(whose, async () => {
    const worker = new Worker(writer, { execArgv: [] })
    try {
      worker.postMessage([...new Set(text)])
      const [widths]: Map<string, number>[] = await once(worker, 'message')
      worker.postMessage(pagesOf(text, (character) => widths?.get(character) ?? 1))
      const [paper] = await once(worker, 'message')
      return paper
    } finally {
      // Runs after a failure too, so the thread ends before its turn does.
      await worker.terminate()
    }
  })
