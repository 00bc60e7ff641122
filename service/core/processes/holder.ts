import { randomBytes } from 'node:crypto'
import { type SQL, sql } from 'drizzle-orm'
import type { PgColumn } from 'drizzle-orm/pg-core'
import { newId } from '../ids.ts'

/** With this begins every id under which this process holds work. */
export const ownMark = randomBytes(4).toString('hex')

/** Whoever holds a piece of work until its lease runs out. Once its process has ended, others needn't wait so long. */
export const newHolder = (): string => ownMark + newId().slice(ownMark.length)

export const isHeldBy = (holder: PgColumn, marks: readonly string[]): SQL =>
  sql`left(${holder}::text, ${ownMark.length}) = any(${sql.param(marks)}::text[])`
