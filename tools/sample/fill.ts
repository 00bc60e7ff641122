/*
 * Makes a person and a sample company. The vouchers are worked out in memory first; then one
 * transaction founds the workspace, opens its year and sub-accounts, writes the vouchers, closes
 * the older periods and adds bank accounts and deadlines. Each step builds on rows of the ones
 * before: voucher lines need account ids, and bank statements are read from the vouchers. Rows go
 * into the tables in bulk, so numbers, totals and status marks are set here.
 */
import { eq, lt, sql } from 'drizzle-orm'
import { CURRENT_TERMS_VERSION } from '#domain/account/terms.ts'
import type { VoucherStatus } from '#domain/bookkeeping/vouchers.ts'
import { accountingDay, addMonths, type Day, firstOfMonth, momentOf, monthOf } from '#domain/dates.ts'
import { sidesOf, sumOf } from '#domain/money.ts'
import { openSubAccount } from '#service/bookkeeping/index.ts'
import { numberOf, word } from '#service/bookkeeping/numbers.ts'
import { accounts, voucherLines, voucherNumbers, vouchers } from '#service/bookkeeping/tables.ts'
import { hashPassword } from '#service/core/access/passwords.ts'
import { type Database, type Db, within } from '#service/core/database/database.ts'
import { newId } from '#service/core/ids.ts'
import { users, workspaces } from '#service/core/tables.ts'
import { partnerFor } from '#service/dimensions/index.ts'
import { departments, projects } from '#service/dimensions/tables.ts'
import { openYear } from '#service/period/index.ts'
import { accountingPeriods } from '#service/period/tables.ts'
import { foundWorkspace } from '#service/workspaces/found.ts'
import { keepBankAccounts } from './bank.ts'
import type { SampleVoucher } from './books.ts'
import { statusOf, yearOfBooks } from './company.ts'
import { keepDeadlines } from './deadlines.ts'
import { insertAll } from './insert-all.ts'
import { customers, departments as departmentNames, projects as projectNames, subAccounts, suppliers } from './names.ts'

export interface Person {
  email: string
  password: string
}

/** The account of this address, with the password it has or else the given one. */
export async function ensurePerson(
  database: Database,
  { email, password }: Person,
): Promise<{ id: string; isNew: boolean }> {
  // Hashed before the transaction opens, so that this slow work doesn't hold it up. For an
  // existing account the hash goes unused.
  const passwordHash = await hashPassword(password)
  return database.transact({}, async (db) => {
    const person = { id: newId(), email, name: '陈会计', passwordHash, termsVersion: CURRENT_TERMS_VERSION }
    // When the address is taken, the insert returns no row and changes nothing; the existing
    // account is then read instead, and `isNew` is false.
    const [made] = await db.insert(users).values(person).onConflictDoNothing().returning()
    const [user] = made ? [made] : await db.select().from(users).where(eq(users.email, email))
    if (!user) throw new Error(`no account for ${email}`)
    return { id: user.id, isNew: !!made }
  })
}

/** A company of its own with a year of vouchers: all of it or, if anything fails, nothing. */
export async function fillWorkspace(
  database: Database,
  userId: string,
  company: { name: string; vouchers: number },
  now: Date,
): Promise<string> {
  const today = accountingDay(now)
  const vouchers = yearOfBooks(company.vouchers, today)
  // The company begins on the day of its first voucher, at 08:30 in China. There has to be at
  // least one voucher, or this is no valid date.
  const founded = new Date(`${vouchers[0]?.day}T00:30:00Z`)
  const wanted = {
    name: company.name,
    entity_type: 'enterprise',
    taxpayer_type: 'general',
    industry: '批发和零售业',
    jurisdiction_profile: { jurisdiction: 'CN' },
  } as const
  const workspaceId = await database.transact({ userId }, async (db) => {
    const { id } = await foundWorkspace(db, userId, wanted, founded)
    await within(db, id, async () => {
      await db
        .update(workspaces)
        .set({ establishedDate: vouchers[0]?.day, settings: { setup_completed: true } })
        .where(eq(workspaces.id, id))
      await openYear(db, id, wanted.taxpayer_type, today, now)
      // Has to come before the vouchers, whose lines find their accounts by code.
      await openSubAccounts(db, id)
      const author = { workspaceId: id, userId }
      await writeVouchers(db, author, vouchers, now)
      await closePeriods(db, author, today, now)
      // Reads the stored vouchers back with their statuses, so it can't move ahead of
      // `writeVouchers`.
      await keepBankAccounts(db, author, today, now)
      await keepDeadlines(db, author, today, now)
    })
    return id
  })
  // Runs after the commit, when the tables hold the whole company, so that queries are planned
  // with up-to-date statistics.
  await database.transact({}, (db) => db.execute(refreshStatistics))
  return workspaceId
}

