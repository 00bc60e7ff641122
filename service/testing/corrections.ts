/*
 * Plays both sides of a tax correction: the people who fill in and upload a workbook, and the
 * machine that works through the portal step by step. Workbooks are built from sound default rows,
 * of which a test replaces the sheets it cares about. For the portal, `begin` fetches the step in
 * hand and starts a run, and the functions it returns observe, report, stop or interrupt that same
 * run. `fill` repeats begin and report until the task has no current step.
 */
import type { VisualInstruction } from '#domain/agent/portal/portal.ts'
import { type Cents, toCents } from '#domain/money.ts'
import { readPortalStepId } from '#domain/tax/corrections/portal-steps.ts'
import type { TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import { CorrectionSheets } from '#domain/tax/corrections/workbook-sheets.ts'
import { tableWorkbook } from '../core/http/workbooks.ts'
import { newId } from '../core/ids.ts'
import type { Company } from './books.ts'
import type { Answer, Caller, House } from './house.ts'

type Rows = readonly (readonly string[])[]
/**
 * The keys are the names of the sheets in `CorrectionSheets`, so a misspelt sheet fails to
 * compile.
 */
export type WorkbookRows = Partial<Record<(typeof CorrectionSheets)[number]['name'], Rows>>

/** Whose checks all pass: the tax of last year was 1,000.00 too low. */
const soundRows: Required<WorkbookRows> = {
  账户: [
    ['基本户', '否', '100', '50', '30', '120'],
    ['旧账户', '是', '10', '0', '10', '0'],
  ],
  财务数据: [
    ['货币资金', '120'],
    ['资产总额', '1000'],
    ['负债合计', '400'],
    ['所有者权益合计', '600'],
    ['年度平均资产', '900'],
  ],
  申报映射: [
    ['A100000', '应纳税所得额', '100000', '120000', '账簿'],
    ['A100000', '应纳所得税额', '25000', '30000', '应纳税所得额 × 25%'],
    ['A100000', '八、实际应纳所得税额', '5000', '6000', '应纳所得税额减免后'],
    ['资产负债表', '预付款项', '0', '10', '账簿'],
  ],
  成本明细: [],
}

/**
 * `content` follows the fixed bytes, so different contents make different files.
 */
export const picture = (content: string): File =>
  new File([Buffer.from('89504e470d0a1a0a0000000d49484452', 'hex'), content], 'picture.png')

/** As people fill it in. */
export async function correctionWorkbook(rows: WorkbookRows = {}): Promise<File> {
  // Rows given for a sheet replace all of its default rows and are not merged with them. An empty
  // array therefore leaves the sheet with its titles alone.
  const sheets = CorrectionSheets.map(({ name, titles }) => ({
    sheet: name,
    columns: titles.map((title) => ({ title, width: 12 })),
    rows: (rows[name] ?? soundRows[name]).map((row) => row.map(cellOf)),
  }))
  return new File([await tableWorkbook(sheets)], '底稿.xlsx')
}

type Change = Record<string, unknown>

/** Works on a company's tax corrections as its people and their machines would. */
export const correctionsOf = (house: House, company: Company) => {
  const send = (path: string, body?: object, caller: Caller = company): Promise<Answer> =>
    house.request(`POST /api/tax-correction-tasks${path}`, caller, body)

  const upload = async (file: File, caller: Caller = company): Promise<string> => {
    const form = new FormData()
    form.set('file', file)
    return (await house.request('POST /api/storage/upload', caller, form)).body.url
  }

  const uploadWorkbook = async (rows?: WorkbookRows): Promise<string> => upload(await correctionWorkbook(rows))

  // Picks the task out of the company's whole list; an id that is not listed gives undefined in
  // spite of the declared type.
  const read = async (id: string): Promise<TaxCorrectionTask> => {
    const { body } = await house.request('GET /api/tax-correction-tasks', company)
    return body.find((task: TaxCorrectionTask) => task.id === id)
  }

  const instruction = async (id: string): Promise<VisualInstruction | null> =>
    (await house.request(`GET /api/tax-correction-tasks/${id}/visual-instruction`, company)).body

  /** A machine begins the step in hand; `report` ends it later, with whatever has become of it. */
  const begin = async (id: string, transition = 'started', run = newId()) => {
    // The instruction supplies the action's id, its keys and the version that the start must name.
    // The answer to the start is not checked here but handed back as `started`, so a test can look
    // at a refusal.
    const issued = await instruction(id)
    if (!issued) throw new Error('no step waits for a machine')
    const { action, expected_version } = issued
    const lifecycle = { runtime: 'opencode', run_id: run, action_id: action.id }
    const started = await send(`/${id}/runtime-lifecycle`, { expected_version, transition, ...lifecycle })
    // Later messages name the version from the answer to the start, not the one that was issued
    // with the instruction.
    const version = started.body.version
    // Fresh ids as content make the two screenshots differ from each other and from those of other
    // runs.
    const [before, after] = [await upload(picture(newId())), await upload(picture(newId()))]
    const runtime = { name: 'opencode', run_id: run }
    // A complete report of success. `more` is spread last, so a test can replace any single field
    // to see how the service takes it.
    const result = (more: Change = {}) => ({
      expected_version: version,
      action_id: action.id,
      idempotency_key: action.idempotency_key,
      before_screenshot: before,
      after_screenshot: after,
      open_tax_tabs: 1,
      tax_tabs: [{ id: 'tab-1', page: '更正', status: 'kept' }],
      runtime,
      page_observation: { page: '更正', blockingLayers: [] },
      input_date: readPortalStepId(action.id)?.value,
      executed_actions: [{ kind: 'click', target: 'viewport:1,1', verified_by_after_screenshot: true }],
      ...more,
    })
    return {
      issued,
      started,
      run,
      // The key joins prefix, run and phase: observing the same phase of a run twice repeats the
      // key, while another phase gets its own.
      observe: (phase: string) =>
        send(`/${id}/portal-observation`, {
          action_id: action.id,
          idempotency_key: `${action.observation_idempotency_prefix}${run}:${phase}`,
          screenshot_url: before,
          page: '更正',
          blocking_layers: [],
          open_tax_tabs: 1,
          tax_tabs: [{ id: 'tab-1', page: '更正', status: 'kept' }],
          runtime,
        }),
      report: (more?: Change) => send(`/${id}/visual-action-result`, result(more)),
      // Uses the same route as a report, but with no executed actions and with the reason as the
      // overlay in the way.
      stop: (reason: string, more: Change = {}) =>
        send(`/${id}/visual-action-result`, result({ executed_actions: [], blocking_overlay: reason, ...more })),
      // Names the same run and action as the start; `expected` can be set to send an outdated
      // version.
      interrupt: (expected = version) =>
        send(`/${id}/runtime-lifecycle`, { expected_version: expected, transition: 'interrupted', ...lifecycle }),
    }
  }

  /** What the portal shows once the fields of the step are saved. */
  const savedFields = (task: TaxCorrectionTask, { action }: VisualInstruction) =>
    action.allowed_field_updates?.map(({ form, field }) => {
      // A field with a mapping is reported as saved, with its proposed value to two decimals. One
      // without is merely available and has an empty note.
      const mapped = task.field_mappings.find((one) => one.form === form && one.field === field)
      return { form, field, portal_status: mapped ? '已保存' : '可用', note: mapped?.proposed_value.toFixed(2) ?? '' }
    })

  /** Takes steps until none is left, or as many as are asked for. */
  const fill = async (id: string, most = 100): Promise<TaxCorrectionTask> => {
    let task = await read(id)
    // Each accepted report answers with the updated task, from which the next round takes its
    // fields. `most` also ends the loop when a task never runs out of steps; with 0 the task comes
    // back as it was read.
    for (let step = 0; step < most && task.current_action_id; step++) {
      const machine = await begin(id)
      const { status, body } = await machine.report({ field_updates: savedFields(task, machine.issued) })
      if (status !== 200) throw new Error(JSON.stringify(body))
      task = body
    }
    return task
  }

  return { send, upload, uploadWorkbook, read, instruction, begin, fill, savedFields }
}

/**
 * Decides the type of a cell by its text: '' becomes null, '120' or '-5.50' becomes cents, while
 * 'A100000', '1,000' and '应纳税所得额 × 25%' stay text.
 */
const cellOf = (cell: string): string | Cents | null =>
  cell === '' ? null : /^-?\d+(\.\d+)?$/.test(cell) ? toCents(cell) : cell
