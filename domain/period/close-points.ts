import type { PagePath } from '../pages.ts'
import type { ClosePreflightCheck, PeriodEndTaskId } from './closing.ts'
import type { PeriodEndTask } from './tasks.ts'

/** The task on whose page the finding of a check is settled. */
const taskOf: Readonly<Record<string, PeriodEndTaskId>> = {
  unposted_vouchers: 'voucher-review',
  unbooked_invoices: 'voucher-review',
  missing_evidence: 'voucher-review',
  unmatched_bank_lines: 'bank-reconciliation',
  vat_relief: 'vat-settlement',
  trial_balance: 'trial-balance',
  profit_transferred: 'profit-transfer',
  income_tax_booked: 'profit-transfer',
  vat_return: 'tax-filing',
  income_drafts: 'payroll-iit',
  withheld_tax: 'payroll-iit',
}

const doubts = { title: '账务核对', route: '/finance-checks' } as const

/** Findings that no task settles stand under the page that does, and others concern the period itself. */
const elsewhere: Readonly<Record<string, { title: string; route?: PagePath }>> = {
  duplicate_vouchers: doubts,
  balance_sides: doubts,
}

/** One thing to do before a period is closed: a task with what the checks found of it, or a finding of its own. */
export interface ClosePoint {
  title: string
  task?: PeriodEndTask
  route?: PagePath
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
    findings: failed.filter(({ checkKey }) => taskOf[checkKey] === task.id),
  }))
  const others = new Map<string, ClosePoint>()
  for (const check of failed) {
    if (ofTasks.some(({ findings }) => findings.includes(check))) continue
    const place = elsewhere[check.checkKey] ?? { title: '会计期间' }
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