interface Author {
  workspaceId: string
  userId: string
}

/**
 * Vouchers per round, which keeps a large sample from becoming a single huge insert.
 */
const atOnce = 1000
const refreshStatistics = sql`analyze ${vouchers}, ${voucherLines}`

/** In the order of their codes, which they get by it. */
async function openSubAccounts(db: Db, workspaceId: string): Promise<void> {
  // One at a time on purpose: run side by side, the accounts could get each other's codes. Keys
  // such as `1002.01` keep the order in which they are written in the object.
  for (const [code, name] of Object.entries(subAccounts)) await openSubAccount(db, workspaceId, code.slice(0, 4), name)
}

/** Departments, projects and partners, by their names. */
async function addDimensions(db: Db, workspaceId: string): Promise<Map<string, string>> {
  // Codes count from one within each kind: D1, D2 and P1, P2.
  const rowsOf = (names: readonly string[], letter: string) =>
    names.map((name, place) => ({ workspaceId, id: newId(), code: `${letter}${place + 1}`, name }))
  const ours = [rowsOf(departmentNames, 'D'), rowsOf(projectNames, 'P')] as const
  await db.insert(departments).values(ours[0])
  await db.insert(projects).values(ours[1])
  // One map serves all kinds, so a name may stand for only one department, project or partner; a
  // second use would replace the first id.
  const ids = new Map(ours.flat().map(({ name, id }) => [name, id]))
  for (const name of customers) ids.set(name, await partnerFor(db, { name, role: 'customer' }))
  for (const name of suppliers) ids.set(name, await partnerFor(db, { name, role: 'supplier' }))
  return ids
}

/**
 * Numbers the vouchers month by month and stores them in rounds, entries ahead of the lines that
 * point to them. The sample must be in the order of its days, or the numbers wouldn't follow the
 * dates.
 */
async function writeVouchers(db: Db, author: Author, sample: SampleVoucher[], now: Date): Promise<void> {
  const chart = await db.select({ code: accounts.code, id: accounts.id }).from(accounts)
  const accountIds = new Map(chart.map(({ code, id }) => [code, id]))
  const dimensionIds = await addDimensions(db, author.workspaceId)
  // Lives outside the loop, so a month split between two rounds goes on counting: after 0412 in
  // one round comes 0413 in the next.
  const lastOfMonth = new Map<string, number>()
  for (let start = 0; start < sample.length; start += atOnce) {
    const rows = sample.slice(start, start + atOnce).map((voucher, position) => {
      const month = monthOf(voucher.day)
      const serial = (lastOfMonth.get(month) ?? 0) + 1
      lastOfMonth.set(month, serial)
      // The position in the whole sample, not in the round: the sixth voucher of the second round
      // is at 1005.
      const status = statusOf(voucher, start + position, accountingDay(now))
      return rowsOf(voucher, author, { serial, status, accountIds, dimensionIds, now })
    })
    await insertAll(
      db,
      vouchers,
      rows.map(({ entry }) => entry),
    )
    // The foreign keys are checked by plans made while the tables were empty, until there are statistics.
    if (start === 0) await db.execute(refreshStatistics)
    await insertAll(
      db,
      voucherLines,
      rows.flatMap(({ lines }) => lines),
    )
  }
  // Leaves the last serial of each month with the service, whose next voucher then continues from
  // there instead of using a number twice.
  const taken = [...lastOfMonth].map(([month, last]) => ({ workspaceId: author.workspaceId, month, word, last }))
  await db.insert(voucherNumbers).values(taken)
}

