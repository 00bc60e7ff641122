/*
 * Turns a person's approval of the workbook into work for the portal. The task is taken only while
 * it waits for that approval, the workbook is compared with what the person saw, and the steps are
 * issued before the task is saved, because it needs the position they begin at.
 */
import { toCents } from '#domain/money.ts'
import { areDifferencesClosed } from '#domain/tax/corrections/differences.ts'
import { portalStepsFor } from '#domain/tax/corrections/portal-steps.ts'
import type { TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import { changedMeanwhile, refuse } from '../../core/refusal.ts'
import { issueSteps } from './steps.ts'
import { type Acting, saveTask, takeTask } from './tasks.ts'

export async function confirmData(
  acting: Acting,
  taskId: string,
  { sha256, version }: { sha256: string; version: number },
): Promise<TaxCorrectionTask> {
  const task = await takeTask(acting.db, taskId, ['WAITING_FOR_DATA_CONFIRMATION'], version)
  const { workbook } = task
  // The hash ties the approval to the figures that were looked at; a task with no workbook fails
  // here as well.
  if (workbook?.sha256 !== sha256) throw changedMeanwhile('底稿已更新，请刷新并重新核对后再确认')
  if (!areDifferencesClosed(workbook)) {
    throw refuse(422, 'RECONCILIATION_OPEN', '勾稽差额尚未归零，请更正底稿并重新绑定后再确认')
  }
  const fields = workbook.fields.map(({ proposed, ...field }) => ({ ...field, proposed: toCents(proposed) }))
  const position = await issueSteps(acting, task, portalStepsFor(task.fiscalYear, fields))
  return saveTask(acting, task, { status: 'FILLING_PORTAL', position }, 'data_confirmed')
}
