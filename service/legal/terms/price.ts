import type { Cents } from '#domain/money.ts'
import { inSimplified } from '#domain/table-files/simplified.ts'
import { sumsIn } from './figures.ts'
import { conditional, type Statement } from './statements.ts'

/** How contracts name what they cost as a whole. */
const whole =
  /(?:合同|协议|项目|服务|借款|租金|费用|价款|货款)?(?:总金额|总价款?|总额|总费用|总租金|总货款|价款总计|总计|合计金额)|合同(?:金额|价款|价格|价)|工程(?:总?造价|价款)|价税合计|(?<!不)含税(?:总?价|总?金额)|(?:费用|费|价款|货款|金额)(?:共计|合计)|借款(?:金额|本金|数额)|借[给到]|出借|[甲乙]方借款|提供借款|全年(?:合计|共计)|^(?:合计|共计|总计)|合计(?=[^。;]{1,24}大写)/g
/** What some contracts name in its place. */
const fee =
  /(?:服务|顾问|咨询|设计|培训|开发|加工|使用|加盟|展位|推广|制作|维护|代理|检测|审计|广告|委托|承包)费(?:用)?|(?<!单位?)价款|转让价格?|报酬|酬金/g

/** Whoever owes this too owes more than the fee. */
const beside = /货款|工程款|租金/g

const currencies: readonly [string, RegExp][] = [
  ['USD', /美元|美金|USD|US\$|(?<![A-Z])\$/],
  ['HKD', /港[币元]|HKD|HK\$/],
  ['EUR', /欧元|EUR|€/],
  ['MOP', /澳门元|MOP/],
  ['CNY', /人民币|RMB|CNY|[¥￥元圆]/],
]
export function currencyIn(text: string): string | undefined {
  const plain = inSimplified(text)
  return currencies.find(([, sign]) => sign.test(plain))?.[0]
}

/** A limit isn't agreed as the price, nor is what has to be paid again and again, or what it was before a change. */
const notTheTotal = /待定|不超过|不高于|最高|上限|每|[由从原]/
const eachTime = /^ ?(?:\/|每)/
/** "每月支付上月服务费" */
const again = /每|[上当次]月|按[月季年]/
/** "合同总价的30%，即30,000元" */
const isShare = /^ ?的? ?[\d.]+ ?%/
/** The tax comes on top, so what is owed is another sum. */
const withoutTax = /(?:不含|未含)[^,]{0,4}税|未税/

const inWords = String.raw`[零〇一二两三四五六七八九十百千万亿壹贰叁肆伍陆柒捌玖拾佰仟]{2,40}\s?[元圆](?:整|正|[零壹贰叁肆伍陆柒捌玖一二三四五六七八九]角)?(?:[零壹贰叁肆伍陆柒捌玖一二三四五六七八九]分)?`
const inFigures = String.raw`\d[\d,.]{0,20}(?:\s?[万亿])?`
const between = String.raw`[\s(,:元圆整正]{0,6}(?:大写|小写|人民币|即|RMB|CNY|[¥￥(:\s]){0,6}`
const saidTwice = new RegExp(`(${inWords})${between}(${inFigures})|(${inFigures})${between}(${inWords})`, 'g')

/** An amount that a sentence says in words and in figures, where these are two. */
export function differingSums(plain: string): [Cents, Cents] | undefined {
  for (const [, words, figures, first, second] of plain.matchAll(saidTwice)) {
    const [one, other] = [words ?? second, figures ?? first].map((said) => sumsIn(`${said}元`).sums[0]?.cents)
    if (one && other && one !== other) return [one, other]
  }
  return undefined
}

export interface Price {
  cents?: Cents
  currency?: string
  /** Why there is none, and the sentences that can't be taken for one. */
  open?: { why: 'sums' | 'currencies' | 'price'; words: string[] }
  /** What the whole may be, where words and figures differ. */
  either?: readonly Cents[]
}

function priceIn({ plain, written }: Statement, label: RegExp): Price | undefined {
  const open = (why: 'sums' | 'currencies' | 'price') => ({ open: { why, words: [written] } })
  let isUntaxed = false
  for (const { index, 0: name } of plain.matchAll(label)) {
    const said = plain.slice(index + name.length, index + name.length + 90)
    const { text, sums } = sumsIn(said)
    const [first, ...others] = sums
    if (!first || first.start > 24 || isShare.test(said)) continue
    if (again.test(plain.slice(plain.lastIndexOf(',', index) + 1, index))) return open('price')
    if (notTheTotal.test(text.slice(0, first.start)) || eachTime.test(text.slice(first.end))) return open('price')
    if (withoutTax.test(text.slice(0, first.start)) || withoutTax.test(text.slice(first.end, first.end + 8))) {
      isUntaxed = true
      continue
    }
    const either = differingSums(said)
    if (either) return { ...open('sums'), either }
    const currency = currencyIn(text.slice(0, first.end + 4))
    const isOther = ({ start, end }: (typeof sums)[number]) => {
      const its = currencyIn(text.slice(Math.max(first.end, start - 6), end + 2))
      return its !== undefined && its !== (currency ?? 'CNY')
    }
    if (others.some(isOther)) return open('currencies')
    return { cents: first.cents, ...(currency && { currency }) }
  }
  return isUntaxed ? open('price') : undefined
}

const tellsMoney = ({ plain }: Statement): boolean => !conditional.test(plain) && sumsIn(plain).sums.length > 0

/** What a contract costs as a whole: where it says so first. Without a total, a single fee is one. */
export function priceOf(statements: readonly Statement[]): Price {
  const prices = statements.flatMap((statement) => priceIn(statement, whole) ?? [])
  const total = prices.find(({ open }) => open?.why !== 'price')
  if (total) return total
  const fees = statements.flatMap((statement) => priceIn(statement, fee) ?? [])
  const [only] = fees
  const others = statements.flatMap((statement) => priceIn(statement, beside) ?? [])
  if (only && prices.length === 0 && [...fees, ...others].every(({ cents }) => cents && cents === only.cents))
    return only
  const words = statements.filter(tellsMoney).map(({ written }) => written)
  if (words.length === 0) return {}
  const [currency, another] = new Set(words.flatMap((said) => currencyIn(said) ?? []))
  return { ...(currency && !another && { currency }), open: { why: 'price', words } }
}

/** Whether a part of a sentence tells the price, and not what is paid of it. */
export const tellsPrice = (part: string): boolean => [whole, fee].some((label) => part.search(label) >= 0)
