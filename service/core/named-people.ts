import { type SQL, sql } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import { unnamedInMessagingApp } from '#domain/account/display-name.ts'
import { placeholderSuffix } from '#domain/account/messaging-app.ts'
import { users } from './tables.ts'

/** What stands for somebody whose account is closed, where nothing has to name them. */
export const nobody = '已注销用户'

/** Somebody whom a record names; queries of plain SQL call the table `person` too. */
export const namedPerson = alias(users, 'person')

const isFromMessagingApp = sql.raw(`person.email like '%${placeholderSuffix}'`)

/**
 * The name of `person` on what a company must keep: vouchers, closings, claims and the log. There people are known for
 * as long as it is kept, also when their account is closed.
 */
export const nameOnPapers: SQL<string | null> = sql`coalesce(
  case when person.erased_at is not null then (select name from voucher_signers signer where signer.user_id = person.id) end,
  nullif(person.name, ''), case when ${isFromMessagingApp} then ${sql.raw(`'${unnamedInMessagingApp}'`)} end)`

/** Closed accounts, and those of the messaging app, have a made-up address, which would look like a way to reach somebody. */
export const addressNow: SQL<string | null> =
  sql`case when person.erased_at is null and not ${isFromMessagingApp} then person.email end`
