import { inSimplified } from '#domain/table-files/simplified.ts'
import { plainSigns } from '../reading/plain-signs.ts'
import { dayPattern } from './figures.ts'

/** One sentence of a contract, or one row of a table in it. */
export interface Statement {
  /** As it stands there, without its number. */
  written: string
  /** With plain signs and in simplified characters; a row's cells by the names of their columns. */
  plain: string
  /** The line that begins the list in which it stands: "付款计划：" */
  below?: string
}

const numbering =
  /^\s*(?:第[一二三四五六七八九十百\d]+条|\(?[一二三四五六七八九十\d]{1,3}[)、]|\d+(?:\.\d+)+|\d{1,2}[.、](?!\d))\s*/

const figuresIn = (text: string): string[] => text.match(/\d[\d,.]*(?<=\d)/g) ?? []

/** Without what a sentence tells once more in English, or its figures would count twice. */
const withoutTranslation = (plain: string): string =>
  plain.replace(/[^一-鿿]{20,}/g, (said, place: number) => {
    const others = new Set([plain.slice(0, place), plain.slice(place + said.length)].flatMap(figuresIn))
    const isSentence = (said.match(/[a-z]{2,}/gi) ?? []).length > 3
    return isSentence && figuresIn(said).every((figure) => others.has(figure)) ? ' ' : said
  })

const statement = (text: string, below: string): Statement[] => {
  const written = text.slice(numbering.exec(plainSigns(text))?.[0].length ?? 0).trim()
  return written
    ? [{ written, plain: inSimplified(withoutTranslation(plainSigns(written))), ...(below && { below }) }]
    : []
}

/** "第一期 | 30%" below "期次 | 比例" tells "期次 第一期 比例 30%". */
function rowOf(cells: readonly string[], heads: readonly string[]): string {
  const told = cells.map((cell, place) => {
    const [head, value] = [heads[place] ?? '', plainSigns(cell)]
    return `${plainSigns(head)} ${value}${head.includes('元') && /^[\d,.]+$/.test(value) ? '元' : ''}`
  })
  return told.join(' ')
}

/** The head of a table of payments. */
const isHead = (line: string): boolean =>
  line.includes('\t') && !/[\d:：]/.test(line) && /日期|时间|付款|支付|还款/.test(line) && /金额|比例|元|款/.test(line)

const item = new RegExp(`^ *(?:${dayPattern}|第.{1,3}[期笔次]|\\(?\\d{1,2}[)、.])`)

export function statementsOf(text: string): Statement[] {
  let heads: string[] = []
  let below = ''
  return text.split('\n').flatMap((line) => {
    if (/[:：]$/.test(line)) below = line
    else if (!item.test(plainSigns(line))) below = ''
    const cells = line.split('\t').map((cell) => cell.trim())
    const isRow = heads.length > 0 && cells.length > 1
    if (!isRow) heads = isHead(line) ? cells : []
    if (!isRow) return heads.length > 0 ? [] : line.split(/[。；;]/).flatMap((sentence) => statement(sentence, below))
    return /^[合总小]\s*计/.test(line) ? [] : [{ written: line, plain: inSimplified(rowOf(cells, heads)) }]
  })
}

/** What a sentence agrees on one after the other. The comma in "1,200,500" parts nothing, nor does one in brackets. */
export const partsOf = (plain: string): string[] =>
  plain.split(/,(?<!\d,(?=\d{3}(?!\d)))(?![^()]{0,80}\))/).flatMap((part) => part.trim() || [])

/** What is owed only where somebody breaks or ends the contract. */
export const conditional =
  /违约|滞纳|逾期|赔偿|罚[款息金]|损失|迟延|延迟|延误|拖欠|未(?:按|能|付|及时)|解除|终止|提前|退[还租款回]|返还|补偿/
