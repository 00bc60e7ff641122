import { endOf, isOf, type Token } from '#domain/bookkeeping/spoken/tokens.ts'

/* Who has moved money, and in which direction. */

/** Unknown where a name that nobody knows stands before the payment, or where two words disagree. */
export type Way = 'in' | 'out' | undefined

export const people = ['staff', 'employee', 'customer', 'supplier', 'partner'] as const
/** A single strange sign is nobody's name. */
const isPerson = (token: Token): boolean => isOf(token, ...people) || (isOf(token, 'unknown') && token.text.length > 1)

/** Money has moved, and whoever stands before that has moved it. */
export interface Act {
  token: Token
  payer: Token | undefined
  /** "转给公司" */
  isToUs?: boolean
}
const acting = ['pays', 'charges', 'forOthers', 'claims', 'advances', 'comes', 'sends', 'refunds', 'sells'] as const
const asNear = 8

/** That a paper has come says nothing of money; "收到房租 3000 元 回单 1 张" does. */
function isAct(clause: readonly Token[], place: number): boolean {
  const token = clause[place]
  if (!isOf(token, 'comes')) return isOf(token, ...acting)
  const near = clause.slice(place, place + asNear)
  const next = near.findIndex((one, at) => at > 0 && !isOf(one, 'purpose', 'filler', 'unknown', ...people))
  const [before, came] = [near[next - 1], near[next]]
  const isBeside = before?.purpose && came && endOf(before) < came.start
  return isBeside || !isOf(came, 'papers', 'specialInvoice')
}

const ourselves = /^(?:我们|咱们|公司|我司|本公司)$/

/** Where the clause last says that we get something. */
const receiverIn = (clause: readonly Token[]): Token | undefined =>
  clause.findLast((token, place) => {
    const [before, next] = [clause[place - 1], clause[place + 1]]
    return ourselves.test(token.text) && before?.text.endsWith('给') && !(next && isPerson(next))
  })

/** "转给公司" and "给公司转" bring money; "给公司付房租" is said of what somebody pays for it. */
const isToUs = (receiver: Token | undefined, act: Token): boolean =>
  receiver !== undefined && isOf(act, 'pays') && (receiver.start > act.start || /[转打汇]/.test(act.text))

/** "银行付利息" may tell of interest that the bank gives, or of some that left through it. */
const mayPayInterest = (bank: Token, before: Token | undefined): boolean =>
  isOf(bank, 'bank') && !/^[从用由以]$/.test(before?.text ?? '')

/** Whoever stands after it pays nothing. */
const isTreated = (before: Token | undefined): boolean =>
  isOf(before, 'to', 'insteadOf') || /^[请和与]$/.test(before?.text ?? '')

export function actsIn(clause: readonly Token[]): Act[] {
  const acts: Act[] = []
  const receiver = receiverIn(clause)
  const hasInterest = clause.some(({ text }) => /^(?:银行|存款)?利息$/.test(text))
  let payer: Token | undefined
  for (const [place, token] of clause.entries()) {
    if (isPerson(token)) payer = isTreated(clause[place - 1]) ? undefined : token
    else if (isOf(token, 'oneself') || (hasInterest && mayPayInterest(token, clause[place - 1]))) payer ??= token
    else if (isAct(clause, place) || (token.purpose?.isAct && acts.length === 0))
      acts.push({ token, payer, isToUs: isToUs(receiver, token) })
  }
  return acts
}

/** "请财务付房租" asks for it, "去付了房租" tells of it. */
function requestIn(text: string, clause: readonly Token[]): string | undefined {
  const start = clause.findIndex((token) => /^(?:请|麻烦|帮我|去|将)$/.test(token.text))
  const place = clause.findIndex((token, place) => place > start && !/^(?:请|帮我|去|财务|会计|出纳)$/.test(token.text))
  const [first, act, next] = [clause[start], clause[place], clause[place + 1]]
  if (!first || !act || !isOf(act, 'pays', 'comes') || /^[了掉清]$/.test(next?.text ?? '')) return undefined
  return text.slice(first.start, endOf(act)).replace(/\s+/g, '')
}

/** From the word by which nothing has been paid yet to the payment that it speaks of. */
export function undoneIn(text: string, clause: readonly Token[]): string | undefined {
  const acts = new Set(actsIn(clause).map(({ token }) => token))
  let since: Token | undefined
  for (const [place, token] of clause.entries()) {
    if (token.kind === 'undone') return token.text
    const before = clause[place - 1]
    const start = since ?? (isOf(before, 'without', 'ahead') ? before : undefined)
    if (start && acts.has(token)) return text.slice(start.start, endOf(token)).replace(/\s+/g, '')
    if (token.kind === 'notYet') since ??= token
  }
  return requestIn(text, clause)
}

/** Paid first and come back since. */
export const isReturned = (acts: readonly Act[]): boolean => {
  const paid = acts.findIndex(({ token }) => token.kind === 'pays')
  return paid >= 0 && acts.findLastIndex(({ token }) => token.kind === 'refunds') > paid
}

/** Whether money came or went, as far as one of the words tells. */
function wayOf({ token, payer, isToUs }: Act): Way {
  if (isToUs) return 'in'
  switch (token.kind) {
    case 'sends':
    case 'sells':
      return 'in'
    case 'comes':
      return isOf(payer, 'customer', 'supplier', 'partner', 'staff', 'employee') ? undefined : 'in'
    case 'refunds':
      return isOf(payer, 'supplier', 'partner') ? 'in' : undefined
    case 'pays':
      if (isOf(payer, 'unknown', 'bank')) return undefined
      return isOf(payer, 'customer', 'supplier', 'partner') ? 'in' : 'out'
    default:
      if (token.purpose && isOf(payer, 'customer', 'supplier', 'partner')) return undefined
      return token.purpose?.received && !token.purpose.paid ? 'in' : 'out'
  }
}

/** All words that tell it have to agree. What comes back goes where the others say, or to the customer that it names. */
export function wayIn(acts: readonly Act[], tokens: readonly Token[]): Way {
  if (acts.length === 0) {
    // "沐禾家居货款 5000 元,工行" may have come from them.
    const mayCome = tokens.some(({ purpose }) => purpose?.received)
    const isOpen = mayCome && tokens.some((token, place) => isPerson(token) && !isTreated(tokens[place - 1]))
    return isOpen ? undefined : 'out'
  }
  const has = (kind: Token['kind']) => acts.some(({ token }) => token.kind === kind)
  if (has('sells') && has('refunds')) return undefined
  const telling = acts.filter(({ token }) => token.kind !== 'refunds' && token.text !== '转账')
  const isGivenBack = telling.length === 0 && !acts.some(({ payer }) => payer)
  if (isGivenBack && tokens.some((token) => isOf(token, 'customer'))) return 'out'
  const ways = new Set((telling.length > 0 ? telling : acts).flatMap((act) => wayOf(act) ?? []))
  return ways.size === 1 ? [...ways][0] : undefined
}
