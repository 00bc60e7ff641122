/*
 * Declares the endpoints of the tax correction tasks, each with its route, the permission it asks
 * for and the type of its reply, and with a schema where it takes a JSON body. The schemas are put
 * together from the small pieces at the top, so a limit changed there holds for several calls.
 * Looking needs `tax:view` and working on a task `tax:manage`, while submission, receipt and
 * acceptance need `tax:file`, and archiving `audit:snapshot`. Confirmations, step results and what
 * follows them carry `expected_version`, the version of the task that the caller acted upon.
 */
import { z } from 'zod'
import { PortalActionKinds, TimeoutDiagnoses, type VisualInstruction } from '../../agent/portal/portal.ts'
import { endpoint, file, longBody, reply } from '../../endpoint.ts'
import { requiredText, Year } from '../../inputs.ts'
import { beginningOf, storable } from '../../text.ts'
import type { PortalObservationRecord, TaxCorrectionEvent, TaxCorrectionTask, WorkbookPreflight } from './task.ts'

/**
 * Trimmed before it is measured: a key of nothing but blanks is refused as missing, and " a "
 * arrives as "a".
 */
const Key = z.string().trim().min(1, '缺少提交编号，请刷新页面后重试').max(200, '提交编号过长，请刷新页面后重试')
/**
 * Not coerced: the text "3" is refused like a fraction is.
 */
const Version = z.number('任务版本无效，请刷新后重试').int('任务版本无效，请刷新后重试')
const Address = (what: string) => requiredText(what, 2000)
/** What machines read off a page: its beginning is enough. */
const Seen = z.string().transform((text) => beginningOf(storable(text), 1000))
/**
 * A step's id spells out form, field and value, as in "03 打开 A100000", so it gets more room than
 * the 200 characters of a run's id.
 */
const ActionId = z.string('缺少门户步骤').min(1, '缺少门户步骤').max(600)

/**
 * `RuntimeLifecycle` takes both parts of this singly, so their limits hold there too. Only the
 * name is trimmed.
 */
const Runtime = z.object({ name: z.string().trim().min(1).max(60), run_id: z.string().min(1).max(200) })
/**
 * Too long a text within a tab is cut by `Seen`, but a 21st tab refuses the whole report.
 */
const Tabs = z.array(z.object({ id: Seen, page: Seen, status: Seen })).max(20)

/**
 * Flat, unlike the two reports below: `runtime` is the bare name here and an object there. The
 * four transitions are the endings of the `runtime_run_` event types.
 */
const RuntimeLifecycle = z.object({
  expected_version: Version,
  transition: z.enum(['started', 'resumed', 'interrupted', 'cancelled']),
  runtime: Runtime.shape.name,
  run_id: Runtime.shape.run_id,
  action_id: ActionId,
})

/**
 * Carries no `expected_version`, unlike the result of a step. `open_tax_tabs` is a count of its
 * own and may exceed the 20 tabs that can be listed.
 */
const PortalObservationReport = z.object({
  action_id: ActionId,
  idempotency_key: Key,
  screenshot_url: Address('门户截图'),
  page: Seen,
  blocking_layers: z.array(Seen).max(8),
  open_tax_tabs: z.number().int().min(0),
  tax_tabs: Tabs,
  timed_out: z.boolean().default(false),
  timeout_diagnosis: z.enum(TimeoutDiagnoses).optional(),
  runtime: Runtime,
})

/**
 * One step is at most one action, and an empty list passes for a step that did nothing. An action
 * listed without `verified_by_after_screenshot: true` refuses the whole result. The 50 field
 * updates match `mostFieldsOfASave` in `portal-steps.ts`: raise that one alone, and the result of
 * a full save no longer fits here.
 */
const VisualActionResult = z.object({
  expected_version: Version,
  action_id: ActionId,
  idempotency_key: Key,
  before_screenshot: Address('动作前截图'),
  after_screenshot: Address('动作后截图'),
  open_tax_tabs: z.number().int().min(0),
  authenticated: z.boolean().optional(),
  selected_date: Seen.optional(),
  input_date: Seen.optional(),
  tax_tabs: Tabs,
  runtime: Runtime,
  page_observation: z.object({
    page: Seen,
    blockingLayers: z.array(Seen).max(8),
    timeoutDiagnosis: z.enum(TimeoutDiagnoses).optional(),
  }),
  executed_actions: z
    .array(z.object({ kind: z.enum(PortalActionKinds), target: Seen, verified_by_after_screenshot: z.literal(true) }))
    .max(1),
  field_updates: z
    .array(z.object({ form: Seen, field: Seen, portal_status: Seen, note: Seen }))
    .max(50)
    .optional(),
  /** Why the step stopped. */
  blocking_overlay: Seen.optional(),
  timed_out: z.boolean().optional(),
})

/**
 * Negative amounts pass, as a correction can lower the tax: from 6000 to 5000 the change is -1000.
 */
const Amount = z.number('申报披露内容无效，请刷新后重试')
/**
 * Refused when too long, not cut like `Seen`: a shortened text would no longer be what the person
 * confirmed.
 */
const Told = z.string().max(1000)
/**
 * Has the fields of `SubmissionDisclosure`. One added there must be added here as well, since zod
 * drops keys that a schema doesn't name. `form_name` joins the names of all forms, hence its
 * larger limit.
 */
