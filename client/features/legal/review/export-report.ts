/*
 * Draws a finished contract review as a PDF and saves it. A Report holds the pen's height on the
 * page, and each section starts where the last one left it, so the order of calls in draw is the
 * order on paper. Text is broken into lines here, for paragraphs and table cells alike, by letter
 * widths measured from the PDF itself. Tables go through autoTable, which reports back where it
 * ended.
 */
import type { jsPDF } from 'jspdf'
import type { CellInput, UserOptions } from 'jspdf-autotable'
import { labelAigcPdf } from '#client/core/aigc-label.ts'
import { savePdf } from '#client/core/files/export-table.ts'
import { widthsIn } from '#client/core/files/paper.ts'
import { AI_DISCLAIMER_FILE } from '#domain/ai/labels.ts'
import {
  localizeClauseMarkers,
  ReviewClauseTypeLabels,
  ReviewContractTypeLabels,
  ReviewPerspectiveLabels,
  RiskLevelLabels,
} from '#domain/legal/review/catalogues.ts'
import type { ContractReview } from '#domain/legal/review/records.ts'
import { reportFileName, reviewTime } from '#domain/legal/review/texts.ts'
import { labelOf } from '#domain/options.ts'
import { type CharacterWidth, linesOf } from '#domain/paper/lines.ts'

/* In millimetres, and points for letters. */
const [margin, width, bottom] = [20, 170, 277]
const sizes = { title: 18, heading: 14, subheading: 12, body: 10, small: 8 } as const
/**
 * Given to autoTable as cell padding and also taken off the room for text in #cell; the two must
 * agree, or lines would be broken for the wrong width.
 */
const padding = 2

/**
 * The names red, yellow and green match the levels of a review, so a level can be used as a colour
 * directly.
 */
const colours = { primary: '#2563eb', red: '#dc2626', yellow: '#f59e0b', green: '#16a34a', black: '#000000' } as const
type Colour = keyof typeof colours

interface Column {
  title: string
  width: number
}
interface Cell {
  text: string
  colour?: Colour | undefined
}

const longestQuote = 80
/**
 * A text of 80 characters stays whole; one of 81 is cut to 80 and gets three dots.
 */
const shortened = (text: string) => (text.length > longestQuote ? `${text.slice(0, longestQuote)}...` : text)

const algorithmName = 'ZELM财税智能辅助生成合成算法'
const importances: Record<string, Cell> = {
  high: { text: '重要', colour: 'red' },
  medium: { text: '建议', colour: 'yellow' },
  low: { text: '可选' },
}

/** Goes down the paper, and on to the next one where a section finds no room. */
class Report {
  readonly #widthOf: CharacterWidth
  /**
   * Height of the next line in millimetres from the top. #write leaves it alone, so whoever writes
   * has to move it on.
   */
  y = 40

  constructor(
    readonly pdf: jsPDF,
    readonly autoTable: (pdf: jsPDF, options: UserOptions) => void,
  ) {
    this.#widthOf = widthsIn(pdf)
    // Sets the distance of lines within table cells. At 10 points that is about 4.8 mm, close to
    // the step of 5 that paragraphs uses.
    pdf.setLineHeightFactor(1.35)
  }

