import { sql } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import type { PeriodStatus } from '#domain/period/api.ts'
import type { Db } from '../core/database.ts'
import { type Refusal, refuse } from '../core/refusal.ts'
import { books } from './tables.ts'

type Standing = Record<string, unknown> & { status: PeriodStatus }

/**
 * Lets a transaction write to the books of a day, or refuses. The smallest period around the day decides, but a locked
 * one always blocks. The periods stay locked until the end, and closing waits for that: nothing slips in meanwhile.
 * Everybody locks the longest period first, and periods before vouchers.
 */
export async function assertOpen(db: Db, day: Day): Promise<void> {
  const refusal = await obstacleOn(db, day)
  if (refusal) throw refusal
}

export const isOpen = async (db: Db, day: Day): Promise<boolean> => !(await obstacleOn(db, day))

async function obstacleOn(db: Db, day: Day): Promise<Refusal | undefined> {
  const [{ rows }, [begun]] = await Promise.all([
    db.execute<Standing>(sql`
      select status from accounting_periods where ${day} between start_date and end_date
      order by end_date - start_date desc for share`),
    // A statement of its own, or it would tell of the time before the wait for the periods.
    db.select().from(books),
  ])
  const smallest = rows.at(-1)
  const no = (code: string, message: string) => refuse(409, `JOURNAL_ENTRY_${code}`, message)
  if (!smallest) {
    const year = day.slice(0, 4)
    return no('PERIOD_NOT_INITIALIZED', `${year} 年的会计期间尚未初始化，请先到“工作区设置 → 会计设置”初始化该年度`)
  }
  if (rows.some(({ status }) => status === 'locked')) {
    return no('PERIOD_LOCKED', `${day} 所在的会计期间已锁定，请改用其他日期`)
  }
  if (smallest.status === 'closed') {
    return no('PERIOD_CLOSED', `${day} 所在的会计期间已结账，请改用其他日期或先反结账`)
  }
  if (begun && day <= begun.openingDate) {
    return no('BEFORE_OPENING', `账簿从 ${begun.openingDate} 之后开始记账，请改用之后的日期`)
  }
  return undefined
}
