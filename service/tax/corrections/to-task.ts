/*
 * Turns a stored task, with its steps, snapshot and company, into the form that the API answers.
 * It reads no database and takes the time as an argument, so the same input gives the same result.
 * toTask assembles the whole, toAction converts each step, and mappingsOf works out for each
 * workbook field how far it has come by looking through the completed steps. Much of what is
 * shown, such as a run's status, is derived here and not stored.
 */
import type { PortalField } from '#domain/agent/portal/portal.ts'
import { toCents } from '#domain/money.ts'
import { authorityOf } from '#domain/tax/corrections/authority.ts'
import { isFilledByHand, portalStepKind } from '#domain/tax/corrections/portal-steps.ts'
import type { PortalBrowserAction, TaxCorrectionFieldMapping, TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import { inYuan } from '#domain/tax/corrections/task.ts'
import { costReconciliationOf } from '#domain/tax/corrections/workbook.ts'
import type { auditSnapshots } from '../../audit/tables.ts'
import type { MainlandCompany } from '../company.ts'
import { statusOfRun } from './runs.ts'
import type { LoadedWorkbook } from './tables.ts'
import type { StepRow, TaskRow } from './tasks.ts'

interface Known {
  task: TaskRow
  /**
   * Must be those of the task's current round, in order; steps of an earlier workbook would count
   * as progress on this one.
   */
  steps: readonly StepRow[]
  snapshot: typeof auditSnapshots.$inferSelect | null
  company: MainlandCompany
  /**
   * Decides whether an active run is shown as interrupted.
   */
  now: Date
}

/**
 * Used while no workbook is loaded. The zeros then mean that nothing was compared yet, not that
 * the books agree.
 */
const nothing = {
  account_reconciliation: { cashDifference: 0, closedAccountDifference: 0 },
  financial_reconciliation: { balanceDifference: 0 },
}

/** A task as screens know it. */
export function toTask({ task, steps, snapshot, company, now }: Known): TaxCorrectionTask {
  // Once a disclosure is confirmed, the tax authority is taken from it, so later changes to the
  // company's details don't alter what the person agreed to.
  const { source, workbook, run, disclosure, authorizedAt, handoff } = task
  const { account_reconciliation, financial_reconciliation } = workbook ?? nothing
  // An empty list leaves out both the cost items and their reconciliation.
  const costs = workbook?.costs ?? []
  return {
    id: task.id,
    status: task.status,
    version: task.version,
    fiscal_year: task.fiscalYear,
    workbook: workbook && { file_name: workbook.fileName, sha256: workbook.sha256 },
    workbook_source: source && { file_url: source.fileUrl, sha256: source.sha256 },
    account_reconciliation,
    financial_reconciliation,
    ...(costs.length > 0 && { cost_items: costs, cost_reconciliation: costReconciliationOf(costs) }),
    field_mappings: workbook ? mappingsOf(workbook, steps) : [],
    browser_actions: steps.map(toAction),
    current_action_id: steps.find(({ position }) => position === task.position)?.actionId ?? null,
    user_handoff: handoff ? { message: handoff } : null,
    ...(run && {
      runtime_run: { run_id: run.id, action_id: run.actionId, runtime: run.runtime, status: statusOfRun(run, now) },
    }),
    ...(authorizedAt && { submission_authorization: { confirmed_at: authorizedAt.toISOString() } }),
    submission_receipt: task.receipt,
    acceptance_result: task.acceptance,
    quarterly_correction_available: task.isQuarterlyOpen,
    archive: snapshot?.status === 'sealed' ? { snapshot_id: snapshot.id, manifest_hash: snapshot.manifestHash } : null,
    is_archiving: snapshot?.status === 'processing',
    tax_authority: disclosure?.tax_authority ?? authorityOf(company),
  }
}

/**
 * Evidence is a pair: with one screenshot missing, none is given.
 */
const toAction = ({ actionId, step, status, blocker, ...row }: StepRow): PortalBrowserAction => ({
  id: actionId,
  kind: portalStepKind(step),
  status,
  ...(blocker && { blocker }),
  ...(row.beforeScreenshot &&
    row.afterScreenshot && {
      evidence: { beforeScreenshot: row.beforeScreenshot, afterScreenshot: row.afterScreenshot },
    }),
})

/**
 * The line break keeps the parts apart: without it, form "A1" with field "2" and form "A" with
 * field "12" would give the same key.
 */
const keyOf = ({ form, field }: PortalField): string => `${form}\n${field}`

function mappingsOf({ fields }: LoadedWorkbook, steps: readonly StepRow[]): TaxCorrectionFieldMapping[] {
  const done = steps.filter(({ status }) => status === 'completed')
  // Fields that were typed in, by the step's own form and field. A step without a field gets an
  // empty one.
  const filled = new Set(done.map(({ step: { form, field = '' } }) => keyOf({ form, field })))
  // Fields that a completed step saved, each pointing to its step. If several saved the same
  // field, the last one counts, as steps come in order.
  const saves = new Map(done.flatMap((row) => row.step.fields.map((field) => [keyOf(field), row] as const)))
  // A round that has steps counts as confirmed, for all its fields alike.
  const isConfirmed = steps.length > 0
  return fields.map(({ original, proposed, note, ...mapping }) => {
    const key = keyOf(mapping)
    const save = saves.get(key)
    const { beforeScreenshot, afterScreenshot } = save ?? {}
    // Amounts are subtracted in cents: from "0.10" to "0.30" is 30 - 10 = 20 cents, where plain
    // decimals would give 0.19999999999999998.
    const [before, after] = [toCents(original), toCents(proposed)]
    return {
      ...mapping,
      original_value: inYuan(before),
      proposed_value: inYuan(after),
      difference: inYuan(after - before),
      evidence_status: save ? '已取证' : '待取证',
      ...(beforeScreenshot && { before_screenshot: beforeScreenshot }),
      ...(afterScreenshot && { after_screenshot: afterScreenshot }),
      portal_status: portalStatusOf(),
      user_confirmation_status: isConfirmed ? '已确认' : '待确认',
      ...(note && { note }),
    }

    function portalStatusOf(): string {
      // Comes first, so a field left to the person says so even when a step has saved it.
      if (isFilledByHand(mapping)) return '请本人填写'
      // What the portal showed goes before the general word; a missing or an empty status both
      // fall back to "已保存".
      if (save) return save.shown?.find((shown) => keyOf(shown) === key)?.portal_status || '已保存'
      // Typed in but not yet covered by a completed save, the value may still be lost, so it isn't
      // called saved.
      return filled.has(key) ? '已填写，待保存' : '待填写'
    }
  })
}
