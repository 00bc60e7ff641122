/*
 * Reads and changes the settings rows, one for a workspace and filing, that decide which tax tasks
 * a company gets. The request handlers that change rows call holdFilings first, so parallel
 * changes to one company queue up; then they write and let renewTasks bring the tasks into line
 * where needed. enable is the shared way of switching filings on, whether a person picks one,
 * takes all that apply or starts with the defaults. chooseDefaults and chooseNewDefaults neither
 * take the hold nor renew the tasks, so both are left to their callers.
 */
import { asc, eq } from 'drizzle-orm'
import {
  ReminderChannels,
  type TaxCalendarConfig,
  type TaxCalendarRule,
  type taxCalendarApi,
} from '#domain/tax/calendar/api.ts'
import { concerns, defaultFilings, type Filing, Filings, filingOf } from '#domain/tax/filings.ts'
import type { Db } from '../../core/database/database.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import type { MainlandCompany } from '../company.ts'
import { filerOf, holdFilings } from './company.ts'
import { taxCalendarConfigs } from './tables.ts'
import { renewTasks } from './tasks.ts'

/* Which filings a company wants in its calendar, and how it is reminded of them. */

export const toRule = ({ key, name, every, filers, isForRegistered, description }: Filing): TaxCalendarRule => ({
  id: key,
  display_name: name,
  category: every === 'year' ? 'special' : 'monthly',
  applies_to: [...filers],
  registered_only: isForRegistered === true,
  description,
})

type ConfigRow = typeof taxCalendarConfigs.$inferSelect

const toConfig = ({ id, workspaceId, ruleId, enabled, channels, remindDays }: ConfigRow): TaxCalendarConfig => ({
  id,
  workspace_id: workspaceId,
  rule_id: ruleId,
  enabled,
  channels,
  remind_days: remindDays,
})

/**
 * A setting whose rule id finds no filing is named by the id itself.
 */
const nameOf = ({ ruleId }: ConfigRow) => filingOf(ruleId)?.name ?? ruleId

export async function listConfigs(db: Db): Promise<TaxCalendarConfig[]> {
  // Rows that enable inserts in one call share createdAt, so the id settles their order and the
  // list stays stable.
  const rows = await db
    .select()
    .from(taxCalendarConfigs)
    .orderBy(asc(taxCalendarConfigs.createdAt), asc(taxCalendarConfigs.id))
  return rows.map(toConfig)
}

/** Answers how many of them weren't on before. */
async function enable(db: Db, { id: workspaceId }: MainlandCompany, filings: Filing[], now: Date): Promise<number> {
  // Drizzle throws on an insert with an empty list of values.
  if (filings.length === 0) return 0
  const rows = filings.map(({ key }) => ({ workspaceId, id: newId(now.getTime()), ruleId: key, createdAt: now }))
  // An insert that meets an existing row switches it on only if it was off, and keeps its id,
  // channels and lead times. Rows already on fail setWhere and are not returned: of three filings,
  // one on, one off and one without a row, two come back and the answer is 2.
  const enabled = await db
    .insert(taxCalendarConfigs)
    .values(rows)
    .onConflictDoUpdate({
      target: [taxCalendarConfigs.workspaceId, taxCalendarConfigs.ruleId],
      set: { enabled: true },
      setWhere: eq(taxCalendarConfigs.enabled, false),
    })
    .returning({ id: taxCalendarConfigs.id })
  return enabled.length
}

export async function createConfig({ db, body, now, record }: CallOf<typeof taxCalendarApi.createConfig>) {
  const company = await holdFilings(db)
  const filing = filingOf(body.rule_id)
  if (!filing) throw notFound('税种')
  if (!concerns(filing, filerOf(company)))
    throw refuse(422, 'RULE_NOT_APPLICABLE', `“${filing.name}”不适用于当前企业类型，请核对工作区的基本信息`)
  await enable(db, company, [filing], now)
  await renewTasks(db, company, now)
  // enable answers only a count and passes over a row that was on already, so the row is read
  // afresh. Adding a filing twice thus answers the existing setting.
  const [row] = await db.select().from(taxCalendarConfigs).where(eq(taxCalendarConfigs.ruleId, filing.key))
  if (!row) throw new Error('the new setting is not visible')
  record({
    action: 'create',
    entityType: 'tax_calendar',
    entityId: row.id,
    entityDescription: filing.name,
    newValues: { enabled: true },
  })
  return toConfig(row)
}

