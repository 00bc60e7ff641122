import { and, or, type SQL, type SQLWrapper, sql } from 'drizzle-orm'
import { type Cents, parseAmount } from '#domain/money.ts'

/** Comparing letters of either case takes twice as long, and most searches have none. */
export function contains(column: SQLWrapper, text: string): SQL {
  const pattern = `%${text.replace(/[\\%_]/g, '\\$&')}%`
  return text.toLowerCase() === text.toUpperCase() ? sql`${column} like ${pattern}` : sql`${column} ilike ${pattern}`
}

/** Unlike a pattern, this finds its way through an index in spite of the policies that keep companies apart. */
export const startsWith = (column: SQLWrapper, text: string): SQL => sql`${column} ^@ ${text}`

/** What a search may mean as an amount: 1200, 1,200.00, ¥9,510.00, 1200元. A number that begins with zeros is none. */
export function amountIn(text: string): Cents | undefined {
  const amount = /^0\d/.test(text) ? undefined : parseAmount(text.replace(/元$/, ''))
  return amount !== undefined && amount > 0n ? amount : undefined
}

/** For ordering too, where nothing may be null. */
export function isAmount(column: SQLWrapper, text: string): SQL {
  const amount = amountIn(text)
  return amount === undefined ? sql`${false}::boolean` : sql`coalesce(${column} = ${amount}, false)`
}

export const wordsIn = (text: string): string[] => text.split(/\s+/).filter(Boolean)

/** Every word stands in one of the texts, or is one of the amounts. */
export const holdsWords = (search: string, texts: readonly SQLWrapper[], amounts: readonly SQLWrapper[]) =>
  or(
    ...amounts.map((amount) => isAmount(amount, search)),
    and(
      ...wordsIn(search).map((word) =>
        or(...texts.map((text) => contains(text, word)), ...amounts.map((amount) => isAmount(amount, word))),
      ),
    ),
  )