const Disclosure = z.object({
  filing_period: Told,
  form_name: z.string().max(10_000),
  key_fields: z.array(z.object({ form: Told, field: Told, original_value: Amount, proposed_value: Amount })).max(1000),
  tax_change: Amount,
  tax_authority: Told,
})

const pictures = { before_screenshot: Address('操作前截图'), after_screenshot: Address('操作后截图') }

/**
 * The reason is trimmed before the check below sees it, so blanks don't count as one. An accepted
 * return may go without.
 */
const AcceptanceReport = z
  .object({
    expected_version: Version,
    acceptance_number: requiredText('受理号', 100),
    accepted: z.boolean('请选择受理结果'),
    reason: z.string().trim().max(1000, '说明最多1000个字符').optional(),
    ...pictures,
  })
  .refine(({ accepted, reason }) => accepted || reason, { path: ['reason'], message: '请填写未受理原因' })

/**
 * The object named in every `act`; the two reports with `isLogged: false` have no `act`.
 */
const task = 'tax_correction_task'

/** Whatever changes a task answers it as it stands then. */
export const taxCorrectionsApi = {
  /** Newest first. */
  list: endpoint('GET /api/tax-correction-tasks', 'tax:view', {
    isBackground: true,
    reply: reply<TaxCorrectionTask[]>(),
  }),
  /** Holds nothing of anybody, so that a plain link in an answer opens it. */
  emptyWorkbook: endpoint('GET /api/tax-correction-tasks/empty-workbook', 'anyone', { reply: file() }),
  preflight: endpoint('GET /api/tax-correction-tasks/:id/workbook-preflight', 'tax:view', {
    isBackground: true,
    reply: reply<WorkbookPreflight | null>(),
  }),
  visualInstruction: endpoint('GET /api/tax-correction-tasks/:id/visual-instruction', 'tax:view', {
    isBackground: true,
    reply: reply<VisualInstruction | null>(),
  }),
  portalObservation: endpoint('GET /api/tax-correction-tasks/:id/portal-observation', 'tax:view', {
    isBackground: true,
    reply: reply<PortalObservationRecord | null>(),
  }),
  events: endpoint('GET /api/tax-correction-tasks/:id/events', 'tax:view', {
    isBackground: true,
    reply: reply<TaxCorrectionEvent[]>(),
  }),
  /** A year has one living task: a second call answers it. */
  create: endpoint('POST /api/tax-correction-tasks', 'tax:manage', {
    act: ['create', task],
    body: z.object({ fiscal_year: Year('请选择年度'), idempotency_key: Key }),
    reply: reply<TaxCorrectionTask>(),
  }),
  importWorkbook: endpoint('POST /api/tax-correction-tasks/:id/import-workbook', 'tax:manage', {
    act: ['import', task],
    reply: reply<TaxCorrectionTask>(),
  }),
  confirmData: endpoint('POST /api/tax-correction-tasks/:id/confirm-data', 'tax:manage', {
    act: ['confirm', task],
    body: z.object({
      expected_version: Version,
      workbook_sha256: z.string('底稿散列无效，请刷新后重试').max(64),
      confirmation_id: Key,
    }),
    reply: reply<TaxCorrectionTask>(),
  }),
  reportLifecycle: endpoint('POST /api/tax-correction-tasks/:id/runtime-lifecycle', 'tax:manage', {
    isLogged: false,
    body: RuntimeLifecycle,
    reply: reply<TaxCorrectionTask>(),
  }),
  reportObservation: endpoint('POST /api/tax-correction-tasks/:id/portal-observation', 'tax:manage', {
    isLogged: false,
    body: PortalObservationReport,
    reply: reply<PortalObservationRecord>(),
  }),
  reportResult: endpoint('POST /api/tax-correction-tasks/:id/visual-action-result', 'tax:manage', {
    act: ['execute', task],
    body: VisualActionResult,
    reply: reply<TaxCorrectionTask>(),
  }),
  resume: endpoint('POST /api/tax-correction-tasks/:id/resume-visual-action', 'tax:manage', {
    act: ['execute', task],
    body: z.object({ expected_version: Version, action_id: ActionId, resumption_id: Key }),
    reply: reply<TaxCorrectionTask>(),
  }),
  confirmSubmission: endpoint('POST /api/tax-correction-tasks/:id/confirm-submission', 'tax:file', {
    act: ['confirm', task],
    largestBody: longBody,
    body: Disclosure.extend({ expected_version: Version, confirmation_id: Key }),
    reply: reply<TaxCorrectionTask>(),
  }),
  recordReceipt: endpoint('POST /api/tax-correction-tasks/:id/submission-receipt', 'tax:file', {
    act: ['update', task],
    body: z.object({ expected_version: Version, receipt_number: requiredText('提交回执号', 100), ...pictures }),
    reply: reply<TaxCorrectionTask>(),
  }),
  recordAcceptance: endpoint('POST /api/tax-correction-tasks/:id/acceptance-result', 'tax:file', {
    act: ['update', task],
    body: AcceptanceReport,
    reply: reply<TaxCorrectionTask>(),
  }),
  /** The snapshot is sealed a moment later: till then the task says `is_archiving`. */
  archive: endpoint('POST /api/tax-correction-tasks/:id/archive', 'audit:snapshot', {
    act: ['seal', task],
    body: z.object({ expected_version: Version }),
    reply: reply<TaxCorrectionTask>(),
  }),
}