export async function updateConfig({ db, params, body, now, record }: CallOf<typeof taxCalendarApi.updateConfig>) {
  const company = await holdFilings(db)
  const { enabled, channels, remind_days } = body
  // A field absent from the body stays undefined, which Drizzle leaves out of the update. Channels
  // of just email become in_app and email, and an empty list becomes in_app alone. Lead times lose
  // duplicates and run from far to near: 1, 7, 7 is stored as 7, 1.
  const values = {
    enabled,
    // News in the product comes always.
    channels: channels && ReminderChannels.filter((channel) => channel === 'in_app' || channels.includes(channel)),
    remindDays: remind_days && [...new Set(remind_days)].sort((one, other) => other - one),
  }
  const isThis = eq(taxCalendarConfigs.id, existingId(params.id, '税种设置'))
  // Drizzle refuses an update without values, so a body that sets nothing just reads the row.
  const hasChange = Object.values(values).some((value) => value !== undefined)
  const [row] = hasChange
    ? await db.update(taxCalendarConfigs).set(values).where(isThis).returning()
    : await db.select().from(taxCalendarConfigs).where(isThis)
  if (!row) throw notFound('税种设置')
  // Channels and lead times are read from the setting when reminders are due, so only switching on
  // or off touches the tasks.
  if (enabled !== undefined) await renewTasks(db, company, now)
  record({
    action: 'update',
    entityType: 'tax_calendar',
    entityId: row.id,
    entityDescription: nameOf(row),
    newValues: body,
  })
  return toConfig(row)
}

export async function deleteConfig({ db, params, now, record }: CallOf<typeof taxCalendarApi.deleteConfig>) {
  const company = await holdFilings(db)
  const id = existingId(params.id, '税种设置')
  // The deleted row comes back, and its rule id still gives the record a name. A row switched off
  // still counts as a setting for chooseDefaults; a deleted one does not.
  const [row] = await db.delete(taxCalendarConfigs).where(eq(taxCalendarConfigs.id, id)).returning()
  if (!row) throw notFound('税种设置')
  await renewTasks(db, company, now)
  record({ action: 'delete', entityType: 'tax_calendar', entityId: id, entityDescription: nameOf(row) })
  return { id }
}

export async function enableAll({ db, now }: CallOf<typeof taxCalendarApi.enableAll>) {
  const company = await holdFilings(db)
  const applicable = Filings.filter((filing) => concerns(filing, filerOf(company)))
  // This also switches on again what somebody had switched off. The count leaves out filings that
  // were on before.
  const enabled = await enable(db, company, applicable, now)
  await renewTasks(db, company, now)
  return { enabled }
}

/** Only for a company without any setting, so that nothing comes back that somebody has switched off. */
export async function chooseDefaults(db: Db, company: MainlandCompany, now: Date): Promise<number> {
  // One row of any kind is enough, even one switched off.
  const [chosen] = await db.select({ id: taxCalendarConfigs.id }).from(taxCalendarConfigs).limit(1)
  return chosen ? 0 : enable(db, company, defaultFilings(filerOf(company)), now)
}

/** Of what a company begins with, that which came to concern it by a change of its type. */
export async function chooseNewDefaults(db: Db, company: MainlandCompany, before: MainlandCompany, now: Date) {
  // A company without settings gets nothing here; its first choice is left to chooseDefaults.
  const [chosen] = await db.select({ id: taxCalendarConfigs.id }).from(taxCalendarConfigs).limit(1)
  const known = defaultFilings(filerOf(before))
  // includes compares object identity, so this relies on defaultFilings handing out the same
  // Filing objects in both calls.
  const added = defaultFilings(filerOf(company)).filter((filing) => !known.includes(filing))
  if (chosen) await enable(db, company, added, now)
}

export async function initializeDefaults({ db, now }: CallOf<typeof taxCalendarApi.initializeDefaults>) {
  const company = await holdFilings(db)
  const enabled = await chooseDefaults(db, company, now)
  // With nothing newly switched on, the tasks have no cause to change.
  if (enabled > 0) await renewTasks(db, company, now)
  return { enabled }
}
