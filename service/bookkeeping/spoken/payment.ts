import { clausesIn, endOf, isOf, type Names, type Token, tokensIn } from '#domain/bookkeeping/spoken/tokens.ts'
import type { Purpose } from '#domain/bookkeeping/spoken/words.ts'
import type { Day } from '#domain/dates.ts'
import { daysIn, impossibleDaysIn, isQuery, withoutTimes } from '../../agent/index.ts'
import { type Act, actsIn, isReturned, people, undoneIn, type Way, wayIn } from './acts.ts'
import { amountsIn, clausesOf, measure, strangeClausesIn, withoutAmounts } from './figures.ts'

/** What the words tell of one payment. */
export interface Payment {
  /** Stretches that neither the table nor the books know. */
  unread: string[]
  /** The word by which nothing has been paid, or nothing is to be booked. */
  undone?: string
  /** By which other payments of the same sentence are meant as well. */
  act?: string
  way: Way
  /** Somebody has paid for the company, which owes it to them. */
  isAdvanced: boolean
  /** Something comes back that was paid before. */
  isRefund: boolean
  /** What it was for: with several, one amount isn't enough. */
  purposes: readonly Purpose[]
  business: readonly string[]
  isSale: boolean
  hasSpecialInvoice: boolean
}

const surnames =
  '赵钱孙李周吴郑王冯陈褚卫蒋沈韩杨朱秦许何吕施张孔曹严华金魏陶姜戚谢邹喻柏苏潘葛范彭郎鲁韦马苗方俞任袁柳唐费廉薛雷贺倪汤殷罗毕郝安常于傅康余顾孟黄穆萧尹姚邵汪毛狄米戴宋庞熊纪舒屈项祝董梁杜阮蓝季贾江童颜郭梅林钟徐邱骆高夏蔡田樊胡凌霍万柯管卢莫房解丁邓洪包石崔吉龚程裴陆荣翁曲段侯宁甘武刘龙叶白赖卓池谭申冉牛温庄晏柴瞿习艾向古易廖聂曾关'
const personName = new RegExp(`^(?:[小老阿]\\p{Script=Han}|[${surnames}]\\p{Script=Han}{1,2})$`, 'u')

/** "Two printers", "three months" or "a batch" say nothing of how something is booked. */
const quantities = new RegExp(`(?:\\d+|[一二两三四五六七八九十]+)\\s*(?:个月|个|${measure})`, 'g')
const notes = /(?:备注|摘要|说明|用途|事由)[^,。;\n]*/g

/** Whoever is called "股东张三" is known by what they are. */
const withoutApposed = (tokens: readonly Token[]): Token[] =>
  tokens.filter(
    ({ kind, text }, place) =>
      !(
        kind === 'unknown' &&
        personName.test(text) &&
        isOf(tokens[place - 1], 'staff', 'customer', 'supplier', 'claims')
      ),
  )

/** Several words may name one purpose; what was bought tells it only where nothing else does. */
function purposesIn(tokens: readonly Token[]): Purpose[] {
  const keyOf = ({ paid, received, part, code }: Purpose) => [paid, received, part, code].join()
  const named = [...new Map(tokens.flatMap(({ purpose }) => (purpose ? [[keyOf(purpose), purpose]] : []))).values()]
  const hasGuests = tokens.some((token) => /请|招待/.test(token.text) || isOf(token, 'customer', 'supplier', 'partner'))
  const isSaidBetter = ({ isGoods, isWhole, paid }: Purpose) =>
    named.some((one) => (isGoods && !one.isGoods) || (isWhole && !one.isWhole && one.paid === paid))
  return named
    .filter((purpose) => !isSaidBetter(purpose))
    .map((purpose) => (purpose.isForGuests && !hasGuests ? {} : purpose))
}

/** What stands side by side is told as one. */
function stretchesOf(text: string, tokens: readonly Token[]): string[] {
  const stretches: { start: number; end: number }[] = []
  for (const token of tokens) {
    const before = stretches.at(-1)
    const isNext = before && /^ ?$/.test(text.slice(before.end, token.start))
    if (isNext) before.end = endOf(token)
    else stretches.push({ start: token.start, end: endOf(token) })
  }
  return stretches.map(({ start, end }) => text.slice(start, end))
}

/** Days on which nothing can have been, and those of which only one can be meant. */
function strangeDaysIn(text: string, today: Day): string[] {
  const days = daysIn(text, today)
  const isUnclear = new Set(days.map(({ start }) => start)).size > 1
  return [...impossibleDaysIn(text, today), ...(isUnclear ? days.map((day) => day.text) : [])]
}

/** A day that is still to come, where it is the payment's own. */
function futureDayIn(text: string, today: Day): string | undefined {
  const ofPayments = [text, ...clausesOf(text).filter((clause) => amountsIn(clause).length > 0)]
  const days = ofPayments.map((part) => daysIn(part, today))
  return days.find((own) => own.length > 0 && own.every(({ start }) => start > today))?.[0]?.text
}

interface Told {
  way: Way
  purpose: Purpose | undefined
  isUndone: boolean
  isRefund: boolean
  /** Where somebody of the company has paid. */
  byStaff: readonly Act[]
}

