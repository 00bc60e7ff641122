/*
 * Describes a tax correction task and its records as they leave the service, along with the
 * preflight of its workbook. Amounts are reckoned in cents elsewhere and pass through `inYuan` on
 * their way into these types, so the numbers here are for showing and comparing, not for adding up
 * further. `status` and the two reconciliations together decide whether the data can be confirmed,
 * and `field_mappings` feed the disclosure before submission.
 */
import type { PortalField, PortalTab, TimeoutDiagnosis } from '../../agent/portal/portal.ts'
import { type Cents, toDecimal } from '../../money.ts'
import type { RuntimeRunStatus, TaxCorrectionEventType, TaxCorrectionStatus } from './statuses.ts'

/** In yuan. */
export interface AccountReconciliation {
  /**
   * Closing balances of the open accounts less the cash of the financial figures: 1000 against 990
   * gives 10.
   */
  cashDifference: number
  /**
   * What the closed accounts still hold in sum; it has to be 0.
   */
  closedAccountDifference: number
}

export interface FinancialReconciliation {
  /**
   * Assets less liabilities and equity: 900 - 500 - 400 = 0.
   */
  balanceDifference: number
  /** Absent where the books begin after the year's end. */
  assetBridgeDifference?: number
}

export interface TaxCorrectionCostItem {
  id: string
  transaction_date: string
  account: string
  amount: number
  classification: string
  accounting_treatment: string
  /** "deductible_supported", or the workbook's own words. */
  tax_deduction_treatment: string
  voucher_status: string
  source: string
  classification_basis: string
  follow_up_task?: string
}

export interface TaxCorrectionFieldMapping extends PortalField {
  /**
   * In yuan; the disclosure rounds this and the proposed value to cents before it subtracts them.
   */
  original_value: number
  proposed_value: number
  difference: number
  source: string
  evidence_status: string
  before_screenshot?: string
  after_screenshot?: string
  portal_status: string
  user_confirmation_status: string
  note?: string
}

export interface PortalBrowserAction {
  /** Tells the locator what to do and where: see `portal-steps.ts`. */
  id: string
  kind: string
  status: 'queued' | 'completed' | 'blocked'
  blocker?: string
  evidence?: { beforeScreenshot: string; afterScreenshot: string }
}

export interface TaxCorrectionRuntimeRun {
  run_id: string
  action_id: string
  runtime: string
  status: RuntimeRunStatus
}

export interface SubmissionReceipt {
  receipt_number: string
  before_screenshot: string
  after_screenshot: string
}

export interface AcceptanceResult {
  accepted: boolean
  acceptance_number: string
  /**
   * `AcceptanceReport` insists on it where `accepted` is false.
   */
  reason?: string
  before_screenshot: string
  after_screenshot: string
}

/** A figure as it leaves the service; all reckoning is done before, in cents. */
export const inYuan = (amount: Cents): number => Number(toDecimal(amount))

export interface TaxCorrectionTask {
  id: string
  status: TaxCorrectionStatus
  /** Each change of state gives a new one. */
  version: number
  /**
   * Runs from January 1 to December 31 in the disclosure, and the portal is given its last day.
   */
  fiscal_year: number
  workbook: { file_name: string; sha256: string } | null
  workbook_source: { file_url: string; sha256: string } | null
  account_reconciliation: AccountReconciliation
  financial_reconciliation: FinancialReconciliation
  cost_items?: TaxCorrectionCostItem[]
  cost_reconciliation?: { missing_voucher_count: number; pending_evidence_count: number }
  /**
   * The disclosure finds the line of the tax among these; without one there is no disclosure.
   */
  field_mappings: TaxCorrectionFieldMapping[]
  browser_actions: PortalBrowserAction[]
  current_action_id: string | null
  user_handoff: { message: string } | null
  runtime_run?: TaxCorrectionRuntimeRun
  submission_authorization?: { confirmed_at: string }
  submission_receipt: SubmissionReceipt | null
  acceptance_result: AcceptanceResult | null
  /**
   * Null is neither yes nor no, so test for it before treating the value as false.
   */
  quarterly_correction_available: boolean | null
  archive: { snapshot_id: string; manifest_hash: string } | null
  /** The snapshot is being sealed: nothing can be changed, archiving again neither. */
  is_archiving: boolean
  tax_authority: string
}

/**
 * Made by `preflightOf`. Null stands for an amount the workbook doesn't give, not for zero.
 */
export interface WorkbookPreflight {
  modelStatus: 'PASS' | 'FAIL'
  blockers: string[]
  workbook: {
    accounts: {
      name: string
      closed: boolean
      opening: number | null
      inflow: number | null
      outflow: number | null
      closing: number | null
    }[]
    /**
     * The first two are in yuan, the last one in units of 10,000 yuan.
     */
    financials: { cash: number | null; totalAssets: number | null; annualAverageAssetsWan: number | null }
    fieldMappings: (PortalField & { proposedValue: number | null; source: string })[]
  }
}

export interface PortalObservationRecord {
  task_id: string
  action_id: string
  page: string
  created_at: string
  open_tax_tabs: number
  tax_tabs: PortalTab[]
  screenshot_url: string
  blocking_layers: string[]
  timed_out: boolean
  timeout_diagnosis: TimeoutDiagnosis | null
}

export interface TaxCorrectionEvent {
  event_type: TaxCorrectionEventType
  workflow_version: number
  created_at: string
}

/**
 * A missing run and a name of nothing but blanks both end in the fallback, so the result is never
 * empty.
 */
export const taskRuntimeName = ({ runtime_run: run }: Pick<TaxCorrectionTask, 'runtime_run'>): string =>
  run?.runtime.trim() || 'opencode'
