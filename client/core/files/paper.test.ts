/*
 * Writes a PDF with the real font and library, catching the file in place of the download, and
 * reads it back with pdf.js.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { expect, it, vi } from 'vitest'
import { saveTextPdf } from './paper.ts'

const saved: Blob[] = []
vi.mock('./download.ts', () => ({ downloadBlob: (blob: Blob) => saved.push(blob) }))
const font = readFileSync(createRequire(import.meta.url).resolve('../../../assets/font/noto-sans-sc.ttf.gz'))

it('writes a text on as many pages as it needs, and no file without its font', async () => {
  // The failure has to come first: a font once loaded is kept, and would not be fetched again.
  vi.stubGlobal('fetch', async () => new Response(null, { status: 503 }))
  await expect(saveTextPdf('催款函', '# 催款函')).rejects.toThrow('PDF 导出失败')
  expect(saved).toEqual([])

  vi.stubGlobal('fetch', async () => new Response(font))
  await saveTextPdf('催款函', `# 催款函\n${'请于七日内付款。\n'.repeat(60)}\n\t杭州禾木家居贸易有限公司`)
  const pdf = await getDocument({ data: new Uint8Array((await saved[0]?.arrayBuffer()) ?? []), verbosity: 0 }).promise
  // The company's name ends the text, so it must stand on the second page, before the foot, which
  // is drawn last.
  const { items } = await (await pdf.getPage(2)).getTextContent()
  expect(pdf.numPages).toBe(2)
  expect(items.map((item) => ('str' in item ? item.str : '')).join('')).toMatch(/杭州禾木.*第 2 页 \/ 共 2 页/)
})
