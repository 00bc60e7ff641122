import { type CharacterWidth, linesOf, millimetresOfPoint, widthOfText } from './lines.ts'

/** A4, in millimetres from its upper left corner. */
export const Paper = { left: 22, top: 22, width: 166, bottom: 274 } as const

/** A piece of text on a page, in millimetres from its upper left corner to the foot of the letters. */
export interface PlacedText {
  text: string
  x: number
  y: number
  /** In points. */
  size: number
  isBold: boolean
  /** Between the letters, so that full lines end below each other. */
  spacing: number
}

const plain = { mark: /^/, size: 10.5, height: 6.2, isTitle: false, isHeading: false }
const headings = [
  { mark: /^#\s+/, size: 18, height: 14, isTitle: true, isHeading: true },
  { mark: /^#{2,6}\s+/, size: 12, height: 9, isTitle: false, isHeading: true },
]

/** What stands side by side, and whether it stays on the page of the row above. */
interface Row {
  texts: Omit<PlacedText, 'y'>[]
  height: number
  isBound: boolean
}

const emptyRow = ({ texts }: Row): boolean => texts.every(({ text }) => !text)

function rowsOf(paragraph: string, widthOf: CharacterWidth): Row[] {
  const look = headings.find(({ mark }) => mark.test(paragraph)) ?? plain
  const { size, height, isTitle, isHeading } = look
  const cells = paragraph.replace(look.mark, '').replaceAll('**', '').split('\t')
  const room = Paper.width / cells.length
  const columns = cells.map((cell) => linesOf(cell, size, room, widthOf))
  const count = Math.max(...columns.map(({ length }) => length))
  return Array.from({ length: count }, (_, index) => ({
    height,
    isBound: index === 1 || (index > 0 && index === count - 1),
    texts: columns.map((lines, column) => {
      const text = lines[index] ?? ''
      const free = room - widthOfText(text, widthOf) * size * millimetresOfPoint
      const start = Paper.left + column * room
      const between = index < lines.length - 1 ? free / ([...text].length - 1) : 0
      return {
        text,
        size,
        isBold: isHeading,
        x: isTitle ? start + free / 2 : start,
        // A long word that moves on leaves more room than letters can fill without falling apart.
        spacing: !isTitle && between < size * millimetresOfPoint * 0.12 ? between : 0,
      }
    }),
  }))
}

/**
 * A text on paper, page by page. "# " begins its title and "## " a heading, which stays with what follows. Tabs part a
 * line into equal columns, such as the places where two parties sign; such lines stay on one page.
 */
export function pagesOf(text: string, widthOf: CharacterWidth, top: number = Paper.top): PlacedText[][] {
  const pages: PlacedText[][] = [[]]
  let y = top
  const put = (group: Row[]) => {
    const height = group.reduce((sum, row) => sum + row.height, 0)
    const isTooLong = height > Paper.bottom - Paper.top
    for (const [index, row] of group.entries()) {
      const needed = index === 0 && !isTooLong ? height : row.height
      if (y + needed > Paper.bottom) {
        pages.push([])
        y = Paper.top
      }
      if (y === Paper.top && pages.length > 1 && emptyRow(row)) continue
      const foot = y + row.height * 0.7
      pages.at(-1)?.push(...row.texts.filter(({ text }) => text).map((placed) => ({ ...placed, y: foot })))
      y += row.height
    }
  }
  for (const group of groupsOf(text, widthOf)) put(group)
  return pages
}

/** Rows that stay together: nobody signs a page on which nothing else stands. */
function groupsOf(text: string, widthOf: CharacterWidth): Row[][] {
  const groups: Row[][] = []
  let isAfterHeading = false
  let isAfterColumns = false
  for (const paragraph of text.split(/\r?\n/)) {
    const [first, ...others] = rowsOf(paragraph, widthOf)
    const isBlank = !paragraph.trim()
    const hasColumns = paragraph.includes('\t')
    if (hasColumns && !isAfterColumns) {
      const start = groups.findLastIndex((group) => !group.every(emptyRow))
      if (start >= 0) groups.push(groups.splice(start).flat())
    }
    const isBound = isAfterHeading || hasColumns || (isAfterColumns && isBlank)
    if (first) joinTo(groups, first, isBound)
    for (const row of others) joinTo(groups, row, row.isBound)
    if (isBlank) continue
    isAfterHeading = /^#+\s/.test(paragraph)
    isAfterColumns = hasColumns
  }
  return groups
}

function joinTo(groups: Row[][], row: Row, isBound: boolean): void {
  const last = groups.at(-1)
  if (last && isBound) last.push(row)
  else groups.push([row])
}
