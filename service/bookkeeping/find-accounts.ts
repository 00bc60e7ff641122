import { plainCode } from '#domain/bookkeeping/accounts.ts'
import { subjectOf } from './account-roles.ts'
import { accountsMeant, type Meant } from './spoken/booking.ts'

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

/** By a usual word for what it holds: its part first, where it is divided. Below 1, the likelier the higher. */
function meantBy({ code, name }: Named, meant: readonly Meant[]): number {
  const fits = meant.map(({ code: whole, parts }, place) => {
    if (code === whole) return 1 / (2 * place + 3)
    const isPart = code.startsWith(`${whole}.`) && parts.some((part) => name.includes(subjectOf(part)))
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
