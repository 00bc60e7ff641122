import { countOf } from '#domain/numerals.ts'
import { inSimplified } from '../../agent/index.ts'

/** How documents are named: 《劳动合同法》, 第十九条, 人社部发〔2025〕2号, and addresses. */
const quotes =
  /《[^《》]{0,100}(?:法|典|条例|规定|办法|解释|通知|决定|意见|指引|公告|细则|准则)[^《》]{0,100}》|第\d+条|〔\d{4}〕\d+号|公告\d{4}年第?\d+号|https?:\/\/[^\s)）]+/g

const numerals = '[〇零一二两三四五六七八九十百千万]'
/** Only from its beginning: tried anew at each of its signs, one as long as a book would hold up the service. */
const number = String.raw`(?<!\d,?)\d[\d,]*(?:\.\d+)?|(?<!${numerals})${numerals}+`

/** One wording for each document and article, whoever writes it. */
const plainly = (text: string): string =>
  inSimplified(text)
    .replace(/中华人民共和国|\s/g, '')
    .replace(new RegExp(`第(${number})条`, 'g'), (_, article: string) => `第${countOf(article)}条`)

/** What rules are made of: terms, shares and sums. */
const measured = new RegExp(`(${number})(?=(万?)[个港]?(工作日|小时|[日天月年周倍元%]))|([百千万])分之(${number})`, 'g')
const partsOfPercent: Readonly<Record<string, number>> = { 百: 1, 千: 10, 万: 100 }

/** Shares may be finer than amounts of money, which are all that words can say. */
const countIn = (text: string): number => (/^[\d.,]+$/.test(text) ? Number(text.replaceAll(',', '')) : countOf(text))

interface Measure {
  value: number
  unit: string
}
const inWords = ({ value, unit }: Measure): string => `${value} ${unit}`

const measuresIn = (text: string): Measure[] =>
  [...inSimplified(text).replace(/\s/g, '').matchAll(measured)].map(
    ([, plain = '', tenThousands = '', unit = '', whole = '', share]) =>
      share
        ? { value: countIn(share) / (partsOfPercent[whole] ?? 1), unit: '%' }
        : { value: countIn(plain + tenThousands), unit: unit === '天' ? '日' : unit },
  )

const figures = /\d[\d,]*(?:\.\d+)?/g
const figuresIn = (text: string): number[] => (text.match(figures) ?? []).map(countIn)

/**
 * Whether an answer names no law, article or address that its sources don't name, and no term, share or sum that stands
 * neither there nor in the question: 3% says nothing of 3 days. Who asks with a sum wants another one worked out. Books
 * and files that were read besides count as sources, and tell their figures without a unit.
 */
export function isBacked(
  answer: string,
  question: string,
  sources: readonly string[],
  read: readonly string[] = [],
): boolean {
  const basis = plainly([...sources, ...read].join('\n'))
  const known = new Set([question, ...sources, ...read].flatMap(measuresIn).map(inWords))
  const bare = new Set(read.flatMap(figuresIn))
  const isReckoning = measuresIn(question).some(({ unit }) => unit === '元')
  const isKnown = (measure: Measure) =>
    (isReckoning && measure.unit === '元') || bare.has(measure.value) || known.has(inWords(measure))
  return (
    (plainly(answer).match(quotes) ?? []).every((quote) => basis.includes(quote)) && measuresIn(answer).every(isKnown)
  )
}

/** Laws by name, with the article. What companies call their own papers is left out. */
const laws = /《[^《》]{0,100}(?:(?<!办)法|法典|条例|司法解释|实施细则|会计准则[^《》]{0,100})》(?:第\d+条)?/g

export function lawsNotIn(read: readonly string[], answer: string): string[] {
  const basis = plainly(read.join('\n'))
  return [...new Set(plainly(answer).match(laws))].filter((law) => !basis.includes(law))
}
