/*
 * Lets the conversation agent look up, create, bind and confirm yearly tax correction tasks. A
 * writing tool works in three parts: preview turns loose input into an exact payload or refuses,
 * card puts that payload into words for the user, and apply passes it to the functions that change
 * the task. Binding and confirming share taskMeant, which settles on one task before anything is
 * proposed. A task goes from creation to a bound workbook and then, once its figures are loaded
 * and reconciled, to confirmation.
 */
import { z } from 'zod'
import type { QueryResultCard } from '#domain/agent/conversations/records.ts'
import { accountingDay, yearOf } from '#domain/dates.ts'
import { Year } from '#domain/inputs.ts'
import { formatAmount, toCents } from '#domain/money.ts'
import { taxCorrectionsApi } from '#domain/tax/corrections/api.ts'
import { isReadyForDataConfirmation } from '#domain/tax/corrections/differences.ts'
import { buildSubmissionDisclosure } from '#domain/tax/corrections/disclosure.ts'
import {
  RebindableTaxCorrections,
  type TaxCorrectionStatus,
  TaxCorrectionStatusLabels,
} from '#domain/tax/corrections/statuses.ts'
import type { TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import { CorrectionSheets } from '#domain/tax/corrections/workbook-sheets.ts'
import { type AgentTool, type Lacking, papersOf, tool, type Working } from '../../agent/index.ts'
import { Refusal, refuse } from '../../core/refusal.ts'
import { confirmData } from './confirm-data.ts'
import { checkYear, createTask } from './create.ts'
import { bindingAsked, confirmingAsked, creatingAsked, queryAsked } from './spoken-requests.ts'
import { listTasks, notAsExpected, readTask } from './tasks.ts'
import { bindWorkbook, workbookFile } from './workbook.ts'

const TaskId = z.uuid('请指定更正任务')
const nameOf = (year: number): string => `${year} 年度报税更正`

/** The way back to a task, however old the conversation is. */
const cardOf = ({ id, fiscal_year: year, status }: TaxCorrectionTask): QueryResultCard => ({
  kind: 'query_result',
  id,
  title: nameOf(year),
  summary: TaxCorrectionStatusLabels[status],
  href: `/agent?${new URLSearchParams({ task: id })}`,
})

/**
 * Built from the same CorrectionSheets as the empty workbook for download, so the instructions and
 * the file name the same sheets and headings.
 */
const sheetsInWords = CorrectionSheets.map(({ name, titles }) => `- ${name}：${titles.join('、')}`).join('\n')
const howToBegin = `请[下载空白底稿](${taxCorrectionsApi.emptyWorkbook.path})，按以下工作表和表头填写后在对话中上传，并说“绑定底稿”：

${sheetsInWords}

金额以元为单位，空着的金额不算作零。已注销的账户填“是”；取得税务证据的成本，“所得税口径”填“有据可扣”。`

const query = tool({
  name: 'tax_correction_tasks.query',
  title: '查询报税更正任务',
  description: '查询年度申报更正任务的年度、进度和需要用户处理的事项，最新的在前；也说明底稿的格式',
  permission: taxCorrectionsApi.list.access,
  risk: 'read',
  input: z.object({ fiscal_year: Year('年度无效').optional() }),
  asked: queryAsked,
  read: async ({ db, now, input: { fiscal_year: year } }) => {
    // The year is filtered here and not in listTasks; without a year every task passes.
    const tasks = (await listTasks(db, now)).filter((task) => !year || task.fiscal_year === year)
    // The handoff key is left out altogether when the task asks nothing of the user, so the line
    // below ends after the status.
    const rows = tasks.map(({ id, fiscal_year, status, user_handoff: handoff }) => ({
      id,
      fiscal_year,
      status: TaxCorrectionStatusLabels[status],
      ...(handoff && { handoff: handoff.message }),
    }))
    const lines = rows.map(
      (row) => `- ${nameOf(row.fiscal_year)}：${row.status}${row.handoff ? `。${row.handoff}` : ''}`,
    )
    // The filling instructions go along when the filtered list is empty or holds at least one task
    // without a workbook. With one task bound and another not, they are still shown.
    const awaitsWorkbook = tasks.length === 0 || tasks.some(({ workbook_source: source }) => !source)
    // Without a year in the question, the example names the year before the current accounting
    // day's: asked on a day in 2026, it suggests 2025.
    const none = `没有${year ? `${year} 年度的` : ''}报税更正任务。可以说“创建 ${year ?? yearOf(accountingDay(now)) - 1} 年度报税更正任务”。`
    // With no tasks the joined lines are an empty string, so the text falls back to the sentence
    // in none. A missing instruction is filtered out before joining and leaves no blank paragraph.
    return {
      data: { tasks: rows, ...(awaitsWorkbook && { workbook: howToBegin }) },
      text: [lines.join('\n') || none, awaitsWorkbook && howToBegin].filter(Boolean).join('\n\n'),
      reply: { result_cards: tasks.map(cardOf) },
    }
  },
})

/**
 * Preview returns this in place of a payload when the tax location stands in the way: the user
 * gets a question and a card that leads to the settings page, and no creation is proposed.
 */
const placeWanted: Lacking = {
  question:
    '更正需要已确认的税务所在地，以确定主管税务机关。请在基本信息中点击“编辑”，填写登记住所，再点击“确认税务所在地”。',
  reply: {
    result_cards: [
      {
        kind: 'query_result',
        id: 'tax-location',
        title: '税务所在地',
        summary: '在工作区的基本信息中确认',
        href: '/settings/workspace/general',
      },
    ],
  },
}

const create = tool({
  name: 'tax_correction_tasks.create',
  title: '创建报税更正任务',
  description: '为一个已结束的年度创建申报更正任务。每个年度同时只有一项；之后由用户上传底稿。',
  permission: taxCorrectionsApi.create.access,
  risk: 'write',
  plan: 'create_tax_correction_task',
  input: z.object({ fiscal_year: Year('请说明更正哪个年度') }),
  payload: z.object({ fiscal_year: z.number() }),
  asked: creatingAsked,
  preview: async ({ db, now, input }) => {
    try {
      // Run for its refusals alone, so that a year that cannot be corrected is turned down before
      // the user is asked to agree to anything.
      await checkYear(db, input.fiscal_year, now)
    } catch (error) {
      // Only refusals about the tax location become a question, since the user can settle those in
      // the settings. Other refusals and unexpected errors go on unchanged.
      if (error instanceof Refusal && error.body.code.startsWith('TAX_LOCATION_')) return placeWanted
      throw error
    }
    return { input, note: howToBegin }
  },
  card: async ({ input }) => ({ title: `创建 ${nameOf(input.fiscal_year)}任务`, fields: [] }),
  apply: async ({ input, ...working }) => ({ taskId: (await createTask(working, input.fiscal_year)).id }),
})

/**
 * Both keys are optional because taskMeant can do without them when a single task fits.
 */
const Which = z.object({
  task_id: TaskId.optional(),
  fiscal_year: Year('年度无效').optional().describe('任务的年度，有多项任务时用来区分'),
})

/** The one that is named, or the only one with which this can be done. */
async function taskMeant(
  { db, now }: Working,
  { task_id: id, fiscal_year: year }: z.infer<typeof Which>,
  statuses: readonly TaxCorrectionStatus[],
  act: string,
): Promise<TaxCorrectionTask> {
  // An id outranks the year, which is then not looked at. The status must still be one of those
  // allowed, since the task may have moved on since it was mentioned.
  if (id) {
    const task = await readTask({ db, now }, id)
    if (!statuses.includes(task.status)) throw notAsExpected(task)
    return task
  }
  // Without an id, only tasks in a fitting status compete. If 2023 waits for confirmation and 2024
  // is still importing, confirming finds 2023 without being told the year.
  const open = (await listTasks(db, now)).filter(
    (task) => statuses.includes(task.status) && (!year || task.fiscal_year === year),
  )
  const [task, ...others] = open
  // The year appears in the message only if one was given, so the user can tell "none for that
  // year" from "none at all".
  if (!task) {
    const ofYear = year ? `${year} 年度` : ''
    const message = `${ofYear}没有可以这样处理的报税更正任务，请先创建任务或查看任务进度`
    throw refuse(422, 'TAX_CORRECTION_MISSING', message)
  }
  if (others.length === 0) return task
  // The choices are listed and the first serves as the example: with 2024 and 2023 open and the
  // act 绑定, the user is told to say “绑定 2024 年度的底稿”.
  const years = open.map((one) => one.fiscal_year).join('、')
  const message = `有多项报税更正任务（${years} 年度），请说明年度，例如“${act} ${task.fiscal_year} 年度的底稿”`
  throw refuse(422, 'TAX_CORRECTION_UNCLEAR', message)
}

/** The last workbook that was sent in the conversation: whoever sends another file along doesn't mean an older one. */
async function workbookSent({ db, run }: Working): Promise<string> {
  // Outside a run there is no conversation to search, so the list stays empty and the call ends in
  // the refusal below.
  const sentAlong = run ? await papersOf(db, run, true) : []
  // The wider search happens only if nothing was sent along. A file that was sent along but is no
  // workbook therefore doesn't bring back an older workbook.
  const sent = run && sentAlong.length === 0 ? await papersOf(db, run) : sentAlong
  // The last .xlsx wins over later files of other kinds: of a.xlsx and then b.pdf, a.xlsx is
  // taken. With b.pdf alone that one is returned, and workbookFile can then refuse it by its
  // title.
  const file = sent.findLast(({ name }) => /\.xlsx$/i.test(name)) ?? sent.at(-1)
  if (file) return file.url
  throw refuse(422, 'WORKBOOK_MISSING', '请先在对话中上传 .xlsx 底稿，再要求绑定')
}

const bind = tool({
  name: 'tax_correction_tasks.bind_workbook',
  title: '绑定更正底稿',
  description:
    '把用户上传的 .xlsx 底稿绑定到报税更正任务，代替之前的底稿。提交前都可以重新绑定。不指定任务时取唯一可绑定的任务，不指定文件时取对话中最新上传的工作簿。',
  permission: taxCorrectionsApi.importWorkbook.access,
  risk: 'write',
  plan: 'bind_tax_correction_workbook',
  input: Which.extend({ file_url: z.string().max(2000).optional() }),
  payload: z.object({ task_id: TaskId, file_url: z.string() }),
  asked: bindingAsked,
  preview: async ({ input, ...working }) => {
    // The result is pinned into the payload below as a task id and a file address, so a later
    // upload or a new task doesn't change what apply works on.
    const task = await taskMeant(working, input, RebindableTaxCorrections, '绑定')
    const url = input.file_url ?? (await workbookSent(working))
    // A task still in IMPORTING has no loaded figures or confirmations to lose, so the warning is
    // kept for tasks that are further along.
    const isAnew = task.status !== 'IMPORTING'
    return {
      input: { task_id: task.id, file_url: url },
      warnings: isAnew ? ['任务将回到“载入底稿”，未完成的门户步骤和提交确认随之作废'] : [],
      subjects: [`tax_correction ${task.id}`],
    }
  },
  card: async ({ input, ...working }) => {
    // The former file name is shown as the value being replaced only where the task already has a
    // workbook.
    const { fiscal_year: year, workbook } = await readTask(working, input.task_id)
    const { title } = await workbookFile(working, input.file_url)
    return {
      title: `绑定 ${nameOf(year)}的唯一底稿`,
      fields: [{ label: '底稿', value: title, ...(workbook && { before: workbook.file_name }) }],
    }
  },
  apply: async ({ input, ...working }) => ({ taskId: (await bindWorkbook(working, input.task_id, input.file_url)).id }),
})

const confirm = tool({
  name: 'tax_correction_tasks.confirm_data',
  title: '确认更正底稿',
  description: '用户核对底稿数据后确认，并生成门户填报步骤。勾稽差额必须为零。不会提交申报。',
  permission: taxCorrectionsApi.confirmData.access,
  risk: 'write',
  plan: 'confirm_tax_correction_data',
  input: Which,
  payload: z.object({ task_id: TaskId, sha256: z.string(), version: z.number() }),
  asked: confirmingAsked,
  preview: async ({ input, ...working }) => {
    // Confirming fits a single status, so tasks of other years that are still importing or further
    // along don't make the request ambiguous.
    const task = await taskMeant(working, input, ['WAITING_FOR_DATA_CONFIRMATION'], '确认')
    // The right status isn't enough: a task may wait for confirmation while its differences are
    // still open, and then the way forward is a corrected workbook.
    if (!isReadyForDataConfirmation(task)) {
      throw refuse(422, 'RECONCILIATION_OPEN', '勾稽差额尚未归零，请更正底稿并重新绑定后再确认')
    }
    // The fingerprint and the version record which state of the task the confirmation is about.
    // Apply passes both to confirmData.
    return {
      input: { task_id: task.id, sha256: task.workbook?.sha256, version: task.version },
      subjects: [`tax_correction ${task.id}`],
    }
  },
  card: async ({ input, ...working }) => {
    // Read again by id, because the payload carries only the identity of the data and none of the
    // amounts that the user has to compare.
    const task = await readTask(working, input.task_id)
    return {
      title: `确认 ${nameOf(task.fiscal_year)}的底稿，并生成门户填报步骤`,
      fields: [
        { label: '底稿', value: task.workbook?.file_name ?? '' },
        { label: '税额变化', value: amountOf(buildSubmissionDisclosure(task)?.tax_change ?? 0) },
        ...task.field_mappings.map(({ form, field, original_value: before, proposed_value: after }) => ({
          label: `${form} ${field}`,
          before: amountOf(before),
          value: amountOf(after),
        })),
      ],
    }
  },
  // Everything in the payload but the id, that is the fingerprint and the version, travels on as
  // what the user has seen.
  apply: async ({ input: { task_id: id, ...seen }, ...working }) => ({
    taskId: (await confirmData(working, id, seen)).id,
  }),
})

/**
 * Amounts reach this point as numbers in yuan. Fixing them to two decimals first gives toCents an
 * exact text: 1234.5 becomes "1234.50" and then 123450 cents.
 */
const amountOf = (yuan: number): string => formatAmount(toCents(yuan.toFixed(2)))

export const taxCorrectionTools: AgentTool[] = [query, create, bind, confirm]
