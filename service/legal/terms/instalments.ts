import type { Day } from '#domain/dates.ts'
import type { Cents } from '#domain/money.ts'
import { type Side, sideNames } from '../reading/roles.ts'
import { dayIn, dayPattern, sumsIn } from './figures.ts'
import { tellsPrice } from './price.ts'
import { conditional, partsOf, type Statement } from './statements.ts'

/** One payment of several, as far as the contract tells it. */
export interface Instalment {
  /** The sentence that it stands in. */
  words: string
  label?: string
  /** In percent of the price. */
  share?: number
  /** The share counts what was paid before: "付至 60%". */
  isUpTo?: boolean
  cents?: Cents
  /** Whatever the others leave. */
  isRest?: boolean
  day?: Day
  payer?: Side
  /** Comes again and again, or names several days or amounts. */
  isUnclear?: boolean
  /** Isn't a part of the price: what is deposited, lent or used up. */
  isBeside?: boolean
}

const stages =
  /预付款|首付款|首期款|定金|进度款|中期款|验收款|交付款|发货款|到货款|质保金|质量保证金|尾款|余款|第[一二三四五六七八九十\d]+(?:期|笔|次)(?:款项?|租金|费用)?/
/** Not "付款后", which only tells when something else is due. */
const pays =
  /(?:支付|付款|付清|付至|预付|缴[纳付]|交[纳付](?=押|保|定|租)|(?:归还|偿还)(?=[^,]{0,12}(?:款|本金|本息|利息|欠|借|\d)|$)|还清|还款|还本|还(?= ?\d)|付息|转账|汇[入至款]|打入|结清(?!费用|手续)|结算(?!价|金额|单|审)|(?<!交)付(?= ?(?:\d|合同|全|余|剩|首|定|尾)))(?!凭证|条件|方式|义务|责任|账户|[^,]{0,5}(?:后|前|时(?!间)|之日))/
const again =
  /每(?:个?月|季|年|半年|周|学期|[一二三两四六\d]+个月)|(?:按|逐)(?:月|季|年|半年|周|批|实际)|[月季年]付|月结|[当次上下][月季]/
const rest = /余款|余额|剩余|其余|余下|尾款/
const whole = /全部|全[额款]|一次(?!支付\d)|付清|结清|还清/
const soon = /[\d一二三四五六七八九十] ?个?(?:工作|自然)?(?:日|天|月|周)(?:之?内|后)|当[日天]|之日/
const upTo = /付款?(?:至|到)[^%]{0,16}%/
/** "付款条件：月结30天" */
const ofPaying = /^(?:付款|支付|结算|还款)(?:条件|方式|期限|时间|进度|安排)(?=:|$)/
const beside = /押金|(?<!质量)保证金|水电费|物业费|[实认]缴(?!部分)/
/** What is owed by now, before anything is said of paying it. */
const owedSoFar = /[尚仍共实]欠/
/** In percent of the price, and not of a tax or for a year. */
function shareIn(part: string): number | undefined {
  for (const { 0: found, 1: figure, index } of part.matchAll(/(?<![\d.])(\d{1,3}(?:\.\d+)?) ?%/g)) {
    const isRate = /(?:税率?|利率|年化|利息)[为按是: ]{0,3}$/.test(part.slice(Math.max(0, index - 8), index))
    const isTax = /^ ?的?(?:增值税|税|专用|专票|普票|发票)/.test(part.slice(index + found.length))
    if (!isRate && !isTax && Number(figure) > 0 && Number(figure) <= 100) return Number(figure)
  }
  return undefined
}

type Roles = ReadonlyMap<string, Side>

function payerIn(before: string, roles: Roles): Side | undefined {
  const names = new Map<string, Side>([[sideNames.party_a, 'party_a'], [sideNames.party_b, 'party_b'], ...roles])
  const [name = ''] = new RegExp(`(?<![向给被])(?:${[...names.keys()].join('|')})`).exec(before) ?? []
  return names.get(name)
}

type Told = Omit<Instalment, 'words'>

function toldIn(part: string, roles: Roles): Told {
  const days = new Set([...part.matchAll(new RegExp(dayPattern, 'g'))].map(([written]) => dayIn(written)))
  const amounts = new Set(sumsIn(part.replace(new RegExp(dayPattern, 'g'), ' ')).sums.map(({ cents }) => cents))
  const [[day], [cents], share, [label]] = [days, amounts, shareIn(part), stages.exec(part) ?? []]
  const duty = part.search(pays)
  // What is delivered each month isn't paid each month.
  const isAgain = again.test(part) && (duty >= 0 || /[费款租息]|元|[付结]$|月结|工资/.test(part))
  const payer = duty < 0 ? undefined : payerIn(part.slice(0, duty), roles)
  return {
    ...(label && { label }),
    ...(share !== undefined && { share }),
    ...(share !== undefined && upTo.test(part) && { isUpTo: true }),
    ...(cents !== undefined && { cents }),
    ...(rest.test(part) && { isRest: true }),
    ...(day && { day }),
    ...(payer && { payer }),
    ...((isAgain || days.size > 1 || amounts.size > 1) && { isUnclear: true }),
    ...(beside.test(part) && { isBeside: true }),
  }
}

export const hasAmount = ({ cents, share, isRest }: Told): boolean => (cents ?? share ?? isRest) !== undefined
/** "签订后付40%，即96,000元" is one payment. */
const goesOn = /^(?:即|计|合|共|金额|大写|小写|也就是)/

const isAnother = (last: Told, told: Told, part: string): boolean =>
  !goesOn.test(part) && ((hasAmount(last) && hasAmount(told)) || (last.day !== undefined && told.day !== undefined))

/** Whatever a sentence says of paying, one by one. */
export function instalmentsIn({ written: words, plain, below = '' }: Statement, roles: Roles): Instalment[] {
  const found: Instalment[] = []
  let isDue = /付款|支付|还款/.test(below)
  /** An amount before anything is said of paying it: "服务费为成交价的2%，甲方应于当日支付". */
  let context: Told | undefined
  /** After "每半年支付一次", a payment with a day is only the first of many. */
  let comesAgain = false
  for (const part of partsOf(plain)) {
    if (conditional.test(part)) break
    if (owedSoFar.test(part)) continue
    const [isDuty, told, last] = [pays.test(part), toldIn(part, roles), found.at(-1)]
    isDue ||= isDuty || ofPaying.test(part) || (told.label !== undefined && hasAmount(told))
    const isContext = !last && !told.day && !told.isUnclear
    if (!isDuty && !told.label && (isContext || tellsPrice(part))) {
      if (hasAmount(told) && !tellsPrice(part)) context = told
    } else if (last && !isAnother(last, told, part)) {
      Object.assign(last, told, last.label && { label: last.label })
    } else if (hasAmount(told) || told.day || told.isUnclear || (isDuty && (whole.test(part) || soon.test(part)))) {
      const isAll = isDuty && whole.test(part) && !hasAmount(told)
      found.push({
        words,
        ...(last?.payer && { payer: last.payer }),
        ...told,
        ...(isAll && { isRest: true }),
        ...(comesAgain && { isUnclear: true }),
      })
    }
    comesAgain ||= isDuty && told.isUnclear === true && !told.day && !hasAmount(told)
  }
  if (!isDue) return []
  return found.length === 0 && context ? [{ words, ...context, isUnclear: true }] : found
}
