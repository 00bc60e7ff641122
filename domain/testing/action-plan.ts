import type { ActionPlan } from '../agent/plans/plans.ts'

/** A plan that waits for its confirmation, but for what a test says of it. */
export const planWith = (more: Partial<ActionPlan> = {}): ActionPlan => ({
  id: 'p',
  tool_name: 'apply_journal_entry',
  risk_level: 'write',
  input_payload: {},
  preview_payload: {},
  output_payload: null,
  status: 'pending',
  expires_at: '2026-12-24T00:00:00Z',
  confirmed_at: null,
  executed_at: null,
  cancelled_at: null,
  error_code: null,
  error_message: null,
  ...more,
})
