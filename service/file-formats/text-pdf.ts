import { Worker } from 'node:worker_threads'
import { fairTurns, type Whose } from '../core/turns.ts'

const writer = new URL('text-pdf.mjs', import.meta.url)
const inTurn = fairTurns({ atOnce: 3, perPerson: 1, perCompany: 2 })

/** A text on paper, its headings as Markdown marks them. */
export const textPdf = (text: string, whose: Whose): Promise<Uint8Array<ArrayBuffer>> =>
  inTurn(
    whose,
    () =>
      new Promise((done, failed) => {
        const worker = new Worker(writer, { workerData: text, execArgv: [] })
        worker.once('message', done)
        worker.once('error', failed)
      }),
  )