/** All but the last month, which waits for it. */
async function closePeriods(db: Db, { userId }: Author, today: Day, now: Date): Promise<void> {
  // With today at 2027-01-05, periods that end before 2026-12-01 are closed; December and January
  // stay open.
  await db
    .update(accountingPeriods)
    .set({ status: 'closed', closedAt: now, closedBy: userId })
    .where(lt(accountingPeriods.endDate, firstOfMonth(addMonths(today, -1))))
}

/**
 * What a voucher's rows need beyond the voucher itself. The two maps are shared by all vouchers
 * and are only read.
 */
interface Place {
  serial: number
  status: VoucherStatus
  accountIds: Map<string, string>
  dimensionIds: Map<string, string>
  now: Date
}

function rowsOf(voucher: SampleVoucher, { workspaceId, userId }: Author, place: Place) {
  const { serial, status, accountIds, dimensionIds, now } = place
  // A missing tag and a name that isn't in the map both give null, so the line is stored without
  // that dimension.
  const idOf = (name: string | undefined) => (name && dimensionIds.get(name)) || null
  const writtenAt = writingTime(voucher.day, serial, now)
  const id = newId(writtenAt.getTime())
  // The debit side alone is enough for both totals, because `Books.write` balances each voucher:
  // lines of 100, 13 and -113 give 113 either way.
  const total = sumOf(voucher.lines.map(([, amount]) => sidesOf(amount).debit))
  // Among the vouchers written by hand, serials 3, 6, 9 and so on count as `ai_sentence`, so both
  // sources appear. The marks come last and add only the steps that the status has reached.
  const entry: typeof vouchers.$inferInsert = {
    workspaceId,
    id,
    entryNumber: numberOf(monthOf(voucher.day), serial),
    entryDate: voucher.day,
    description: voucher.text,
    status,
    sourceType: voucher.kind === 'manual' ? (serial % 3 === 0 ? 'ai_sentence' : 'manual') : 'auto_generated',
    voucherType: voucher.kind === 'closing' ? 'closing' : 'general',
    attachmentCount: 0,
    totalDebit: total,
    totalCredit: total,
    createdBy: userId,
    createdAt: writtenAt,
    updatedAt: writtenAt,
    ...marksOf(status, userId, writtenAt),
  }
  // Lines count from one and keep the order of the sample, with the balancing line last. Each
  // repeats the voucher's text.
  const lines = voucher.lines.map(([code, amount, tags], position): typeof voucherLines.$inferInsert => ({
    workspaceId,
    entryId: id,
    lineOrder: position + 1,
    accountId: accountIds.get(code) ?? '',
    ...sidesOf(amount),
    description: voucher.text,
    departmentId: idOf(tags?.department),
    projectId: idOf(tags?.project),
    partnerId: idOf(tags?.partner),
  }))
  return { entry, lines }
}

/** In office hours of its day, one after the other, and never in the future. */
function writingTime(day: Day, serial: number, now: Date): Date {
  const opening = momentOf(day, 9).getTime()
  // Thirty seconds per serial: number 120 is written at 10:00 and number 999 at 17:19:30, while
  // number 1000 starts at 9:00 again. On today's vouchers `now` is the upper limit, so several may
  // share that moment.
  return new Date(Math.min(opening + (serial % 1000) * 30_000, now.getTime()))
}

/** Who took the voucher how far: everybody's steps are the owner's in a company of one. */
function marksOf(status: VoucherStatus, userId: string, at: Date): Partial<typeof vouchers.$inferInsert> {
  // Each stage includes those before it: a posted voucher has also been submitted and approved,
  // all at the same moment, and a draft carries no marks.
  const submitted = { submittedBy: userId, submittedAt: at }
  const approved = { ...submitted, approvedBy: userId, approvedAt: at }
  if (status === 'pending_review') return submitted
  if (status === 'approved') return approved
  return status === 'posted' ? { ...approved, postedBy: userId, postedAt: at } : {}
}
