import type { TableRow } from './api.ts'
import { amountIn } from './cells.ts'
import { inSimplified } from './simplified.ts'

/** The names under which files have a column, the preferred first. */
export type Columns<Name extends string> = Readonly<Record<Name, readonly string[]>>

/** A row below the heading, with what it holds in each column; nothing where the file has no such column. */
export interface Entry<Name extends string> {
  line: number
  values: Record<Name, string>
  /** What it holds under names that the import doesn't know. */
  others: ReadonlyMap<string, string>
}

/** How far down titles, periods and names of companies may push the heading. */
const mostTitles = 30

/**
 * Finds the table in a file by its heading, the first row that has all required columns. Undefined without one. Each
 * entry knows its line, so that an error can name it.
 */
export function findTable<Name extends string>(
  rows: readonly TableRow[],
  columns: Columns<Name>,
  required: readonly NoInfer<Name>[],
): Entry<Name>[] | undefined {
  for (const [index, heading] of rows.slice(0, mostTitles).entries()) {
    const titles = heading.cells.map(plainName)
    const places = placesOf(titles, columns)
    if (!required.every((name) => places[name] >= 0)) continue
    const below = rows[index + 1]
    const isDouble = below !== undefined && isSecondHeading(below, places, required)
    const names = isDouble ? joined(titles, below.cells.map(plainName)) : titles
    const shown = isDouble ? joined(heading.cells, below.cells) : heading.cells
    const found = placesOf(names, columns)
    const known = new Set(Object.values<readonly string[]>(columns).flat().map(plainName))
    return rows.slice(index + (isDouble ? 2 : 1)).map(({ line, cells }) => ({
      line,
      values: eachColumn(columns, (name) => cells[found[name]] ?? ''),
      others: new Map(
        cells.flatMap((cell, place) =>
          known.has(names[place] ?? '') ? [] : [[shown[place]?.trim() || `第 ${place + 1} 列（没有列名）`, cell]],
        ),
      ),
    }))
  }
  return undefined
}

/**
 * What these records hold under names that an import neither reads nor may pass over, a sentence for each column. Every
 * import refuses a file with one: whoever takes only what they know loses somebody's figures without a word.
 */
export function unknownColumns(records: readonly Pick<Entry<string>, 'others'>[], unneeded: RegExp): string[] {
  const filled = records.flatMap(({ others }) => [...others].filter(([, cell]) => amountIn(cell) !== 0n))
  return [...new Set(filled.map(([title]) => title))]
    .filter((title) => !unneeded.test(plainName(title)))
    .map((title) => `不认识的列“${title}”：请按模板或导出文件的列名填写，不需要导入时请删除该列`)
}

const sum = /^\D{0,8}(合计|总计|小计|累计|笔数)[:：]?$|^(sub|grand )?total:?$/i

/** Whether a cell says that its row adds up others. */
export const isSum = (cell: string): boolean => sum.test(inSimplified(cell.trim()))

const signature =
  /^(制表|制单|填表|编制|审核|复核|审批|批准|记账|主管|负责人|经理|总经理|会计|财务|出纳|经办|操作员|单位|公司|打印|导出|日期|备注|说明|注)[^:：\d]{0,8}[:：]/

/** Whether a cell only says who made, checked or printed the table above it. */
export const isSignature = (cell: string): boolean => signature.test(inSimplified(cell.trim()))

const eachColumn = <Name extends string, Value>(columns: Columns<Name>, valueIn: (name: Name) => Value) =>
  Object.fromEntries((Object.keys(columns) as Name[]).map((name) => [name, valueIn(name)])) as Record<Name, Value>

/** Whatever is longer is no title. */
const longestTitle = 200

/** "借方金额（元）" and "借方 金额" are one name, "account_code" and "accountCode" as well. "日期[ Date ]" brings its translation. */
const plainName = (title: string): string =>
  inSimplified(title.slice(0, longestTitle))
    .normalize('NFKC')
    .toLowerCase()
    .replace(/(?<=\p{Script=Han}.*)\[[^\]\p{Script=Han}]*\]/gu, '')
    .replace(/[^\p{L}\p{N}]/gu, '')
    .replace(/(人民币)?元$/, '')

/** Of two columns with one name, the later counts. */
const placesOf = <Name extends string>(titles: readonly string[], columns: Columns<Name>): Record<Name, number> =>
  eachColumn(columns, (name) => {
    const known = columns[name].map(plainName).find((title) => titles.includes(title))
    return known === undefined ? -1 : titles.lastIndexOf(known)
  })

/** Balances often stand under "期末余额" with "借方" and "贷方" in a row of their own. */
const isSecondHeading = <Name extends string>(
  { cells }: TableRow,
  places: Record<Name, number>,
  required: readonly Name[],
): boolean => required.every((name) => !cells[places[name]]) && cells.every((cell) => !/\d/.test(cell))

function joined(titles: readonly string[], below: readonly string[]): string[] {
  let above = ''
  return Array.from({ length: Math.max(titles.length, below.length) }, (_, place) => {
    above = titles[place] || (below[place] ? above : '')
    return above + (below[place] ?? '')
  })
}
