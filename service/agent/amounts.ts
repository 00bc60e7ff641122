import { type Cents, formatAmount, parseAmount } from '#domain/money.ts'

/** Figures that speak of money: with cents, with a currency's sign before them, or with 元 behind. */
const written = /(?:[¥￥$€£]\s?-?\d[\d,]*(?:\.\d+)?)|(?:-?\d[\d,]*\.\d{2}(?!\d|%))|(?:\d[\d,]*(?:\.\d+)?(?=\s?元))/g

const magnitude = (cents: Cents): Cents => (cents < 0n ? -cents : cents)

const amountsIn = (text: string): Set<Cents> =>
  new Set(
    [...text.matchAll(written)].flatMap(([match]) => {
      const cents = parseAmount(match.replace(/^[¥￥$€£]\s?/, ''))
      return cents ? [magnitude(cents)] : []
    }),
  )

const doubt = /\n\n请(?:与图片)?核对：/

const zeros: Readonly<Record<string, number>> = { 百: 2, 千: 3, 万: 4, 亿: 8 }

/** "3.5 万元" becomes "35000元"; what is put together of several such, or names a weight or a length, stays. */
export const inFigures = (text: string): string =>
  text.replace(
    /(?<![\d,.百千万亿])(\d[\d,]*(?:\.\d+)?)\s*([百千万亿])(?![\d百千万亿克米瓦])/g,
    (_, figure: string, unit: string) => String(Number(`${figure.replaceAll(',', '')}e${zeros[unit]}`)),
  )

const figuresOf = (text: string): Cents[] =>
  [...inFigures(text).matchAll(/\d[\d,]*(?:\.\d+)?/g)].flatMap(([match]) => parseAmount(match) ?? [])

/** Every number counts, however it is written: tools answer in plain decimals. Of earlier answers, what stood firm. */
function figuresIn(texts: readonly string[]): Set<Cents> {
  const figures = new Set<Cents>()
  for (const text of texts) {
    const [told = '', doubted = ''] = text.split(doubt)
    const doubtful = figuresOf(doubted)
    for (const cents of figuresOf(told)) if (!doubtful.includes(cents)) figures.add(cents)
  }
  return figures
}

/** Amounts that a model wrote or proposed without having read them anywhere; its answer ends with them. */
export function withDoubts(
  answer: string,
  plans: readonly string[],
  sources: readonly string[],
  hasPictures: boolean,
): string {
  const known = figuresIn(sources)
  const doubtful = [...amountsIn([answer, ...plans].join('\n'))].filter((cents) => !known.has(cents))
  if (doubtful.length === 0) return answer
  const named = doubtful.map((cents) => formatAmount(cents)).join('、')
  // What stands in a picture can't be compared: there the person has to look.
  if (hasPictures) return `${answer}\n\n请与图片核对：${named}。`
  return `${answer}\n\n请核对：${named} 未出现在账簿数据、附件或您的提问中。`
}
