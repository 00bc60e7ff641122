import type { RuntimeRunStatus } from '#domain/tax/corrections/statuses.ts'
import type { PortalRun } from './tables.ts'
import type { StepRow, TaskRow } from './tasks.ts'

const patience = 10 * 60_000

/** A machine that has died can't say so: one that is silent for too long is taken for it. */
export const statusOfRun = ({ status, reportedAt }: PortalRun, now: Date): RuntimeRunStatus =>
  status === 'active' && now.getTime() - Date.parse(reportedAt) >= patience ? 'interrupted' : status

export const isRunOf = (run: PortalRun | null, { actionId, round }: StepRow): run is PortalRun =>
  run?.actionId === actionId && run.round === round

/**
 * By which the next run acts. The machine that has fallen silent may still report by the stored key, and its result
 * counts as long as no other run has begun; whoever begins one needs another key.
 */
export function issuedKey({ run }: Pick<TaskRow, 'run'>, step: StepRow, now: Date): string {
  const { idempotencyKey: key } = step
  const hasFallenSilent = isRunOf(run, step) && run.status === 'active' && statusOfRun(run, now) === 'interrupted'
  return hasFallenSilent ? `${key}+` : key
}
