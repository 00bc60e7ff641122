import { countOf } from '../../agent/index.ts'

/** How documents are named: 《劳动合同法》, 第十九条, 人社部发〔2025〕2号, and addresses. */
const quotes =
  /《[^《》]*(?:法|典|条例|规定|办法|解释|通知|决定|意见|指引|公告|细则|准则)[^《》]*》|第\d+条|〔\d{4}〕\d+号|公告\d{4}年第?\d+号|https?:\/\/[^\s)）]+/g

const number = String.raw`\d[\d,]*(?:\.\d+)?|[〇零一二两三四五六七八九十百千万]+`

/** One wording for each document and article, whoever writes it. */
const plainly = (text: string): string =>
  text
    .replace(/中华人民共和国|\s/g, '')
    .replace(new RegExp(`第(${number})条`, 'g'), (_, article: string) => `第${countOf(article)}条`)

/** What rules are made of: terms, shares and sums. */
const measured = new RegExp(
  `(${number})(?=(万)?(?:个?工作日|个?月|[日天年周倍%]|个?小时|(港?元)))|百分之(${number})`,
  'g',
)

const measuresIn = (text: string): { value: number; isMoney: boolean }[] =>
  [...text.replace(/\s/g, '').matchAll(measured)].map(([, plain, tenThousands, money, share]) => ({
    value: countOf(plain ?? share ?? '') * (tenThousands ? 10_000 : 1),
    isMoney: money !== undefined,
  }))

/**
 * Whether an answer names no law, article or address that its sources don't name, and no term, share or sum that stands
 * neither there nor in the question. Who asks with a sum wants another one worked out.
 */
export function isBacked(answer: string, question: string, sources: readonly string[]): boolean {
  const basis = plainly(sources.join('\n'))
  const known = [question, ...sources].flatMap(measuresIn)
  const isReckoning = measuresIn(question).some(({ isMoney }) => isMoney)
  return (
    (plainly(answer).match(quotes) ?? []).every((quote) => basis.includes(quote)) &&
    measuresIn(answer).every(
      ({ value, isMoney }) => (isMoney && isReckoning) || known.some((measure) => measure.value === value),
    )
  )
}
