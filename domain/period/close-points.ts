import type { PagePath } from '../pages.ts'
import type { ClosePreflightCheck, PeriodEndTaskId } from './closing.ts'
import type { PeriodEndTask } from './tasks.ts'

interface Place {
  title: string
  route?: PagePath
}

const doubts: Place = { title: '账务核对', route: '/finance-checks' }
const ofPeriod: Place = { title: '会计期间' }

/** Where the finding of each check is settled: on the page of a task, else where nothing but findings stand. */
export const placesOfChecks = {
  unposted_vouchers: 'voucher-review',
  unbooked_invoices: 'voucher-review',
  missing_evidence: { title: '原始凭证' },
  unmatched_bank_lines: 'bank-reconciliation',
  vat_relief: 'vat-settlement',
  trial_balance: 'trial-balance',
  profit_transferred: 'profit-transfer',
  income_tax_booked: 'profit-transfer',
  vat_return: 'tax-filing',
  income_drafts: 'payroll-iit',
  withheld_tax: 'payroll-iit',
  duplicate_vouchers: doubts,
  balance_sides: doubts,
  earlier_periods: ofPeriod,
  period_over: ofPeriod,
} as const satisfies Record<string, PeriodEndTaskId | Place>
export type CheckKey = keyof typeof placesOfChecks
const places: Readonly<Record<string, PeriodEndTaskId | Place>> = placesOfChecks

/** One thing to do before a period is closed: a task with what the checks found of it, or a finding of its own. */
export interface ClosePoint extends Place {
  task?: PeriodEndTask
  findings: ClosePreflightCheck[]
}

export interface ClosePoints {
  /** Without these the period stays open. */
  required: ClosePoint[]
  advised: ClosePoint[]
  done: PeriodEndTask[]
  passed: ClosePreflightCheck[]
}

export const isBlocked = ({ findings }: ClosePoint): boolean => findings.some(({ severity }) => severity === 'blocker')

/** Tasks and checks as one list, in the order in which they are best settled. */
export function closePoints(tasks: readonly PeriodEndTask[], checks: readonly ClosePreflightCheck[]): ClosePoints {
  const failed = checks.filter(({ status }) => status === 'fail')
  const ofTasks = tasks.map((task): ClosePoint & { task: PeriodEndTask } => ({
    title: task.title,
    task,
    findings: failed.filter(({ checkKey }) => places[checkKey] === task.id),
  }))
  const others = new Map<string, ClosePoint>()
  for (const check of failed) {
    if (ofTasks.some(({ findings }) => findings.includes(check))) continue
    const own = places[check.checkKey]
    // Not every company has every task.
    const place = typeof own === 'object' ? own : ofPeriod
    others.set(place.title, { ...place, findings: [...(others.get(place.title)?.findings ?? []), check] })
  }
  const isDone = ({ task, findings }: ClosePoint) => task?.status === 'completed' && findings.length === 0
  const isRequired = (point: ClosePoint) =>
    isBlocked(point) || (point.task?.required === true && point.task.status !== 'completed')
  const open = [...ofTasks, ...others.values()].filter((point) => !isDone(point))
  return {
    required: open.filter(isRequired).sort((one, other) => Number(isBlocked(other)) - Number(isBlocked(one))),
    advised: open.filter((point) => !isRequired(point)),
    done: ofTasks.filter(isDone).map(({ task }) => task),
    passed: checks.filter(({ status }) => status !== 'fail'),
  }
}
