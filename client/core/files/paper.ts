import type { jsPDF } from 'jspdf'
import { pagesOf } from '#domain/paper/layout.ts'
import type { CharacterWidth } from '#domain/paper/lines.ts'
import { savePdf } from './export-table.ts'

/** How wide the document's own font writes each character. */
export function widthsIn(pdf: jsPDF): CharacterWidth {
  const known = new Map<string, number>()
  return (character) => {
    const width = known.get(character) ?? pdf.getStringUnitWidth(character)
    known.set(character, width)
    return width
  }
}

/** Writes a text from the top of the present page on, over as many as it needs. */
export function drawText(pdf: jsPDF, text: string): void {
  for (const [index, page] of pagesOf(text, widthsIn(pdf)).entries()) {
    if (index > 0) pdf.addPage()
    for (const { text: line, x, y, size, spacing, isBold } of page) {
      pdf.setFontSize(size)
      pdf.setLineWidth(size / 100)
      pdf.text(line, x, y, { charSpace: spacing, renderingMode: isBold ? 'fillThenStroke' : 'fill' })
    }
  }
}

/** A text as a PDF of its own, such as a contract to sign. */
export const saveTextPdf = (fileName: string, text: string): Promise<void> =>
  savePdf(fileName, 'portrait', (pdf) => drawText(pdf, text))
