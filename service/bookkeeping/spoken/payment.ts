import type { Day } from '#domain/dates.ts'
import { daysIn, impossibleDaysIn, isQuery, withoutTimes } from '../../agent/index.ts'
import { amountsIn, clausesOf, strangeClausesIn, withoutAmounts } from './figures.ts'
import { endOf, type Names, type Token, tokensIn } from './tokens.ts'
import type { Purpose } from './words.ts'

/** What the words tell of one payment. */
export interface Payment {
  /** Stretches that neither the table nor the books know. */
  unread: string[]
  /** The word by which nothing has been paid, or nothing is to be booked. */
  undone?: string
  /** By which other payments of the same sentence are meant as well. */
  act?: string
  /** Unknown where a name that nobody knows stands before the payment. */
  way?: 'in' | 'out'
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
const quantities =
  /(?:\d+|[一二两三四五六七八九十]+)\s*(?:个月|个|台|件|箱|套|本|支|盒|桶|吨|批|辆|人|位|份|条|把|瓶|包)/g
const notes = /(?:备注|摘要|说明|用途|事由)[^,。;\n]*/g

const people = ['staff', 'employee', 'customer', 'supplier', 'partner', 'unknown'] as const
const isPerson = ({ kind }: Token): boolean => people.some((one) => one === kind)
const isOf = (token: Token | undefined, ...kinds: readonly Token['kind'][]): boolean =>
  token !== undefined && kinds.includes(token.kind)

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

/** Money has moved, and whoever stands before that has moved it. */
interface Act {
  token: Token
  payer: Token | undefined
}
const acting = ['pays', 'charges', 'forOthers', 'claims', 'advances', 'comes', 'sends', 'refunds', 'sells'] as const
const asNear = 8

/** That a paper has come says nothing of money. */
function isAct(clause: readonly Token[], place: number): boolean {
  const token = clause[place]
  if (!isOf(token, 'comes')) return token?.purpose?.isAct === true || isOf(token, ...acting)
  const next = clause.slice(place + 1, place + asNear).find((one) => !isOf(one, 'purpose', 'filler', 'unknown'))
  return !isOf(next, 'papers', 'specialInvoice')
}

function actsIn(clause: readonly Token[]): Act[] {
  const acts: Act[] = []
  let payer: Token | undefined
  for (const [place, token] of clause.entries()) {
    if (isPerson(token)) payer = isOf(clause[place - 1], 'to', 'insteadOf') ? undefined : token
    else if (isOf(token, 'oneself')) payer ??= token
    else if (isAct(clause, place)) acts.push({ token, payer })
  }
  return acts
}

/** From the word by which nothing has been paid yet to the payment that it speaks of. */
function undoneIn(text: string, clause: readonly Token[]): string | undefined {
  const acts = new Set(actsIn(clause).map(({ token }) => token))
  let since: Token | undefined
  for (const [place, token] of clause.entries()) {
    if (token.kind === 'undone') return token.text
    const before = clause[place - 1]
    const start = since ?? (isOf(before, 'without', 'ahead') ? before : undefined)
    if (start && acts.has(token)) return text.slice(start.start, endOf(token)).replace(/\s+/g, '')
    if (token.kind === 'notYet') since ??= token
  }
  return undefined
}

/** Paid first and come back since. */
const isReturned = (acts: readonly Act[]): boolean => {
  const paid = acts.findIndex(({ token }) => token.kind === 'pays')
  return paid >= 0 && acts.findLastIndex(({ token }) => token.kind === 'refunds') > paid
}

/** Several words may name one purpose; what was bought tells it only where nothing else does. */
function purposesIn(tokens: readonly Token[]): Purpose[] {
  const keyOf = ({ paid, received, part, code }: Purpose) => [paid, received, part, code].join()
  const named = [...new Map(tokens.flatMap(({ purpose }) => (purpose ? [[keyOf(purpose), purpose]] : []))).values()]
  const isSaidBetter = ({ isGoods, isWhole, paid }: Purpose) =>
    named.some((one) => (isGoods && !one.isGoods) || (isWhole && !one.isWhole && one.paid === paid))
  return named.filter((purpose) => !isSaidBetter(purpose))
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

const clausesIn = (tokens: readonly Token[]): Token[][] => {
  const clauses: Token[][] = [[]]
  for (const token of tokens) {
    if (token.kind === 'end') clauses.push([])
    else clauses.at(-1)?.push(token)
  }
  return clauses
}

/** Whether money came or went, as far as one of the words tells. */
function wayOf({ token, payer }: Act): Payment['way'] {
  switch (token.kind) {
    case 'sends':
    case 'sells':
      return 'in'
    case 'comes':
      return isOf(payer, 'customer', 'supplier', 'partner', 'staff', 'employee') ? undefined : 'in'
    case 'refunds':
      return isOf(payer, 'supplier', 'partner') ? 'in' : undefined
    case 'pays':
      if (isOf(payer, 'unknown')) return undefined
      return isOf(payer, 'customer', 'supplier', 'partner') ? 'in' : 'out'
    default:
      return token.purpose && !token.purpose.paid ? 'in' : 'out'
  }
}

/** All words that tell it have to agree. What comes back goes where the others say, or to the customer that it names. */
function wayIn(acts: readonly Act[], tokens: readonly Token[]): Payment['way'] {
  if (acts.length === 0) return 'out'
  const telling = acts.filter(({ token }) => token.kind !== 'refunds' && token.text !== '转账')
  const [way, another] = new Set((telling.length > 0 ? telling : acts).map(wayOf))
  const isGivenBack = telling.length === 0 && !acts.some(({ payer }) => payer)
  if (isGivenBack && tokens.some((token) => isOf(token, 'customer'))) return 'out'
  return another ? undefined : way
}

const shortKinds = ['purpose', 'filler', 'cash', 'bank', 'papers', 'specialInvoice', 'without', 'end'] as const

/** Fits the words together; nothing where they tell of no payment. */
export function paymentIn(text: string, today: Day, names?: Names): Payment | undefined {
  if (isQuery(text)) return undefined
  const strange = strangeClausesIn(text)
  const said = clausesOf(text).filter((clause) => !strange.includes(clause))
  const plain = withoutTimes(withoutAmounts(said.join(',')).replace(notes, ' ')).replace(quantities, ' ')
  const tokens = withoutApposed(tokensIn(plain, names))
  if (tokens.some((token) => isOf(token, 'elsewhere'))) return undefined
  const clauses = clausesIn(tokens)
  const acts = clauses.flatMap(actsIn)
  const purposes = purposesIn(tokens)
  const [purpose] = purposes.length === 1 ? purposes : []
  const [undone = isReturned(acts) ? '退回' : undefined] = clauses.flatMap((clause) => undoneIn(plain, clause) ?? [])
  // "快递费 20 元" is short for having paid it.
  const isShort = amountsIn(text).length > 0 && tokens.every((token) => isOf(token, ...shortKinds))
  const isPaid = purposes.length > 0 && purposes.every(({ paid }) => paid)
  if (acts.length === 0 && !undone && !(isShort && isPaid)) return undefined

  const way = wayIn(acts, tokens)
  const isRefund = acts.some(({ token }) => isOf(token, 'refunds'))
  const byStaff = acts.filter(
    (act) => isOf(act.payer, 'staff', 'employee', 'oneself') && !isOf(act.token, 'comes', 'sends'),
  )
  const isOwn =
    byStaff.some(({ token }) => isOf(token, 'pays', 'purpose')) && !tokens.some((token) => isOf(token, 'ownMoney'))
  const isStrange = (token: Token, place: number): boolean => {
    if (isOf(token, 'unknown', 'unsure', 'forOthers', 'insteadOf')) return true
    if (isOf(token, 'notYet')) return !undone
    // "现金,无" tells of the papers.
    if (isOf(token, 'without')) return !undone && !isOf(tokens[place + 1], 'papers') && !isOf(tokens[place - 1], 'end')
    if (isOf(token, 'charges')) return !['financialExpenses', 'taxes'].includes(purpose?.paid ?? '')
    if (isOf(token, 'customer')) return way === 'out' && !isRefund
    if (isOf(token, 'oneself')) return !byStaff.some((act) => act.token.start > token.start)
    return isOf(token, 'staff', 'employee') && !purpose?.isOfStaff && !byStaff.some(({ payer }) => payer === token)
  }
  return {
    ...(way && { way }),
    isAdvanced: way === 'out' && (isOwn || tokens.some((token) => isOf(token, 'advances'))),
    isRefund,
    ...(undone && { undone }),
    ...(acts[0] && { act: acts[0].token.text }),
    unread: [...stretchesOf(plain, tokens.filter(isStrange)), ...strange, ...strangeDaysIn(text, today)],
    purposes,
    business: tokens.flatMap((token) => (token.purpose ? token.text : [])),
    isSale: tokens.some((token) => isOf(token, 'sells')),
    hasSpecialInvoice: tokens.some((token) => isOf(token, 'specialInvoice')),
  }
}
