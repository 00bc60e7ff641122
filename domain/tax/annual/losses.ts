import { notBelowZero, smaller, sum } from '../returns/formula.ts'
import { type AnnualCell, type AnnualSheet, cellName, open, sheetOf } from './sheet.ts'

const code = 'A106000'
const at = (line: number, column: number) => cellName(code, line, column)

/**
 * Line numbers double as distances in years, so this must stay the number of the line for the
 * current year.
 */
const thisYear = 11
const earlierLines = Array.from({ length: thisYear - 1 }, (_, index) => index + 1)

/** Earlier years begin ten years back. */
export const lossLine = (lossYear: number, year: number): number => thisYear - (year - lossYear)

export interface LossTerm {
  lossYear: number
  expiryYear: number
}

/** As the form numbers kinds of companies by how long they may carry losses on. */
const companyKinds = new Map([
  [5, '100'],
  [10, '200'],
])

function earlierLoss(line: number, year: number, losses: readonly LossTerm[]): Record<string, AnnualCell> {
  const lossYear = year - thisYear + line
  const loss = losses.find((one) => one.lossYear === lossYear)
  const usedBefore = earlierLines.filter((earlier) => earlier < line).map((earlier) => at(earlier, 10))
  // A year that itself ends in a loss leaves nothing to use, hence the floor at zero.
  const left = notBelowZero(sum([at(thisYear, 2)], usedBefore))
  // Without a known loss, or in the last year of its term, nothing is carried forward by formula
  // and the cell stays open.
  const isOver = !loss || loss.expiryYear === year
  // Column 9 is negative, so its sign is turned before comparing. With an income of 100 and losses
  // of -60 and -70, the first line uses 60 and the second 40, which leaves 30 in column 12.
  return {
    [`${line}.1`]: { text: String(lossYear) },
    [`${line}.7`]: { text: (loss && companyKinds.get(loss.expiryYear - lossYear)) ?? '' },
    [`${line}.10`]: smaller(left, sum([], [at(line, 9)])),
    [`${line}.12`]: isOver ? open : sum([], [at(line, 9), at(line, 10), at(line, 11)]),
  }
}

/** Losses stand below zero; what is used of them, above. */
export const lossSheet = (year: number, losses: readonly LossTerm[]): AnnualSheet =>
  sheetOf({
    code,
    title: '企业所得税弥补亏损明细表',
    columns: [
      '年度',
      '当年境内所得额',
      '分立转出的亏损额',
      '合并、分立转入的亏损额（可弥补年限5年）',
      '合并、分立转入的亏损额（可弥补年限8年）',
      '合并、分立转入的亏损额（可弥补年限10年）',
      '弥补亏损企业类型',
      '当年亏损额',
      '当年待弥补的亏损额',
      '使用境内所得弥补',
      '使用境外所得弥补',
      '当年可结转以后年度弥补的亏损额',
    ],
    lines: `
1|前十年度
2|前九年度
3|前八年度
4|前七年度
5|前六年度
6|前五年度
7|前四年度
8|前三年度
9|前二年度
10|前一年度
11|本年度
12|可结转以后年度弥补的亏损额合计|*`,
    cells: {
      ...Object.assign({}, ...earlierLines.map((line) => earlierLoss(line, year, losses))),
      '11.1': { text: String(year) },
      '11.2': sum(['adjusted_income'], ['reduced_income']),
      '11.8': smaller(0n, at(thisYear, 2)),
      '11.9': at(thisYear, 8),
      '11.10': sum(earlierLines.map((line) => at(line, 10))),
      '11.11': sum(earlierLines.map((line) => at(line, 11))),
      '11.12': sum([], [at(thisYear, 9)]),
      '12.12': sum([...earlierLines, thisYear].map((line) => at(line, 12))),
    },
  })
