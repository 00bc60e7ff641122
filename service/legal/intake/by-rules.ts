/*
 * Finds the facts of a contract by patterns alone, without a model. The text is tidied once;
 * title, parties and statements are read from that, while the number, the signing day and the
 * place of the subject are looked up in a second form with plain signs. The order of the steps
 * matters: the signing day goes into the term, and the price, the roles and the term go into the
 * payments. Fields that found nothing are left out, and words that no field could take are
 * gathered under `open` by their reason.
 */
import type { ContractType } from '#domain/legal/contracts/catalogues.ts'
import { toDecimal } from '#domain/money.ts'
import { partiesIn } from '../reading/parties.ts'
import { plainSigns } from '../reading/plain-signs.ts'
import { rolesIn } from '../reading/roles.ts'
import { tidied } from '../reading/tidied.ts'
import { numberIn } from '../terms/figures.ts'
import { type Payment, paymentsOf } from '../terms/payments.ts'
import { priceOf } from '../terms/price.ts'
import { signedIn } from '../terms/signed.ts'
import { statementsOf } from '../terms/statements.ts'
import { termOf } from '../terms/term.ts'
import type { Facts } from './facts.ts'

const longestTitle = 60

/**
 * Only the first 40 lines are looked at. Spaces between Chinese characters go, and so does a
 * translation behind them: “采 购 合 同 Purchase Contract” becomes “采购合同”.
 */
function titleIn(text: string): string | undefined {
  // Letters are set apart to fill the line.
  const lines = text
    .split('\n', 40)
    .map((line) => line.replace(/^[#\s]+|\s+$|(?<=[一-鿿])\s+(?=[一-鿿])|(?<=[一-鿿]) +[A-Za-z][A-Za-z &/-]+$/g, ''))
  // A title ends in a word for such a paper, perhaps with a note in brackets and a short code
  // behind it. “附件：采购合同” has the right ending but is refused for its colon.
  const isTitle = (line: string) =>
    /(?:合同|协议|契约|采购订单|销售订单|借[条据]|意向书|备忘录)书?(?: ?[(（][^)）]*[)）])?[\w-]{0,12}$/.test(line) &&
    !/[:：。,，]/.test(line) &&
    line.length <= longestTitle
  return lines.find(isTitle)
}

/**
 * The first match wins, so narrow words stand before broad ones: “技术顾问服务合同” is `consultant`, not
 * `service`, and “销售居间合同” is `service`, not `sales`.
 */
const types: readonly [ContractType, RegExp][] = [
  ['labor', /劳动(?:合同|协议)|^(?!.*顾问).*(?:聘[用任]|雇[佣用]|用工|返聘|实习协议)/],
  ['nda', /保密/],
  ['loan', /借款|贷款|借贷|借[条据]/],
  ['rental', /租赁|租房|出租|承租/],
  ['equity', /股权|增资|股东/],
  ['consultant', /顾问/],
  ['service', /居间|中介|经纪/],
  ['purchase', /采购|购买|购销|买卖|订购|供货/],
  ['sales', /销售|经销|代销/],
  ['service', /服务|委托|开发|维护|保养|咨询|运输|推广|合作|制作|广告|设计|加工|物业|施工|工程|装修/],
]
const typeOf = (title: string): ContractType | undefined => types.find(([, words]) => words.test(title))?.[0]

function renewalIn(sentences: readonly string[]): Pick<Facts, 'renews' | 'noticeDays'> {
  const place = sentences.findIndex(
    (sentence) => /自动(?:续[约期签展订租]|延[续期长]|顺延)/.test(sentence) && !/不(?:再|得|会|予)?自动/.test(sentence),
  )
  if (place < 0) return {}
  // The notice may stand in the sentence before or after the one on renewal.
  const near = sentences.slice(Math.max(0, place - 1), place + 2).join('。')
  const [, count, unit] =
    /(?:提前|届满前|期满前|到期前) ?(\d+|[一二三四五六七八九十两]+) ?(个月|日|天)/.exec(near) ?? []
  // A month counts as 30 days, so “提前2个月” gives 60. Above 365 the notice is dropped, but the
  // renewal still counts.
  const days = count && numberIn(count) * (unit === '个月' ? 30 : 1)
  return { renews: true, ...(days && days <= 365 && { noticeDays: days }) }
}

const sideOf = { party_a: 'a', party_b: 'b' } as const

const paymentOf = ({ words, label, share, isUpTo, cents, day, payer }: Payment): Facts['payments'][number] => ({
  label: label ?? (/归还|偿还|还清|还款/.test(words) ? '还款' : '合同款'),
  ...(share !== undefined && !isUpTo && { percentage: share }),
  amount: toDecimal(cents),
  day,
  ...(payer && { payer: sideOf[payer] }),
})

/** Reads a contract by the words that contracts use, its paragraphs in one line each. */
export function factsIn(written: string): Facts {
  const text = tidied(written)
  const plain = plainSigns(text)
  const statements = statementsOf(text)
  const title = titleIn(text)
  const [, number] =
    /(?:合同|协议|订单)(?:编号|号码|号) ?: ?([\w一-鿿()[\]〔〕/-]{2,50})/.exec(plain.slice(0, 4000)) ?? []
  const { party_a: a, party_b: b, others, open: noNames } = partiesIn(text)
  const price = priceOf(statements)
  const signed = signedIn(plain)
  const { open: endless, ...term } = termOf(statements, signed)
  const paid = paymentsOf(statements, { price, roles: rolesIn(text), term })
  // The positions are found in `plain` but cut `text`, so both must match character by character.
  // Without a match both are 0 and the subject is empty.
  const [from = 0, to = 0] =
    /(?:合同标的|标的物?|服务内容|租赁物|(?:产品|项目|工程)名称) ?: ?([^\n]{4,200})/d.exec(plain)?.indices?.[1] ?? []
  const [subject = ''] = text
    .slice(from, to)
    .trim()
    .split(/\t| {2,}|\s(?=[一-鿿]{2,6}[:：])/, 1)
  const type = typeOf(title ?? '')
  const open = {
    party: noNames,
    others,
    [price.open?.why ?? 'price']: price.open?.words ?? [],
    [paid.contradiction ? 'plan' : 'payment']: paid.open,
    term: endless ? [endless] : [],
  }
  return {
    ...(title && { title }),
    // A blank line, or the next label.
    ...(number && /\d/.test(number) && { number }),
    ...(type && { type }),
    ...(a && { a }),
    ...(b && { b }),
    ...(subject && { subject }),
    ...(price.cents !== undefined && { amount: toDecimal(price.cents) }),
    ...(paid.currency && { currency: paid.currency }),
    ...(signed && { signed }),
    ...term,
    ...renewalIn(statements.map((statement) => statement.plain)),
    payments: paid.plan.map(paymentOf),
    open: Object.fromEntries(Object.entries(open).filter(([, words]) => words.length > 0)),
  }
}
