import { fork } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { beginningOf } from '#domain/text.ts'
import { turns } from '../../core/turns.ts'
import { readElectronicInvoice } from './electronic-invoice.ts'

/** What a document says, or shows as data addresses, or in a sentence why nobody can read it. */
export type Contents = { text: string } | { pictures: string[] } | { problem: string }

const reader = fileURLToPath(new URL('reader.mjs', import.meta.url))
const heap = 400
const inTurn = turns(2)
/** Some thirty pages. */
const longestText = 40_000

/** Reads a stored document in a process of its own, with as much time and memory as a decent one needs. */
export async function readDocument(path: string, type: string, patience = 20_000): Promise<Contents> {
  const contents = await inTurn(() => unpack(path, type, patience))
  if (!('text' in contents)) return contents
  return { text: shortened(/\bxml$/.test(type) ? invoiceIn(contents.text) : contents.text, longestText) }
}

/** Whoever reads the rest hears that there was more. */
export const shortened = (text: string, longest: number): string =>
  text.length > longest ? `${beginningOf(text, longest)}\n（内容过长，以下部分未读取）` : text

const unpack = (path: string, type: string, patience: number): Promise<Contents> =>
  new Promise((done, failed) => {
    const child = fork(reader, [String(patience)], {
      // It gets none of the service's secrets.
      env: {},
      execArgv: [`--max-old-space-size=${heap}`],
      stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
    })
    child.once('message', (contents) => {
      done(contents as Contents)
      child.disconnect()
    })
    child.once('error', failed)
    child.once('exit', () => done({ problem: '文件过大或已损坏，无法读取，请拆分或重新导出后上传' }))
    // Where it has ended before, that is told by its end.
    child.send({ path, type }, () => {})
  })

/** An electronic invoice is read field by field; any other XML stays what it is. */
function invoiceIn(xml: string): string {
  try {
    const invoice = readElectronicInvoice(xml)
    return invoice ? JSON.stringify(invoice) : xml
  } catch {
    return xml
  }
}