  /**
   * Bold is made by tracing the letters' outline, so no bold font is needed. That is why the draw
   * colour follows the text colour and the stroke grows with the size: 18 points give 0.18 mm.
   */
  #write(text: string, x: number, size: number, colour: Colour, isBold = false, align: 'left' | 'center' = 'left') {
    this.pdf.setFontSize(size)
    this.pdf.setTextColor(colours[colour])
    this.pdf.setDrawColor(colours[colour])
    this.pdf.setLineWidth(size / 100)
    this.pdf.text(text, x, this.y, { align, renderingMode: isBold ? 'fillThenStroke' : 'fill' })
  }

  /**
   * With 30 needed, a height of 247 still fits, as it ends exactly at 277, while 248 starts a new
   * page at the top margin.
   */
  #makeRoom(needed: number) {
    if (this.y + needed <= bottom) return
    this.pdf.addPage()
    this.y = margin
  }

  /**
   * Places its two lines at fixed heights and leaves the pen at 40, so it has to come before the
   * other sections.
   */
  head() {
    this.y = 20
    this.#write('合同审查报告', margin + width / 2, sizes.title, 'primary', true, 'center')
    this.y = 26
    this.#write('Contract Review Report', margin + width / 2, sizes.subheading, 'primary', false, 'center')
    this.y = 40
  }

  /**
   * Callers ask for more room than the heading itself takes, which keeps it from standing alone at
   * the foot of a page.
   */
  #heading(text: string, needed: number) {
    this.#makeRoom(needed)
    this.#write(text, margin, sizes.heading, 'primary', true)
  }

  paragraphs(title: string, text: string) {
    this.#heading(title, 30)
    this.y += 8
    // Splits at the text's own line breaks first and then wraps each piece, so paragraphs in the
    // summary survive.
    for (const line of text.split('\n').flatMap((one) => linesOf(one, sizes.body, width, this.#widthOf))) {
      this.#makeRoom(0)
      this.#write(line, margin, sizes.body, 'black')
      this.y += 5
    }
    this.y += 10
  }

  /** Broken here, since the table would begin lines with a comma. */
  #cell({ text, colour }: Cell, room: number, size: number): CellInput {
    // The extra 0.2 mm leaves slack, so autoTable doesn't wrap a line again that just fits. A
    // column of 25 leaves 25 - 4 - 0.2 = 20.8 for text.
    const lines = text.split('\n').flatMap((one) => linesOf(one, size, room - 2 * padding - 0.2, this.#widthOf))
    return { content: lines.join('\n'), ...(colour && { styles: { textColor: colours[colour] } }) }
  }

  #table(rows: readonly Cell[][], columns: readonly Column[], size: number, more: UserOptions) {
    // autoTable would otherwise fall back to its own default font, which has no Chinese letters.
    const { fontName: font } = this.pdf.getFont()
    this.autoTable(this.pdf, {
      startY: this.y,
      margin: { top: margin, bottom: margin, left: margin, right: margin },
      body: rows.map((cells) => cells.map((cell, place) => this.#cell(cell, columns[place]?.width ?? width, size))),
      columnStyles: Object.fromEntries(columns.map((column, place) => [place, { cellWidth: column.width }])),
      rowPageBreak: 'avoid',
      // Runs for each page the table touches, so after the last one the pen stands 10 mm below the
      // table's end.
      didDrawPage: ({ cursor }) => {
        this.y = (cursor?.y ?? this.y) + 10
      },
      ...more,
      styles: { font, fontSize: size, cellPadding: padding, overflow: 'linebreak', textColor: colours.black },
    })
  }

  /**
   * Draws without a head row, so the empty titles are never seen.
   */
  facts(rows: readonly [name: string, value: string][]) {
    const columns = [
      { title: '', width: 50 },
      { title: '', width: width - 50 },
    ]
    const cells = rows.map(([name, value]) => [{ text: name }, { text: value }])
    this.#table(cells, columns, sizes.body, { theme: 'plain' })
  }

  list(title: string, columns: readonly Column[], rows: readonly Cell[][]) {
    // An empty list leaves out its heading too, so no title stands over nothing.
    if (rows.length === 0) return
    this.#heading(title, 40)
    this.y += 5
    this.#table(rows, columns, sizes.small, {
      theme: 'striped',
      head: [columns.map((column) => column.title)],
      headStyles: { fillColor: colours.primary, textColor: '#ffffff', fontStyle: 'normal' },
    })
  }
}

const clauseOf = (code: string): string => labelOf(ReviewClauseTypeLabels, code)

function draw(report: Report, review: ContractReview): void {
  const { file_name, contract_type, risk_items, missing_clauses, suggestions, summary } = review
  report.head()
  report.facts([
    ['File Name', file_name || 'N/A'],
    ['Review Date', reviewTime(review)],
    ['Perspective', labelOf(ReviewPerspectiveLabels, review.perspective)],
    ['Contract Type', contract_type ? labelOf(ReviewContractTypeLabels, contract_type) : 'N/A'],
  ])
  if (summary) report.paragraphs('合同概览', summary)
  // The widths add up to the full 170. Green clauses keep their level and quote, but their reason
  // and suggestion are left blank.
  report.list(
    `风险条款分析 (${risk_items.length} 项)`,
    [
      { title: '条款类型', width: 25 },
      { title: '风险等级', width: 20 },
      { title: '内容', width: 45 },
      { title: '风险说明', width: 40 },
      { title: '修改建议', width: 40 },
    ],
    risk_items.map(({ clause_type, level, content, reason, suggestion }) => [
      { text: clauseOf(clause_type) },
      { text: labelOf(RiskLevelLabels, level), colour: level },
      { text: shortened(content) },
      { text: level === 'green' ? '' : reason },
      { text: level === 'green' ? '' : suggestion },
    ]),
  )
  // An importance outside the known ones falls back to the uncoloured word for "optional".
  report.list(
    `缺失条款 (${missing_clauses.length} 项)`,
    [
      { title: '条款类型', width: 30 },
      { title: '重要性', width: 20 },
      { title: '原因', width: width - 50 },
    ],
    missing_clauses.map(({ clause_type, importance, reason }) => [
      { text: clauseOf(clause_type) },
      importances[importance] ?? { text: '可选' },
      { text: reason },
    ]),
  )
  report.list(
    '修改建议',
    [
      { title: '序号', width: 10 },
      { title: '类型', width: 20 },
      { title: '描述', width: width - 30 },
    ],
    suggestions.map(({ type, description }, index) => [
      { text: String(index + 1) },
      { text: type === 'red' ? '高风险' : '注意', colour: type },
      { text: localizeClauseMarkers(description) },
    ]),
  )
}

/** The review as paper, marked as written by AI. Levels that nobody has confirmed stay out of it. */
export const exportContractReviewPdf = (review: ContractReview): Promise<void> =>
  savePdf(
    reportFileName(review, new Date()),
    'portrait',
    (pdf, autoTable) => {
      // The label carries the time the review was created, while the file name is given the time
      // of export. A creation date that can't be parsed would throw here.
      labelAigcPdf(pdf, {
        title: `合同审查报告 - ${review.file_name || 'report'}`,
        algorithmName,
        provider: review.provider ?? '',
        contentId: review.id,
        generatedAt: new Date(review.created_at).toISOString(),
      })
      draw(new Report(pdf, autoTable), review)
      // Leaves the text colour grey, whatever colour the last section used.
      pdf.setTextColor('#6b7280')
    },
    (page, pages) => `${AI_DISCLAIMER_FILE} · Generated by Zelmora - Page ${page} of ${pages}`,
  )