/** "现金,无" and "尚未收到发票" tell of the papers, "没用现金" doesn't. */
function isOfPapers(tokens: readonly Token[], place: number): boolean {
  if (isOf(tokens[place + 1], 'papers')) return true
  if (!isOf(tokens[place - 1], 'end')) return false
  const [rest = []] = clausesIn(tokens.slice(place + 1))
  return rest.length === 0 || rest.some((token) => isOf(token, 'papers'))
}

/** Words that aren't known, or stand where they tell nothing that the rules could book. */
function strangeAmong(tokens: readonly Token[], { way, purpose, isUndone, isRefund, byStaff }: Told): Token[] {
  const isClaim = tokens.some((token) => isOf(token, 'claims'))
  const isTraded = tokens.some((token) => isOf(token, 'sells') || /[买购]/.test(token.text))
  const isGivenBack = tokens.some((token) => /^(?:归?还|还给|偿还|还清)$/.test(token.text))
  const payers = new Set(byStaff.map(({ payer }) => payer))
  const lastPaid = byStaff.at(-1)?.token.start ?? 0
  const isBankCharge = purpose?.paid === 'financialExpenses' || purpose?.paid === 'taxes'
  return tokens.filter((token, place) => {
    switch (token.kind) {
      case 'unknown':
      case 'unsure':
      case 'forOthers':
      case 'insteadOf':
        return true
      case 'notYet':
        return !isUndone
      case 'without':
        return !isUndone && !isOfPapers(tokens, place)
      case 'charges':
        return !isBankCharge
      case 'equipment':
        return isTraded
      case 'advances':
        // Whether it is in the books already as owed to them, only the person knows.
        return isGivenBack
      case 'customer':
        return way === 'out' && !isRefund
      case 'oneself':
        return !purpose?.isOfStaff && !isClaim && token.start >= lastPaid
      case 'staff':
      case 'employee':
        return !purpose?.isOfStaff && !isClaim && !payers.has(token)
      default:
        return false
    }
  })
}

const shortKinds = [
  'purpose',
  'equipment',
  'filler',
  'cash',
  'bank',
  'papers',
  'specialInvoice',
  'without',
  'end',
] as const

/** "快递费 20 元" is short for having paid it; with how it was paid, strange words may stand beside it. */
const isShort = (tokens: readonly Token[], purposes: readonly Purpose[]): boolean => {
  const isPaid = tokens.some((token) => isOf(token, 'cash', 'bank'))
  const kinds = isPaid ? ([...shortKinds, ...people, 'unknown', 'to'] as const) : shortKinds
  return purposes.length > 0 && purposes.every(({ paid }) => paid) && tokens.every((token) => isOf(token, ...kinds))
}

/** Fits the words together; nothing where they tell of no payment. */
export function paymentIn(text: string, today: Day, names?: Names): Payment | undefined {
  if (isQuery(text)) return undefined
  const besides = strangeClausesIn(text)
  const said = clausesOf(text).filter((clause) => !besides.includes(clause))
  const plain = withoutTimes(withoutAmounts(said.join(',')).replace(notes, ' ')).replace(quantities, ' ')
  const tokens = withoutApposed(tokensIn(plain, names))
  const has = (...kinds: Token['kind'][]) => tokens.some((token) => isOf(token, ...kinds))
  const clauses = clausesIn(tokens)
  const acts = clauses.flatMap(actsIn)
  const purposes = purposesIn(tokens)
  const [undone = isReturned(acts) ? '退回' : futureDayIn(text, today)] = clauses.flatMap(
    (clause) => undoneIn(plain, clause) ?? [],
  )
  const isPayment = acts.length > 0 || undone || (amountsIn(text).length > 0 && isShort(tokens, purposes))
  if (!isPayment || has('elsewhere')) return undefined

  const way = wayIn(acts, tokens)
  const byStaff = acts.filter(
    (act) => isOf(act.payer, 'staff', 'employee', 'oneself') && !act.isToUs && !isOf(act.token, 'comes', 'sends'),
  )
  const hasPaidThemselves = byStaff.some(({ token }) => isOf(token, 'pays', 'purpose')) && !has('ownMoney')
  // "报销老板垫付的房租,现金": what was owed to them has been paid.
  const isPaidBack = /claims.*advances/.test(tokens.map(({ kind }) => kind).join(' ')) && has('cash', 'bank')
  const isRefund = has('refunds')
  const purpose = purposes.length === 1 ? purposes[0] : undefined
  const strange = strangeAmong(tokens, { way, purpose, isUndone: undone !== undefined, isRefund, byStaff })
  return {
    way,
    purposes,
    business: tokens.flatMap((token) => (token.purpose ? token.text : [])),
    ...(undone && { undone }),
    ...(acts[0] && { act: acts[0].token.text }),
    unread: [...stretchesOf(plain, strange), ...besides, ...strangeDaysIn(text, today)],
    isAdvanced: way === 'out' && !isPaidBack && (hasPaidThemselves || has('advances')),
    isRefund,
    isSale: has('sells'),
    hasSpecialInvoice: has('specialInvoice'),
  }
}
