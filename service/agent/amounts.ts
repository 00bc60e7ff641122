import { type Cents, formatAmount, parseAmount } from '#domain/money.ts'

/** Figures that speak of money: with cents, with a currency's sign before them, or with 元 behind. */
const written = /(?:[¥￥$€£]\s?-?\d[\d,]*(?:\.\d+)?)|(?:-?\d[\d,]*\.\d{2}(?!\d|%))|(?:\d[\d,]*(?:\.\d+)?(?=\s?元))/g

const magnitude = (cents: Cents): Cents => (cents < 0n ? -cents : cents)

function amountsIn(text: string): Map<Cents, string> {
  const found = new Map<Cents, string>()
  for (const [match] of text.matchAll(written)) {
    const cents = parseAmount(match.replace(/^[¥￥$€£]\s?/, ''))
    if (cents) found.set(magnitude(cents), match)
  }
  return found
}

/** Every number of the sources counts, however it is written there: tools answer in plain decimals. */
function figuresIn(texts: readonly string[]): Set<Cents> {
  const figures = new Set<Cents>()
  for (const text of texts) {
    for (const [match] of text.matchAll(/\d[\d,]*(?:\.\d+)?/g)) {
      const cents = parseAmount(match)
      if (cents !== undefined) figures.add(cents)
    }
  }
  return figures
}

/** Amounts that a model wrote without having read them anywhere. */
export function unfoundedAmounts(answer: string, sources: readonly string[]): string[] {
  const known = figuresIn(sources)
  return [...amountsIn(answer).keys()].filter((cents) => !known.has(cents)).map((cents) => formatAmount(cents))
}

/** What stands in a picture can't be compared: there the person has to look. */
export function withDoubts(answer: string, sources: readonly string[], hasPictures = false): string {
  const doubtful = unfoundedAmounts(answer, sources)
  if (doubtful.length === 0) return answer
  if (hasPictures) return `${answer}\n\n请与图片核对：${doubtful.join('、')}。`
  return `${answer}\n\n请核对：${doubtful.join('、')} 未出现在账簿数据、附件或您的提问中。`
}
