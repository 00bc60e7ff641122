import { sql } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import type { PeriodStatus } from '#domain/period/api.ts'
import { type Db, together } from '../core/database/database.ts'
import { type Refusal, refuse } from '../core/refusal.ts'
import { joinPeriods } from './hold.ts'
import { books } from './tables.ts'
import { openDueYear } from './year.ts'

type Standing = Record<string, unknown> & { status: PeriodStatus }

/**
 * Lets a transaction write to the books of a day, or refuses: no period around the day may be closed or locked. Nobody
 * closes one until the transaction has ended: nothing slips in meanwhile.
 */
export async function assertOpen(db: Db, day: Day, now: Date): Promise<void> {
  const refusal = await obstacleOn(db, day, now)
  if (refusal) throw refusal
}

/** The year's own last voucher belongs into a December that is closed by then. Nothing else passes. */
export async function assertNotLocked(db: Db, day: Day, now: Date): Promise<void> {
  const refusal = await obstacleOn(db, day, now)
  if (refusal && refusal.body.code !== 'JOURNAL_ENTRY_PERIOD_CLOSED') throw refusal
}

/** For records that a closed period has counted without holding them in its books. */
export async function assertNotClosed(db: Db, day: Day, what: string): Promise<void> {
  await joinPeriods(db)
  const { rows } = await periodsAround(db, day)
  const isAny = (wanted: PeriodStatus) => rows.some(({ status }) => status === wanted)
  // Nobody can open a locked one again.
  if (isAny('locked')) throw refuse(409, 'PERIOD_LOCKED', `${day} 所在的会计年度已结转并锁定，不能再${what}`)
  if (isAny('closed')) {
    throw refuse(409, 'PERIOD_CLOSED', `${day} 所在的会计期间已结账，不能再${what}；请先反结账`)
  }
}

export const isOpen = async (db: Db, day: Day, now: Date): Promise<boolean> => !(await obstacleOn(db, day, now))

async function obstacleOn(db: Db, day: Day, now: Date): Promise<Refusal | undefined> {
  // Statements of their own, or they would tell of the time before the wait.
  const [, { rows }, [begun]] = await together(joinPeriods(db), periodsAround(db, day), db.select().from(books))
  const periods = rows.length === 0 && (await openDueYear(db, day, now)) ? (await periodsAround(db, day)).rows : rows
  const isAny = (wanted: PeriodStatus) => periods.some(({ status }) => status === wanted)
  const no = (code: string, message: string) => refuse(409, `JOURNAL_ENTRY_${code}`, message)
  // Opening the year would help nobody then.
  if (begun && day <= begun.openingDate) {
    return no('BEFORE_OPENING', `账簿从 ${begun.openingDate} 之后开始记账，请改用之后的日期`)
  }
  if (periods.length === 0) {
    const year = day.slice(0, 4)
    return no('PERIOD_NOT_INITIALIZED', `${year} 年的会计期间尚未初始化，请先到“工作区设置 → 会计设置”初始化该年度`)
  }
  if (isAny('locked')) {
    return no('PERIOD_LOCKED', `${day} 所在的会计期间已锁定，请改用其他日期`)
  }
  if (isAny('closed')) {
    return no('PERIOD_CLOSED', `${day} 所在的会计期间已结账，请改用其他日期或先反结账`)
  }
  return undefined
}

const periodsAround = (db: Db, day: Day) =>
  db.execute<Standing>(sql`select status from accounting_periods where ${day} between start_date and end_date`)
