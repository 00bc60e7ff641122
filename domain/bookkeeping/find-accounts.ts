import { AccountCodes, type ChartRole, isExpense } from './chart-roles.ts'
import { type Token, tokensIn } from './spoken/tokens.ts'

/** People leave out the dots: 100201 is 1002.01. */
const plainCode = (code: string): string => code.replaceAll('.', '')

/** 差旅费 is about 差旅, and so is 差旅交通费. */
export const subjectOf = (name: string): string => name.replace(/费用?$/, '')

interface Meant {
  code: string
  /** Usual names of the part that is meant, where that account is divided. */
  parts: readonly string[]
}

const rolesOf = ({ kind, purpose }: Token): ChartRole[] => {
  const { paid, received, among = [] } = purpose ?? {}
  if (kind === 'cash' || kind === 'bank') return [kind]
  return kind === 'sells' ? ['revenue'] : [paid, received, ...among].filter((role) => role !== undefined)
}

/** The accounts that stand for a text of usual words alone, likely ones first: 房租, 手续费. */
function accountsMeant(text: string): Meant[] {
  const tokens = tokensIn(text)
  if (tokens.some(({ kind }) => kind === 'unknown')) return []
  return tokens.flatMap((token) =>
    rolesOf(token).map((role) => ({
      code: AccountCodes[role],
      parts: isExpense(role) ? (token.purpose?.part?.split('、') ?? []) : [token.text],
    })),
  )
}

interface Named {
  code: string
  name: string
}

/** By what the books call it: the whole code first, then what begins so, then what only holds it. */
function calledBy({ code, name }: Named, text: string): number {
  const digits = /^[\d.]+$/.test(text) ? plainCode(text) : ''
  if (code === text || (digits && plainCode(code) === digits)) return 4
  if (name === text) return 3
  if ((digits && plainCode(code).startsWith(digits)) || name.startsWith(text)) return 2
  return `${code} ${name}`.includes(text) ? 1 : 0
}

/** 工行 is 工商银行. */
const isShortFor = (short: string, name: string): boolean => {
  let from = 0
  return [...short].every((sign) => {
    from = name.indexOf(sign, from) + 1
    return from > 0
  })
}

/** By a usual word for what it holds: its part first, where it is divided. Below 1, the likelier the higher. */
function meantBy({ code, name }: Named, meant: readonly Meant[]): number {
  const fits = meant.map(({ code: whole, parts }, place) => {
    if (code === whole) return 1 / (2 * place + 3)
    const isPart = code.startsWith(`${whole}.`) && parts.some((part) => isShortFor(subjectOf(part), name))
    return isPart ? 1 / (2 * place + 2) : 0
  })
  return Math.max(0, ...fits)
}

/** How well an account fits what somebody looks for; 0 where it doesn't. */
export function accountFinder(search: string): (account: Named) => number {
  const text = search.trim().toLowerCase()
  const meant = accountsMeant(text)
  return ({ code, name }) => {
    const account = { code, name: name.toLowerCase() }
    return calledBy(account, text) || meantBy(account, meant)
  }
}

interface Listed extends Named {
  id: string
  parent_id: string | null
}

/**
 * Those that fit what somebody looks for, best ones first. Vouchers name the last level only: whoever looks for the bank
 * deposits wants one of the accounts below them.
 */
export function accountsFor<One extends Listed>(accounts: readonly One[], search: string): readonly One[] {
  if (search.trim() === '') return accounts
  const fits = accountFinder(search)
  const byId = new Map(accounts.map((account) => [account.id, account]))
  const fitOf = (account: One): number => {
    const parent = byId.get(account.parent_id ?? '')
    return fits(account) || (parent ? fitOf(parent) : 0)
  }
  return accounts
    .map((account) => ({ account, fit: fitOf(account) }))
    .filter(({ fit }) => fit > 0)
    .sort((one, other) => other.fit - one.fit)
    .map(({ account }) => account)
}
