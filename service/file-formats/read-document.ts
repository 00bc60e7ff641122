import { beginningOf } from '#domain/text.ts'
import type { Whose } from '../core/fair-turns.ts'
import { readElectronicInvoice } from './electronic-invoice.ts'
import { inOwnProcess } from './in-own-process.ts'

/** What a document says, or shows as data addresses, or in a sentence why nobody can read it. */
export type Contents = { text: string } | { pictures: string[] } | { problem: string }

/** Some thirty pages. */
const longestText = 40_000

export async function readDocument(path: string, type: string, whose: Whose, patience?: number): Promise<Contents> {
  const contents = await inOwnProcess<Contents>({ path, type }, whose, patience)
  if (!('text' in contents)) return contents
  return { text: shortened(/\bxml$/.test(type) ? invoiceIn(contents.text) : contents.text, longestText) }
}

/** A scanned page is a picture. */
export type DocumentPage = { text: string } | { picture: string }

export interface WholeDocument {
  pages: DocumentPage[]
  /** More than there are pages here where the rest was too much to read. */
  count: number
}

/** All of a long document, for those who mustn't overlook its last page. */
export const readWhole = (path: string, type: string, whose: Whose): Promise<WholeDocument | { problem: string }> =>
  inOwnProcess<WholeDocument>({ path, type, isWhole: true }, whose, 90_000)

/** Whoever reads the rest hears that there was more. */
export const shortened = (text: string, longest: number): string =>
  text.length > longest ? `${beginningOf(text, longest)}\n（内容过长，以下部分未读取）` : text

/** An electronic invoice is read field by field; any other XML stays what it is. */
function invoiceIn(xml: string): string {
  try {
    const invoice = readElectronicInvoice(xml)
    return invoice ? JSON.stringify(invoice) : xml
  } catch {
    return xml
  }
}
