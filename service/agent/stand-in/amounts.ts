import { type Cents, formatAmount, parseAmount } from '#domain/money.ts'
import { inFigures } from '#domain/numerals.ts'

const figure = String.raw`\d+(?:,\d{3})*(?:\.\d+)?`
const yuan = /^(?:CNY|RMB|¥|人民币|块钱|元|圆)?$/
const signs = String.raw`[A-Z]{0,3}[¥$€£]|(?:CNY|RMB|USD|HKD|MOP|EUR|GBP|JPY)(?=[\s\d])`
const units =
  '人民币|块钱|元|圆|(?:美|港|欧|日|澳门|澳|加|新)元|美金|[港台澳新]币|英镑|澳门币|CNY|RMB|USD|HKD|MOP|EUR|GBP|JPY|%'
const written = new RegExp(`(?<sign>${signs})?\\s?-?(?<figure>${figure})(?:\\s?(?<unit>${units}))?`, 'g')

/** Numbers that are no money, though they look like it: days, times, shares, counts and ids. */
const otherNumbers = [
  /[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}/g,
  /(?<!\d)(?:19|20)\d{2}(?:\s*年|(?:-\d{1,2}(?:-\d{1,2})?(?:T[\d:.]+)?|[/.]\d{1,2}[/.]\d{1,2})(?!\d))/g,
  /(?<![\d.,])\d{1,2}\s*(?:月|[日号](?![常用]))/g,
  /(?<![\d.,])\d+\s*[张笔次天](?!元)/g,
  /(?<!\d)\d+(?:\.\d+)?\s?%/g,
]

/** Digits from a Chinese keyboard, magnitudes and all that is no money are out of the way. */
function withoutOthers(text: string): string {
  const plain = text.replace(/[０-９．￥＄％]/g, (sign) => sign.normalize('NFKC'))
  return inFigures(otherNumbers.reduce((left, pattern) => left.replace(pattern, ' '), plain))
}

/** "5602.03 办公费" names an account. */
const accountCodes =
  /(?<![\d.,¥$€£]|[A-Z]\s?)\d{4}(?:\.\d{2,3})+(?=\s[一-鿿])(?!\s?(?:[元圆块]|[美港欧日澳加新台]|人民币))/g

/** Figures that speak of money: with cents, or with a currency before or behind them. Foreign ones are told as written. */
function amountsIn(text: string): Map<Cents, string> {
  const amounts = new Map<Cents, string>()
  for (const { 0: match, groups = {} } of withoutOthers(text.replace(accountCodes, ' ')).matchAll(written)) {
    const { sign = '', figure = '', unit = '' } = groups
    const cents = parseAmount(figure)
    if (!cents || !(sign || unit || /\.\d{2}$/.test(figure))) continue
    amounts.set(cents, yuan.test(sign) && yuan.test(unit) ? formatAmount(cents) : match.trim())
  }
  return amounts
}

const doubt = /\n\n请(?:与图片)?核对：/

const figuresOf = (text: string): Cents[] =>
  [...withoutOthers(text).matchAll(new RegExp(figure, 'g'))].flatMap(([match]) => parseAmount(match) ?? [])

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
  const doubtful = [...amountsIn([answer, ...plans].join('\n'))].filter(([cents]) => !known.has(cents))
  if (doubtful.length === 0) return answer
  const named = doubtful.map(([, amount]) => amount).join('、')
  // What stands in a picture can't be compared: there the person has to look.
  if (hasPictures) return `${answer}\n\n请与图片核对：${named}。`
  return `${answer}\n\n请核对：${named} 未出现在账簿数据、附件或您的提问中。`
}
