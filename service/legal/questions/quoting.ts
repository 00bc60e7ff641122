import { countOf, inSimplified } from '../../agent/index.ts'

/** How documents are named: 《劳动合同法》, 第十九条, 人社部发〔2025〕2号, and addresses. */
const quotes =
  /《[^《》]*(?:法|典|条例|规定|办法|解释|通知|决定|意见|指引|公告|细则|准则)[^《》]*》|第\d+条|〔\d{4}〕\d+号|公告\d{4}年第?\d+号|https?:\/\/[^\s)）]+/g

const number = String.raw`\d[\d,]*(?:\.\d+)?|[〇零一二两三四五六七八九十百千万]+`

/** One wording for each document and article, whoever writes it. */
const plainly = (text: string): string =>
  inSimplified(text)
    .replace(/中华人民共和国|\s/g, '')
    .replace(new RegExp(`第(${number})条`, 'g'), (_, article: string) => `第${countOf(article)}条`)

/** What rules are made of: terms, shares and sums. */
const measured = new RegExp(
  `(${number})(?=(万)?(?:个?工作日|个?月|[日天年周倍%]|个?小时|(港?元)))|百分之(${number})`,
  'g',
)

const measuresIn = (text: string): { value: number; isMoney: boolean }[] =>
  [...inSimplified(text).replace(/\s/g, '').matchAll(measured)].map(([, plain, tenThousands, money, share]) => ({
    value: countOf(plain ?? share ?? '') * (tenThousands ? 10_000 : 1),
    isMoney: money !== undefined,
  }))

const figures = /\d[\d,]*(?:\.\d+)?/g
const figuresIn = (text: string): number[] => (text.match(figures) ?? []).map(countOf)

/**
 * Whether an answer names no law, article or address that its sources don't name, and no term, share or sum that stands
 * neither there nor in the question. Who asks with a sum wants another one worked out. Books and files that were read
 * besides count as sources, and tell their figures without a unit.
 */
export function isBacked(
  answer: string,
  question: string,
  sources: readonly string[],
  read: readonly string[] = [],
): boolean {
  const basis = plainly([...sources, ...read].join('\n'))
  const known = new Set([
    ...[question, ...sources, ...read].flatMap(measuresIn).map(({ value }) => value),
    ...read.flatMap(figuresIn),
  ])
  const isReckoning = measuresIn(question).some(({ isMoney }) => isMoney)
  return (
    (plainly(answer).match(quotes) ?? []).every((quote) => basis.includes(quote)) &&
    measuresIn(answer).every(({ value, isMoney }) => (isMoney && isReckoning) || known.has(value))
  )
}

/** Laws by name, with the article. What companies call their own papers is left out. */
const laws = /《[^《》]*(?:(?<!办)法|法典|条例|司法解释|实施细则|会计准则[^《》]*)》(?:第\d+条)?/g

export function lawsNotIn(read: readonly string[], answer: string): string[] {
  const basis = plainly(read.join('\n'))
  return [...new Set(plainly(answer).match(laws))].filter((law) => !basis.includes(law))
}
