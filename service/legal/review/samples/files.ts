/*
 * Turns sample contracts into files as a person would upload them. The texts are read once, when
 * the module loads, and contractFile picks a writer by format and wraps its bytes in a File with a
 * matching name and type. The Word file and the Chinese text encoding are built by hand here,
 * while the PDF comes from the program's own writer.
 */
import { readFileSync } from 'node:fs'
import { strToU8, zipSync } from 'fflate'
import { textPdf } from '../../../file-formats/index.ts'

/**
 * Resolved against this module, so the working directory doesn't matter. Each text has to begin
 * with its title directly after the separator, because the first line becomes the file name.
 */
export const contractTexts = readFileSync(new URL('contracts.txt', import.meta.url), 'utf8').split('=====\n')

/** Browsers and Node read this encoding and don't write it, so its table is turned around. */
function gb18030(text: string): Uint8Array<ArrayBuffer> {
  // Decodes every pair of lead and trail bytes once and keeps the way back from sign to bytes.
  // Four-byte codes aren't covered.
  const decoder = new TextDecoder('gb18030')
  const codes = new Map<string, number[]>()
  for (let lead = 0x81; lead < 0xff; lead++) {
    for (let trail = 0x40; trail < 0xff; trail++) codes.set(decoder.decode(Uint8Array.of(lead, trail)), [lead, trail])
  }
  // ASCII keeps its single byte. A sign that isn't in the table is dropped without an error, so
  // the samples should keep to signs with a two-byte code.
  return Uint8Array.from([...text].flatMap((sign) => (sign < '\x80' ? [sign.charCodeAt(0)] : (codes.get(sign) ?? []))))
}

/**
 * Writes the three parts a reader needs to find the text: the content types, the relation that
 * points to the main document, and the document with one paragraph per line.
 */
function docx(text: string): Uint8Array<ArrayBuffer> {
  const relations = 'http://schemas.openxmlformats.org/package/2006/relationships'
  const word = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main'
  const paragraphs = text.split('\n').map((line) => `<w:p><w:r><w:t>${line}</w:t></w:r></w:p>`)
  const main = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml'
  return new Uint8Array(
    zipSync({
      '[Content_Types].xml': strToU8(
        `<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Override PartName="/word/document.xml" ContentType="${main}"/></Types>`,
      ),
      '_rels/.rels': strToU8(
        `<Relationships xmlns="${relations}"><Relationship Id="r" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument" Target="word/document.xml"/></Relationships>`,
      ),
      'word/document.xml': strToU8(
        `<w:document xmlns:w="${word}"><w:body>${paragraphs.join('')}</w:body></w:document>`,
      ),
    }),
  )
}

const formats = {
  pdf: { type: 'application/pdf', write: (text: string) => textPdf(text, {}) },
  docx: { type: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document', write: docx },
  txt: { type: 'text/plain', write: gb18030 },
}
export type ContractFormat = keyof typeof formats

/** The same words as people send them: a PDF, a Word file, or a text saved on a Chinese Windows. */
export async function contractFile(text: string, format: ContractFormat): Promise<File> {
  const { type, write } = formats[format]
  // await accepts plain bytes as well as a promise, so writers of both sorts fit into the table.
  return new File([await write(text)], `${text.split('\n')[0]}.${format}`, { type })
}
