/*
 * A thread of its own: taking in a font with all Chinese characters would hold up every other request. It is plain
 * JavaScript, because compiling the library on the way in would take longer than the writing. So it is asked twice: for
 * the width of each character, and then to draw the lines that were made with them.
 */
import { readFileSync } from 'node:fs'
import { parentPort } from 'node:worker_threads'
import { gunzipSync } from 'node:zlib'
import { jsPDF } from 'jspdf'

const font = new URL('../../assets/font/noto-sans-sc.ttf.gz', import.meta.url)

const pdf = new jsPDF({ unit: 'mm', format: 'a4' })
pdf.addFileToVFS('text.ttf', gunzipSync(readFileSync(font)).toString('latin1'))
pdf.addFont('text.ttf', 'text', 'normal')
pdf.setFont('text')

parentPort.once('message', (characters) => {
  parentPort.once('message', (pages) => parentPort.postMessage(drawn(pages)))
  parentPort.postMessage(new Map(characters.map((character) => [character, pdf.getStringUnitWidth(character)])))
})

function drawn(pages) {
  for (const [index, page] of pages.entries()) {
    if (index > 0) pdf.addPage()
    for (const { text, x, y, size, spacing, isBold } of page) {
      pdf.setFontSize(size)
      pdf.setLineWidth(size / 100)
      pdf.text(text, x, y, { charSpace: spacing, renderingMode: isBold ? 'fillThenStroke' : 'fill' })
    }
    pdf.setFontSize(9)
    pdf.text(`第 ${index + 1} 页，共 ${pages.length} 页`, 105, 285, { align: 'center', renderingMode: 'fill' })
  }
  return new Uint8Array(pdf.output('arraybuffer'))
}
