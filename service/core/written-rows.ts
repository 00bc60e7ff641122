import { eq } from 'drizzle-orm'
import type { PgColumn, PgTable } from 'drizzle-orm/pg-core'
import type { z } from 'zod'
import type { AuditEntityType } from '#domain/audit/labels.ts'
import { changedValues, logAct } from './audit/audit.ts'
import type { Db } from './database/database.ts'
import { type ColumnOf, fields } from './fields.ts'
import { newId } from './ids.ts'
import { existingId, notFound } from './refusal.ts'
import { checkSeen } from './seen.ts'

/** The columns that hold what a form sends. */
type ColumnsOf<Body> = { [Name in keyof Body as ColumnOf<Name>]: Body[Name] }

type TableOf<Body> = PgTable & { id: PgColumn; createdAt: PgColumn; $inferSelect: ColumnsOf<Body> & { id: string } }

interface Kind<Body> {
  /** What is written and told of one. Each field has a column. */
  fields: z.ZodObject & z.ZodType<Body>
  entityType: AuditEntityType
  /** As refusals name it: "问题". */
  what: string
  /** Those fields that the operation log keeps. */
  logged: readonly (keyof Body)[]
}

type Change<Body> = { [Name in keyof Body]?: Body[Name] | undefined } & { seen?: object | undefined }

/** Rows that operators write in the console, such as questions or links. A change names only what it changes. */
export function writtenRows<Body extends object>(table: TableOf<Body>, kind: Kind<Body>) {
  const { entityType, what, logged } = kind
  type Written = Body & { id: string }
  const written = fields('id', ...Object.keys(kind.fields.shape))

  const toWritten = (row: object) => written.toPayload(row as Record<string, unknown>) as Written
  const columnsOf = (body: object) => written.toRow(body as Record<string, unknown>)
  const told = fields(...(logged as readonly string[])).pick

  async function lock(db: Db, id: string): Promise<Written> {
    const place = eq(table.id, existingId(id, what))
    const [row] = await db
      .select()
      .from(table as PgTable)
      .where(place)
      .for('update')
    if (!row) throw notFound(what)
    return toWritten(row)
  }

  return {
    toWritten,

    create: async (db: Db, body: Body, now: Date): Promise<Written> => {
      const item = { ...body, id: newId(now.getTime()) }
      await db.insert(table as PgTable).values({ ...columnsOf(item), createdAt: now })
      await logAct(db, { action: 'create', entityType, entityId: item.id, newValues: told(item) })
      return item
    },

    change: async (db: Db, id: string, { seen, ...body }: Change<Body>): Promise<Written> => {
      const before = await lock(db, id)
      const change = columnsOf(body)
      const after = toWritten({ ...columnsOf(before), ...change, id: before.id })
      checkSeen(`该${what}`, seen, before, after)
      if (Object.keys(change).length > 0)
        await db
          .update(table as PgTable)
          .set(change)
          .where(eq(table.id, before.id))
      const values = changedValues(told(before), told(after))
      await logAct(db, { action: 'update', entityType, entityId: before.id, ...values })
      return after
    },

    remove: async (db: Db, id: string): Promise<{ id: string }> => {
      const item = await lock(db, id)
      await db.delete(table).where(eq(table.id, item.id))
      await logAct(db, { action: 'delete', entityType, entityId: item.id, oldValues: told(item) })
      return { id: item.id }
    },
  }
}
