import { Worker } from 'node:worker_threads'
import { turns } from '../core/http/turns.ts'

const writer = new URL('text-pdf.mjs', import.meta.url)
const inTurn = turns(2)

/** A text on paper, its headings as Markdown marks them. */
export const textPdf = (text: string): Promise<Uint8Array<ArrayBuffer>> =>
  inTurn(
    () =>
      new Promise((done, failed) => {
        const worker = new Worker(writer, { workerData: text, execArgv: [] })
        worker.once('message', done)
        worker.once('error', failed)
      }),
  )
