import { sql } from 'drizzle-orm'
import type { SpokenPayment } from '#domain/agent/conversations/records.ts'
import { plays } from '#domain/bookkeeping/chart-roles.ts'
import { accountFinder, subjectOf } from '#domain/bookkeeping/find-accounts.ts'
import { type Names, tokensIn } from '#domain/bookkeeping/spoken/tokens.ts'
import { table, type Word } from '#domain/bookkeeping/spoken/words.ts'
import type { Day } from '#domain/dates.ts'
import { plainName } from '#domain/text.ts'
import type { Db } from '../../core/database/database.ts'
import type { Heard } from '../drafts.ts'
import { type Line, linesOf, openIn } from './booking.ts'
import { paymentIn } from './payment.ts'

interface Known {
  kind: 'partner' | 'employee' | 'department' | 'account'
  name: string
  code: string | null
}

/** Strange words by which the books call a partner, somebody who works here, or an account. */
async function namesIn(db: Db, text: string, strange: readonly string[]): Promise<Names> {
  const words = strange.map(plainName).filter((word) => word.length > 1 && !table.has(word))
  if (words.length === 0) return new Map()
  const { rows } = await db.execute<Known & Record<string, unknown>>(sql`
    select kind, name, code from (
      select 'partner' as kind, name, null as code from partners
      union all select 'employee', name, null from employees
      union all select 'department', name, null from departments
      union all select 'department', name, null from projects
      union all select 'account', name, code from accounts where is_active
    ) known
    where exists (
      select from unnest(${sql.param(words)}::text[]) word
      where strpos(regexp_replace(normalize(known.name, nfkc), '\\s', '', 'g'), word) > 0)
    order by kind, code`)
  const names = new Map<string, Word>()
  for (const known of rows) {
    const called = calledIn(text, words, known)
    if (called && !names.has(called)) names.set(called, wordFor(known))
  }
  return names
}

/** People say a part of a company's name; of an account's only 费 may be missing. */
function calledIn(text: string, words: readonly string[], { kind, name: full, code }: Known): string | undefined {
  const name = plainName(full)
  if (text.includes(name)) return name
  if (kind !== 'account') return words.find((word) => name.includes(word))
  const subject = subjectOf(name)
  return code?.includes('.') && text.includes(subject) ? subject : undefined
}

function wordFor({ kind, code }: Known): Word {
  if (kind === 'department') return { kind: 'filler' }
  if (kind !== 'account' || !code) return { kind: kind === 'employee' ? kind : 'partner' }
  if (plays({ code }, 'cash', 'bank')) return { kind: 'bank' }
  // Who owes or is owed, by which companies divide these accounts.
  const isDebt = plays({ code }, 'receivables', 'payables', 'otherReceivables', 'otherPayables')
  return isDebt ? { kind: 'partner' } : { kind: 'purpose', purpose: { code } }
}

/** An account by its code or name, where only one is meant. */
async function accountCalled(db: Db, called: string): Promise<string | undefined> {
  const { rows } = await db.execute<{ code: string; name: string }>(
    sql`select code, name from accounts where is_active order by code`,
  )
  const [code] = /^\d{4}[\d.]*/.exec(called.trim()) ?? []
  const fits = accountFinder(code ?? plainName(called).replace(/^是/, ''))
  const best = Math.max(...rows.map(fits))
  const found = rows.filter((account) => best >= 1 && fits(account) === best)
  return found.length === 1 ? found[0]?.code : undefined
}

/** Reads a payment with the names that the books know. */
export async function hear(db: Db, said: SpokenPayment, today: Day): Promise<Omit<Heard, 'said'> & { lines: Line[] }> {
  const strange = paymentIn(said.text, today)?.unread ?? []
  const heard = paymentIn(said.text, today, await namesIn(db, said.text, strange))
  if (!heard) return { lines: [], open: ['amount'], unread: strange, mixed: [] }
  const code = said.account && (await accountCalled(db, said.account))
  // A usual word, such as 货款, stands for one account where money comes and for another where it goes.
  const meant = code ? [{ code }] : tokensIn(said.account ?? '').flatMap(({ purpose }) => purpose ?? [])
  const payment = { ...heard, way: said.way ?? heard.way, ...(meant.length > 0 && { purposes: meant }) }
  return {
    lines: linesOf(payment, said),
    open: openIn(payment, said),
    unread: said.isAsked ? [] : heard.unread,
    mixed: payment.purposes.length > 1 ? heard.business : [],
  }
}
