/*
 * Adds a page to the given PDF and draws a table of two columns on it, with places below for a
 * signature, a date and the postal receipt. Five rows are filled from the letter and the sender,
 * and five stay blank for writing by hand. What stands below the table is placed by the number of
 * rows, so it moves down when a row is added.
 */
import type { jsPDF } from 'jspdf'
import { momentText } from '#client/ui/moment.tsx'
import { DeliveryMethodLabels } from '#domain/legal/letters/kinds.ts'
import type { LetterValues } from './letter-form.ts'

/* In millimetres. */
const [left, tableTop, rowHeight] = [20, 36, 12]
/**
 * The columns touch: 20 + 45 = 65, where the value begins, and 65 + 105 puts the right edge at
 * 170.
 */
const [labelWidth, valueLeft, valueWidth] = [45, 65, 105]

interface Sender {
  name: string
  today: string
}

const rowsOf = (letter: LetterValues, { name }: Sender): [label: string, value: string][] => [
  ['发件人', name],
  ['收件人（债务方）', letter.debtor_name],
  ['收件人地址', letter.debtor_address],
  ['催款函序号', `第 ${letter.letter_number} 封`],
  ['送达方式', DeliveryMethodLabels[letter.delivery_method]],
  ...['快递单号 / 凭证编号', '邮寄日期', '签收日期', '签收人姓名', '备注'].map((label): [string, string] => [
    label,
    '',
  ]),
]

/** A sheet that the sender fills in and keeps: it proves on which day the demand arrived. */
export function drawDeliveryRecord(pdf: jsPDF, letter: LetterValues, sender: Sender): void {
  pdf.addPage()
  pdf.setFontSize(14)
  pdf.text('送达记录表', 105, 20, { align: 'center' })
  pdf.setFontSize(9)
  pdf.text('（请妥善保存本页，可作为诉讼时效中断证据）', 105, 28, { align: 'center' })
  pdf.setDrawColor(180, 180, 180)
  pdf.setLineWidth(0.2)
  const rows = rowsOf(letter, sender)
  for (const [place, [label, value]] of rows.entries()) {
    const top = tableTop + place * rowHeight
    pdf.rect(left, top, labelWidth, rowHeight)
    pdf.rect(valueLeft, top, valueWidth, rowHeight)
    pdf.text(label, left + 2, top + 7.5)
    // The text is measured in the current font size, so that must be set first. The 4 leaves 2 mm
    // free at either side, and whatever goes beyond two lines is cut off.
    const lines: string[] = pdf.splitTextToSize(value, valueWidth - 4).slice(0, 2)
    pdf.text(lines, valueLeft + 2, top + (lines.length > 1 ? 5 : 7.5))
  }
  // Ten rows end at 36 + 120 = 156, so this is 166.
  const below = tableTop + rows.length * rowHeight + 10
  pdf.text('发件人（盖章/签字）：_____________________', left, below)
  pdf.text(`日期：${momentText(sender.today, 'writtenDay')}`, left, below + 10)
  pdf.text('EMS 回执粘贴处（如使用挂号信）', left, below + 24)
  pdf.rect(left, below + 28, 150, 35)
}
