import type { Day } from '#domain/dates.ts'
import type { CheckSeverity, ClosePreflightCheck } from '#domain/period/closing.ts'
import type { Db } from '../core/database.ts'
import { logError } from '../core/log.ts'
import { refuse } from '../core/refusal.ts'

/** Any days: a period of the calendar, or those that a report is about. */
export interface ClosingPeriod {
  startDate: Day
  endDate: Day
}

interface CloseCheck<Found> {
  key: string
  severity: CheckSeverity
  /** How much speaks against closing. A blocker counts while everybody waits to go on, so it has to be quick. */
  count: (db: Db, period: ClosingPeriod, now: Date) => Promise<Found>
  /** For 0 as well: what is well then. */
  sentence: (count: Found) => string
}

interface Listed {
  key: string
  severity: CheckSeverity
  run: (db: Db, period: ClosingPeriod, now: Date) => Promise<Pick<ClosePreflightCheck, 'status' | 'message'>>
}

const checks: Listed[] = []

/** Called once, where the module of the area that knows the answer is loaded. */
export function closeCheck<Found extends number | bigint>({ key, severity, count, sentence }: CloseCheck<Found>): void {
  const run: Listed['run'] = async (db, period, now) => {
    const found = await count(db, period, now)
    return { status: Number(found) === 0 ? 'pass' : 'fail', message: sentence(found) }
  }
  checks.push({ key, severity, run })
}

const ranks: readonly CheckSeverity[] = ['blocker', 'warning', 'info']

/** Each by itself: one that breaks counts as failed and keeps nobody from the others. */
export async function runCloseChecks(db: Db, period: ClosingPeriod, now: Date): Promise<ClosePreflightCheck[]> {
  const results: ClosePreflightCheck[] = []
  for (const { key, severity, run } of checks) {
    const result = await db
      .transaction((inner) => run(inner, period, now))
      .catch((error: unknown) => {
        logError(error, { check: key })
        return { status: 'fail', message: '检查未能完成，请重新运行预检' } as const
      })
    results.push({ checkKey: key, severity, ...result })
  }
  return results.sort((one, other) => ranks.indexOf(one.severity) - ranks.indexOf(other.severity))
}

/** The caller holds the periods, so that nothing changes between the answer and the closing. */
export async function assertClosable(db: Db, period: ClosingPeriod, now: Date): Promise<void> {
  for (const { key, severity, run } of checks) {
    if (severity !== 'blocker') continue
    const { status, message } = await run(db, period, now)
    if (status === 'fail') throw refuse(409, 'PERIOD_NOT_READY', message, { reason_code: key })
  }
}
