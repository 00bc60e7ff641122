import type { Day } from '#domain/dates.ts'
import type { ContractType } from '#domain/legal/contracts/catalogues.ts'
import { absolute, type Cents, shareOf, sumOf, toCents, toDecimal } from '#domain/money.ts'
import { partiesIn } from '../reading/parties.ts'
import { plainSigns } from '../reading/plain-signs.ts'
import { dayIn, dayPattern, endOfTerm, numberIn, sumsIn } from './days-and-amounts.ts'
import { amountLeftOpen, type Facts, type Payment, planLeftOpen } from './facts.ts'

const longestTitle = 60

function titleIn(text: string): string | undefined {
  // Letters are set apart to fill the line.
  const lines = text.split('\n', 40).map((line) => line.replace(/^[#\s]+|\s+$|(?<=[一-鿿]) +(?=[一-鿿])/g, ''))
  const isTitle = (line: string) =>
    /(?:合同|协议|契约|采购订单|销售订单)书?(?: ?[(（][^)）]*[)）])?[\w-]{0,12}$/.test(line) &&
    !/[:：。,，]/.test(line) &&
    line.length <= longestTitle
  return lines.find(isTitle)
}

const types: readonly [ContractType, RegExp][] = [
  ['labor', /劳动(?:合同|协议)|^(?!.*顾问).*(?:聘[用任]|雇[佣用]|用工|返聘|实习协议)/],
  ['nda', /保密/],
  ['loan', /借款|贷款|借贷/],
  ['rental', /租赁|租房|出租|承租/],
  ['equity', /股权|增资|股东/],
  ['consultant', /顾问/],
  ['purchase', /采购|购买/],
  ['sales', /销售|经销|代销/],
  ['service', /服务|委托|开发|维护|保养|咨询|运输|推广|合作|制作|广告|设计|加工|物业|施工|工程|装修/],
]
const typeOf = (title: string): ContractType | undefined => types.find(([, words]) => words.test(title))?.[0]

const totalLabel =
  /(?:合同|协议|项目|服务|借款|租金|费用|价款|货款)?(?:总金额|总价款?|总额|总费用|价款总计|总计|合计金额)|合同(?:金额|价款|价格|价)|工程(?:总?造价|价款)|(?:费用|价款|货款|金额)(?:共计|合计)|借款(?:金额|本金|数额)|借给|出借|(?:服务|顾问|许可使用)费(?:用)?(?:总额|共计|合计|为)/g

export interface Total {
  cents?: Cents
  currency?: string
  warning?: string
}

const currencies: readonly [string, RegExp][] = [
  ['USD', /美元|美金|USD|US\$|(?<![A-Z])\$/],
  ['HKD', /港[币元]|HKD|HK\$/],
  ['EUR', /欧元|EUR|€/],
  ['MOP', /澳门元|MOP/],
  ['CNY', /人民币|RMB|CNY|[¥￥元圆]/],
]

/** A limit isn't agreed as the price, nor is what has to be paid again and again. */
const notTheTotal = /待定|不超过|不高于|最高|上限|每/
const eachTime = /^ ?(?:\/|每)/

/** Said in words and in figures, an amount is certain only where both agree. */
export function totalIn(plain: string): Total {
  for (const { index, 0: label } of plain.matchAll(totalLabel)) {
    const said = plain.slice(index + label.length, index + label.length + 90).split(/[。\n;]/, 1)[0] ?? ''
    const { text, sums } = sumsIn(said)
    const [first, second] = sums
    if (!first || first.start > 24) continue
    const isOther = notTheTotal.test(text.slice(0, first.start)) || eachTime.test(text.slice(first.end))
    if (isOther) continue
    const currency = currencies.find(([, sign]) => sign.test(text.slice(0, first.end + 4)))?.[0]
    const between = second && text.slice(first.end, second.start)
    const isSaidTwice = between !== undefined && /^[整正元圆\s]*[(,:]?\s*(?:大写|小写|人民币|即|:|\s)*$/.test(between)
    if (second && isSaidTwice && second.cents !== first.cents) return { warning: amountLeftOpen }
    return { cents: first.cents, ...(currency && { currency }) }
  }
  return {}
}

const termPattern = new RegExp(`(?:自|从)? ?(${dayPattern}) ?(?:起|开始|生效)?[,， ]?(?:至|到|-|—|~) ?(${dayPattern})`)
/** How long, never the end of a year such as "二〇二六年". */
const numeral = String.raw`(?<![\d〇零一二三四五六七八九十])(?:\d{1,2}|[一二三四五六七八九十两]{1,3})`
const length = new RegExp(
  `(?:(?<!质保|保修|保密|试用|付款|支付|还款|交货|交付|无固定)期限|有效期|租期|服务期|合同期)(?!限?[^\\n。]{0,4}无固定)[^\\n。试保]{0,12}?(${numeral}) ?(年|个月)`,
)
/** "有效期一年，自签订之日起计算" */
const sinceSigned = new RegExp(
  `(?:合同|协议)(?:有效)?期限?[^\\n。]{0,8}?(${numeral}) ?(年|个月),?自[^\\n。,]{0,10}(?:签|盖章)[^\\n。,]{0,6}日起`,
)

function termIn(plain: string, signed: Day | undefined) {
  const [whole] = termPattern.exec(plain) ?? []
  if (whole) {
    const [start, end] = [dayIn(whole), dayIn(whole.replace(new RegExp(dayPattern), ''))]
    return { ...(start && { start }), ...(end && { end }) }
  }
  const [, long, longUnit = ''] = sinceSigned.exec(plain) ?? []
  if (signed && long) return { start: signed, end: endOfTerm(signed, numberIn(long), longUnit) }
  const [, from] = new RegExp(`(?:自|从|生效日期? ?: ?) ?(${dayPattern}) ?(?:起|生效|开始|$)`, 'm').exec(plain) ?? []
  const start = from && dayIn(from)
  const [, until] = new RegExp(`(?:截止|到期|终止|届满)(?:日期?|时间)? ?(?:为|:)? ?(${dayPattern})`).exec(plain) ?? []
  const [, count, unit = ''] = length.exec(plain) ?? []
  const end = (until && dayIn(until)) ?? (start && count ? endOfTerm(start, numberIn(count), unit) : undefined)
  return { ...(start && { start }), ...(end && { end }) }
}

function signedIn(plain: string) {
  const behind = new RegExp(`(?:签订|签署|签约)(?:日期|时间)? ?(?:为|:|于)? ?(${dayPattern})`).exec(plain)?.[1]
  const before = new RegExp(`于 ?(${dayPattern})[^。\\n]{0,20}(?:签订|签署)`).exec(plain)?.[1]
  // Under the signatures.
  const below = new RegExp(`日期 ?: ?(${dayPattern})`).exec(plain.slice(-600))?.[1]
  const found = behind ?? before ?? below
  return found ? dayIn(found) : undefined
}

/** Payments are often strung together: each day begins one of its own. The comma in "1,200,500" parts nothing. */
const sentencesOf = (text: string): string[] =>
  text.split(new RegExp(`[。;\\n]|,(?<!\\d,(?=\\d{3}(?!\\d)))(?!即)(?=(?:[^,;。\n]|,(?=\\d{3})){0,20}${dayPattern})`))

function renewalIn(sentences: readonly string[]): Pick<Facts, 'renews' | 'noticeDays'> {
  const place = sentences.findIndex(
    (sentence) => /自动(?:续[约期签展订租]|延[续期长]|顺延)/.test(sentence) && !/不(?:再|得|会|予)?自动/.test(sentence),
  )
  if (place < 0) return {}
  const near = sentences.slice(Math.max(0, place - 1), place + 2).join('。')
  const [, count, unit] =
    /(?:提前|届满前|期满前|到期前) ?(\d+|[一二三四五六七八九十两]+) ?(个月|日|天)/.exec(near) ?? []
  const days = count && numberIn(count) * (unit === '个月' ? 30 : 1)
  return { renews: true, ...(days && days <= 365 && { noticeDays: days }) }
}

const stages =
  /预付款|首付款|首期款|定金|进度款|中期款|验收款|交付款|发货款|到货款|质保金|尾款|余款|第[一二三四五六七八九十\d]+(?:期|笔|次)(?:款项?|租金|费用)?/

/** Payments with a day. Where they don't make up the whole, a person has to complete them. */
function paymentsIn(sentences: readonly string[], total: Cents | undefined): Pick<Facts, 'payments' | 'warnings'> {
  const payments = sentences.flatMap((sentence): Payment[] => {
    if (!/支付|付款|付清|付 ?\d|缴纳|归还|偿还|转账/.test(sentence)) return []
    const day = dayIn(sentence)
    const percent = Number(/(\d+(?:\.\d+)?) ?%/.exec(sentence)?.[1] ?? 0)
    const [sum] = sumsIn(sentence.replace(new RegExp(dayPattern, 'g'), ' ')).sums
    const cents = sum?.cents ?? (total && percent ? shareOf(total, String(percent / 100)) : undefined)
    if (!day || !cents || /违约|滞纳|逾期|赔偿/.test(sentence)) return []
    const payer = /([甲乙])方[^,乙甲]{0,20}?(?:向[甲乙]方)?[^,]{0,20}?(?:支付|付清|缴纳|归还|偿还)/.exec(sentence)?.[1]
    return [
      {
        label: stages.exec(sentence)?.[0] ?? '合同款',
        ...(percent > 0 && percent <= 100 && { percentage: percent }),
        amount: toDecimal(cents),
        day,
        ...(payer && { payer: payer === '甲' ? 'a' : 'b' }),
      },
    ]
  })
  const isWhole = total === undefined || absolute(sumOf(payments.map(({ amount }) => toCents(amount))) - total) <= 1n
  if (payments.length === 0 || isWhole) return { payments, warnings: [] }
  return { payments: [], warnings: [planLeftOpen] }
}

/** Reads a contract by the words that contracts use. */
export function factsIn(text: string): Facts {
  const plain = plainSigns(text)
  const sentences = sentencesOf(plain)
  const title = titleIn(text)
  const [, number] = /(?:合同|协议)(?:编号|号码|号) ?: ?([\w一-鿿()[\]〔〕/-]{2,50})/.exec(plain.slice(0, 4000)) ?? []
  const { party_a: a, party_b: b } = partiesIn(text)
  const total = totalIn(plain)
  const { payments, warnings } = paymentsIn(sentences, total.cents)
  const [from = 0, to = 0] =
    /(?:合同标的|标的物?|服务内容|租赁物|产品名称) ?: ?([^\n]{4,200})/d.exec(plain)?.indices?.[1] ?? []
  const subject = text.slice(from, to).trim()
  const signed = signedIn(plain)
  const type = typeOf(title ?? '')
  return {
    ...(title && { title }),
    ...(number && { number }),
    ...(type && { type }),
    ...(a && { a }),
    ...(b && { b }),
    ...(subject && { subject }),
    ...(total.cents !== undefined && { amount: toDecimal(total.cents) }),
    ...(total.currency && { currency: total.currency }),
    ...(signed && { signed }),
    ...termIn(plain, signed),
    ...renewalIn(sentences),
    payments,
    warnings: [...(total.warning ? [total.warning] : []), ...warnings],
  }
}
