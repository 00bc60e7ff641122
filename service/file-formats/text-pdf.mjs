/*
 * A thread of its own: taking in a font with all Chinese characters would hold up every other request. It is plain
 * JavaScript, because compiling the library on the way in would take longer than the writing.
 */
import { readFileSync } from 'node:fs'
import { parentPort, workerData } from 'node:worker_threads'
import { gunzipSync } from 'node:zlib'
import { jsPDF } from 'jspdf'

const font = new URL('../../assets/font/noto-sans-sc.ttf.gz', import.meta.url)

/* In millimetres. */
const [left, top, width, bottom] = [22, 24, 166, 270]

const pdf = new jsPDF({ unit: 'mm', format: 'a4' })
pdf.addFileToVFS('text.ttf', gunzipSync(readFileSync(font)).toString('latin1'))
pdf.addFont('text.ttf', 'text', 'normal')
pdf.setFont('text')

/** Headings as Markdown marks them; the title stands in the middle. */
const looks = [
  { mark: /^#\s+/, size: 16, line: 9, isTitle: true },
  { mark: /^#{2,6}\s+/, size: 12, line: 8 },
  { mark: /^/, size: 10.5, line: 6 },
]

let y = top
for (const paragraph of workerData.split('\n')) {
  const { mark, size, line, isTitle } = looks.find((look) => look.mark.test(paragraph))
  pdf.setFontSize(size)
  for (const text of pdf.splitTextToSize(paragraph.replace(mark, '').replaceAll('**', '') || ' ', width)) {
    if (y + line > bottom) {
      pdf.addPage()
      y = top
    }
    if (isTitle) pdf.text(text, left + width / 2, y, { align: 'center' })
    else pdf.text(text, left, y)
    y += line
  }
}
const pages = pdf.getNumberOfPages()
pdf.setFontSize(9)
for (let page = 1; page <= pages; page++) {
  pdf.setPage(page)
  pdf.text(`第 ${page} 页，共 ${pages} 页`, left + width / 2, 284, { align: 'center' })
}
parentPort.postMessage(new Uint8Array(pdf.output('arraybuffer')))
