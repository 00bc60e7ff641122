/*
 * Reports the course of one step on the tax portal to the service. Changes of the task, such as
 * the start of a run or the result of an act, carry the expected version and take over the one in
 * the answer, so they have to be awaited one after the other. Observations go out without a
 * version and leave it alone.
 */
import { apiFetch } from '#client/core/request/api-fetch.ts'
import type { PortalActionTarget, PortalSnapshot, PortalTab, VisualInstruction } from '#domain/agent/portal/portal.ts'

/** As much of a task of tax correction as a step needs. */
export interface VersionedTask {
  version: number
}

export interface RunningStep {
  taskId: string
  workspaceId: string
  /**
   * Counts for the first change; afterwards `StepReports` goes by the versions in the answers.
   */
  expectedVersion: number
  instruction: VisualInstruction
  runtimeRunId: string
  runtime?: string
}

const kept = (tabs: readonly PortalTab[]) => tabs.map((tab) => ({ ...tab, status: 'kept' }))

export function buildPortalObservation(
  { action }: VisualInstruction,
  { pageObservation, screenshot, tabs, timedOut = false }: PortalSnapshot,
  idempotencyKey: string,
  runtime: string,
  runtimeRunId: string,
) {
  const { page, blockingLayers, timeoutDiagnosis } = pageObservation
  return {
    action_id: action.id,
    idempotency_key: idempotencyKey,
    screenshot_url: screenshot,
    page,
    blocking_layers: blockingLayers,
    open_tax_tabs: tabs.length,
    tax_tabs: kept(tabs),
    timed_out: timedOut,
    timeout_diagnosis: timeoutDiagnosis,
    runtime: { name: runtime, run_id: runtimeRunId },
  }
}

/** What a step tells the service. Each report carries the version of the task that the last answer has brought. */
export class StepReports {
  #version: number

  constructor(readonly step: RunningStep) {
    this.#version = step.expectedVersion
  }

  get #runtime(): string {
    return this.step.runtime ?? 'opencode'
  }

  lifecycle(transition: 'started' | 'resumed' | 'interrupted'): Promise<VersionedTask> {
    const { runtimeRunId: run_id, instruction } = this.step
    return this.#change('runtime-lifecycle', {
      transition,
      runtime: this.#runtime,
      run_id,
      action_id: instruction.action.id,
    })
  }

  async observation(snapshot: PortalSnapshot, phase: 'before' | 'blocked' | 'after'): Promise<void> {
    const { runtimeRunId, instruction } = this.step
    // With the prefix `seen:` and the run `run`, the look before the act gets `seen:run:before`.
    // Phase and run are part of the key, so two looks of a step don't pass for the same report.
    const key = `${instruction.action.observation_idempotency_prefix}${runtimeRunId}:${phase}`
    const report = buildPortalObservation(instruction, snapshot, key, this.#runtime, runtimeRunId)
    await this.#send('portal-observation', report, true)
  }

  completed(before: PortalSnapshot, after: PortalSnapshot, { kind, target }: PortalActionTarget) {
    // Renames `portalStatus` for the service and leaves the other fields as they are. No updates,
    // or an empty list, leave `field_updates` out of the report altogether.
    const updates = after.fieldUpdates?.map(({ portalStatus, ...update }) => ({
      ...update,
      portal_status: portalStatus,
    }))
    return this.#result(before, after, {
      executed_actions: [{ kind, target, verified_by_after_screenshot: true }],
      ...(updates?.length && { field_updates: updates }),
    })
  }

  blocked(before: PortalSnapshot, after: PortalSnapshot, reason: string) {
    const { timedOut: timed_out = false } = after
    return this.#result(before, after, { executed_actions: [], blocking_overlay: reason, timed_out })
  }

  #result(before: PortalSnapshot, after: PortalSnapshot, outcome: object): Promise<VersionedTask> {
    // Apart from the first screenshot, what is reported of the portal is its state after the act.
    // `outcome` is spread last and adds what sets a completed step apart from a blocked one.
    const { id: action_id, idempotency_key } = this.step.instruction.action
    const { tabs, authenticated, selectedDate: selected_date, inputDate: input_date, pageObservation } = after
    const report = {
      action_id,
      idempotency_key,
      before_screenshot: before.screenshot,
      after_screenshot: after.screenshot,
      open_tax_tabs: tabs.length,
      authenticated,
      selected_date,
      input_date,
      tax_tabs: kept(tabs),
      runtime: { name: this.#runtime, run_id: this.step.runtimeRunId },
      page_observation: pageObservation,
      ...outcome,
    }
    // The portal has changed already: a short break of the line must not lose the word of it.
    return this.#change('visual-action-result', report, true)
  }

  async #change(report: string, body: object, isRepeatable = false): Promise<VersionedTask> {
    // Started at version 4 and answered with 5, the next change says `expected_version: 5`.
    const task = await this.#send(report, { expected_version: this.#version, ...body }, isRepeatable)
    // An answer without a version keeps the last known one.
    this.#version = task.version ?? this.#version
    return task
  }

  /** What carries a key of its own may be sent again. */
  async #send(report: string, body: object, isRepeatable: boolean): Promise<VersionedTask> {
    const { taskId, workspaceId } = this.step
    // The company is named explicitly, so the report reaches the one that the step belongs to,
    // whichever is open at the moment.
    const response = await apiFetch(`/api/tax-correction-tasks/${encodeURIComponent(taskId)}/${report}`, {
      method: 'POST',
      headers: { 'x-workspace-id': workspaceId },
      body: JSON.stringify(body),
      retry: isRepeatable,
    })
    // A body that isn't JSON counts as an empty answer. A failed request isn't caught here and
    // reaches the caller.
    return response.json().catch(() => ({}))
  }
}
