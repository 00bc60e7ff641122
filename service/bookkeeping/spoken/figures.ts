import { countOf, inFigures } from '#domain/numerals.ts'
import { currencies, withoutDays } from '../../agent/index.ts'

/* Amounts and counts of papers in plain Chinese. Text comes normalised (NFKC): half-width signs and digits. */

const numeral = String.raw`(\d+|[零一二两三四五六七八九十百]+)`
/** "第二张" names one of several vouchers. */
export const place = new RegExp(`第\\s*${numeral}\\s*[张笔个条]`)
export const pieces = new RegExp(
  `(?<![\\d零一二两三四五六七八九十百])${numeral}\\s*张(?!数|都|全|凭证)|张数(?:改为|改成|为|是|:)?\\s*${numeral}`,
  'g',
)

export function piecesIn(text: string): number | undefined {
  const told = [...text.replace(place, ' ').matchAll(pieces)].at(-1)
  if (told) return countOf(told[1] ?? told[2] ?? '')
  return /(无|没有?|不附)(附件|发票|单据|票)|(^|,)\s*(无|没有?)\s*([,。!]|$)/.test(text) ? 0 : undefined
}

/** What is said of several vouchers at once holds for each only if it says so, or is nothing. */
export const piecesForEach = (text: string, vouchers: number): number | undefined => {
  const count = piecesIn(text)
  return count === 0 || vouchers <= 1 || /各|每|都|均/.test(text) ? count : undefined
}

/** By which things and people are counted, and no money. */
export const measure = '(?:[台件箱套支盒桶吨批辆位份条把瓶]|包(?![含括邮税])|本(?![月季年周次])|人(?![民工]))'

const figure = String.raw`\d(?:,?\d)*(?:\.\d{1,2})?`
/** The number of an invoice is no amount. */
const before = String.raw`(?<!${currencies}\s?|负\s?|[\s成为到是]-|号码?[\s:]*)(?<!\d,?|\.)`
const priced = new RegExp(String.raw`${before}(${figure})\s*(?:元整?|块钱?|圆)(?!\d|\s?${currencies})`, 'gi')
const bare = new RegExp(
  String.raw`${before}(${figure})(?![\d.]|\s*(?:年|月|日|号|张|%|个|${measure}|[多几余百千万亿kw]|元?\s?${currencies}))`,
  'gi',
)

/** Figures with a currency count; only where there are none do others. */
export function amountsIn(text: string): string[] {
  const plain = withoutDays(inFigures(text).replace(place, ' ')).replace(pieces, ' ')
  const named = [...plain.matchAll(priced)]
  const found = named.length > 0 ? named : [...plain.matchAll(bare)]
  return found.map(([, amount = '']) => amount.replaceAll(',', ''))
}

export function withoutAmounts(text: string): string {
  const said = inFigures(text)
  const amounts = said.search(priced) >= 0 ? priced : bare
  return withoutDays(said).replace(place, ' ').replace(pieces, ' ').replace(amounts, ' ')
}

/** A comma inside a figure parts nothing. */
export const clausesOf = (text: string): string[] =>
  text
    .split(/[。;、\n]+|(?<!\d),|,(?!\d{3}(?!\d))/)
    .flatMap((clause) => (amountsIn(clause).length > 1 ? clause.split(/以及|还有|另外|和|及/) : [clause]))
    .map((clause) => clause.trim())
    .filter(Boolean)

/** Amounts that belong to another one: none of them is paid for itself. */
export const otherFigures = /代扣|扣除|扣了?(?:个税|个人所得税|社保|公积金)|其中|含税|税额|税率/

/** Clauses with figures that go into no voucher. */
export function strangeClausesIn(text: string): string[] {
  const beside = amountsIn(text).length > 1 ? otherFigures : /不含税|税率/
  return clausesOf(text).filter((clause) => beside.test(clause) && /\d/.test(inFigures(clause)))
}
