import type { Day } from '#domain/dates.ts'
import type { CheckKey } from '#domain/period/close-points.ts'
import type { CheckSeverity, ClosePreflightCheck, PeriodEndTaskId } from '#domain/period/closing.ts'
import { companyJurisdiction } from '../core/companies/jurisdiction.ts'
import type { Db } from '../core/database/database.ts'
import { logError } from '../core/log.ts'
import { closing } from './participants.ts'

/** Any days: a period of the calendar, or those that a report is about. */
export interface ClosingPeriod {
  startDate: Day
  endDate: Day
}

interface Question<Found> {
  key: CheckKey
  severity: CheckSeverity
  /** The task of the checklist that is done as soon as the check passes. */
  task?: PeriodEndTaskId
  /** Of taxes and papers that only the mainland has; companies from elsewhere hear nothing of it. */
  isMainlandOnly?: true
  /** How much speaks against closing. A blocker counts while everybody waits to go on, so it has to be quick. */
  count: (db: Db, period: ClosingPeriod, now: Date) => Promise<Found>
  /** For 0 as well: what is well then. */
  sentence: (count: Found) => string
}

export interface CloseCheck extends Omit<Question<unknown>, 'count' | 'sentence'> {
  run: (db: Db, period: ClosingPeriod, now: Date) => Promise<Pick<ClosePreflightCheck, 'status' | 'message'>>
}

export function closeCheck<Found extends number | bigint>({ count, sentence, ...check }: Question<Found>): CloseCheck {
  const run: CloseCheck['run'] = async (db, period, now) => {
    const found = await count(db, period, now)
    return { status: Number(found) === 0 ? 'pass' : 'fail', message: sentence(found) }
  }
  return { ...check, run }
}

export interface CheckResult {
  check: ClosePreflightCheck
  task: PeriodEndTaskId | undefined
  /** It couldn't answer, which isn't the fault of the books. */
  isBroken: boolean
}

const ranks: readonly CheckSeverity[] = ['blocker', 'warning', 'info']

/** Each by itself: one that breaks counts as failed and keeps nobody from the others. */
export async function examine(db: Db, period: ClosingPeriod, now: Date): Promise<CheckResult[]> {
  const results: CheckResult[] = []
  const isMainland = (await companyJurisdiction(db)) === 'CN'
  for (const { key, severity, task, run } of closing.checks.filter((check) => isMainland || !check.isMainlandOnly)) {
    const answer = await attempt(db, { check: key }, (inner) => run(inner, period, now))
    const check = answer ?? { status: 'fail', message: '检查未能完成，请重新运行预检' }
    results.push({ check: { checkKey: key, severity, ...check }, task, isBroken: !answer })
  }
  return results.sort((one, other) => ranks.indexOf(one.check.severity) - ranks.indexOf(other.check.severity))
}

/** In a savepoint, so that the transaction outlives a failure; undefined after one. */
export const attempt = <T>(db: Db, context: Record<string, unknown>, work: (db: Db) => Promise<T>) =>
  db.transaction(work).catch((error: unknown) => {
    logError(error, context)
    return undefined
  })

export const runCloseChecks = async (db: Db, period: ClosingPeriod, now: Date): Promise<ClosePreflightCheck[]> =>
  (await examine(db, period, now)).map(({ check }) => check)

/** What stands in the way. Asked while the periods are held, it still holds when the caller closes them. */
export async function failedBlockers(
  db: Db,
  period: ClosingPeriod,
  now: Date,
): Promise<Pick<ClosePreflightCheck, 'checkKey' | 'message'>[]> {
  const failed = []
  for (const { key, severity, run } of closing.checks) {
    if (severity !== 'blocker') continue
    const { status, message } = await run(db, period, now)
    if (status === 'fail') failed.push({ checkKey: key, message })
  }
  return failed
}
