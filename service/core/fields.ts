import { toCamelCase } from 'drizzle-orm/casing'
import type { z } from 'zod'
import { type Cents, toDecimal } from '#domain/money.ts'

type Words<Text> = Text extends `${infer First} ${infer Rest}` ? First | Words<Rest> : Text

/** `bank_name` is kept in `bankName`. */
export type ColumnOf<Field> = Field extends `${infer First}_${infer Rest}`
  ? `${First}${Capitalize<ColumnOf<Rest>>}`
  : Field

/** Instants are ISO texts on the wire, cents are decimal ones. All else goes out as it is kept. */
type Sent<Value> = Value extends Date | Cents ? string : Value
const sent = (value: unknown): unknown => {
  if (value instanceof Date) return value.toISOString()
  return typeof value === 'bigint' ? toDecimal(value) : value
}

/**
 * Fields that rows and payloads have in common: `fields('id bank_name last_sync_at')`. Each is named, so that a new column
 * goes out only when somebody wants it to, and one that isn't there doesn't compile. What is worked out or checked stands
 * beside them: `{ ...shown.toPayload(row), can_decide: mayDecide(row) }`.
 */
export function fields<const Text extends string>(...texts: readonly Text[]) {
  type Field = Words<Text> & string
  const names = texts.flatMap((text) => text.split(' ')) as Field[]
  const columns = names.map((name) => [name, toCamelCase(name)] as const)
  return {
    toPayload: <Row extends { [Name in Field as ColumnOf<Name>]: unknown }>(row: Row) =>
      Object.fromEntries(columns.map(([name, column]) => [name, sent(row[column as keyof Row])])) as {
        [Name in Field]: Sent<Row[ColumnOf<Name> & keyof Row]>
      },

    /** Leaves out what the payload leaves open. */
    toRow: <Payload extends { [Name in Field]?: unknown }>(payload: Payload) =>
      Object.fromEntries(
        columns.flatMap(([name, column]) => (payload[name] === undefined ? [] : [[column, payload[name]]])),
      ) as { [Name in keyof Payload as Name extends Field ? ColumnOf<Name> : never]: Payload[Name] },

    /** Of a payload these fields alone, as for the operation log. */
    pick: <Payload extends { [Name in Field]?: unknown }>(payload: Payload) =>
      Object.fromEntries(names.map((name) => [name, payload[name]])) as Pick<Payload, Field>,
  }
}

/** All that a form sends. What joins the form later goes out as well. */
export const fieldsOf = <Shape extends z.core.$ZodShape>({ shape }: z.ZodObject<Shape>) =>
  fields(...(Object.keys(shape) as (keyof Shape & string)[]))
