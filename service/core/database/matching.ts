import { type SQL, type SQLWrapper, sql } from 'drizzle-orm'

/** Comparing letters of either case takes twice as long, and most searches have none. */
export function contains(column: SQLWrapper, text: string): SQL {
  const pattern = `%${text.replace(/[\\%_]/g, '\\$&')}%`
  return text.toLowerCase() === text.toUpperCase() ? sql`${column} like ${pattern}` : sql`${column} ilike ${pattern}`
}

/** Unlike a pattern, this finds its way through an index in spite of the policies that keep companies apart. */
export const startsWith = (column: SQLWrapper, text: string): SQL => sql`${column} ^@ ${text}`
