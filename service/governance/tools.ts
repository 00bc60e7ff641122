/*
 * Lets the assistant look up, file and extend appeals through the same functions as the routes, so
 * the same checks and limits apply. The two writing tools prepare a preview and a card for the
 * user to confirm, and write only in apply. Since time may pass before that, apply relies on the
 * checks made inside those functions and not on the preview.
 */
import { z } from 'zod'
import {
  AppealCategoryOptions,
  AppealStatuses,
  AppealStatusLabels,
  algorithmAppealsApi,
  longestAppeal,
} from '#domain/governance/appeals.ts'
import { requiredText } from '#domain/inputs.ts'
import { labelIn, valuesOf } from '#domain/options.ts'
import { type AgentTool, fieldsOf, newestShown, tool } from '../agent/index.ts'
import { addToAppeal, fileAppeal, listAppeals, openAppeal, withMore } from './appeals.ts'

const shown = 20

const query = tool({
  name: 'appeals.query',
  title: '查询申诉',
  description: '查询对 AI 识别、记账或回复的申诉和处理结果，最新的在前',
  permission: algorithmAppealsApi.list.access,
  risk: 'read',
  input: z.object({ status: z.enum(AppealStatuses).optional() }),
  // Always reads the first page; the total tells how many there are beyond it.
  read: async ({ db, member, userId, input: { status } }) => {
    const reader = { db, member, user: { id: userId } }
    const { appeals, total } = await listAppeals(reader, { status, limit: shown, offset: 0 })
    // The status goes out as its label, in the data as well as in the text.
    const rows = appeals.map(({ id, subject, description, status, resolution, created_at }) => ({
      id,
      subject,
      description,
      status: AppealStatusLabels[status],
      resolution,
      created_at,
    }))
    const lines = rows.map(
      ({ subject, status, resolution }) => `- ${subject}：${status}${resolution ? `。${resolution}` : ''}`,
    )
    // The plus binds tighter than the ||, so the fallback appears only when both the lines and the
    // remark after them are empty.
    return {
      data: { appeals: rows, total },
      text: lines.join('\n') + newestShown(shown, total, '件') || '没有符合条件的申诉。',
    }
  },
})

/**
 * Holds no related conversation or voucher, so an appeal filed this way refers to neither. Input
 * and payload share the schema: what the user confirms is what gets filed.
 */
const New = z.object({
  appeal_type: z.enum(valuesOf(AppealCategoryOptions)),
  subject: z.string().min(5).max(longestAppeal.subject),
  description: z.string().min(10).max(longestAppeal.description),
  expected_result: z.string().max(longestAppeal.result).optional().describe('期望的正确结果'),
  actual_result: z.string().max(longestAppeal.result).optional().describe('实际的错误结果'),
})

const create = tool({
  name: 'appeals.create',
  title: '提交申诉',
  description: '就 AI 识别、记账或回复的错误向平台提交申诉，只写用户说明的情况。用户确认后才提交。',
  permission: algorithmAppealsApi.submit.access,
  risk: 'write',
  plan: 'create_appeal',
  input: New,
  payload: New,
  // Looks nothing up; the daily limit is met only when the appeal is filed.
  preview: async ({ input }) => ({ input }),
  card: async ({ input }) => ({
    title: '向平台提交申诉',
    fields: fieldsOf(
      {
        appeal_type: ['问题类型', labelIn(AppealCategoryOptions, '')],
        subject: '问题标题',
        description: '详细描述',
        expected_result: '期望的正确结果',
        actual_result: '实际的错误结果',
      },
      input,
    ),
  }),
  // The rest of the context supplies db and member. The clock is read here, so the appeal bears
  // the time of filing and not that of the preview.
  apply: async ({ clock, userId, input, ...working }) => {
    const { id } = await fileAppeal({ ...working, user: { id: userId }, now: clock() }, input)
    return { appeal_id: id }
  },
})

const More = z.object({
  appeal_id: z.uuid('请先查询申诉并选择其中一件'),
  more: requiredText('补充内容', longestAppeal.description),
})

const update = tool({
  name: 'appeals.update',
  title: '补充申诉',
  description: '给用户自己尚未处理完的申诉补充说明。用户确认后才补充。',
  permission: algorithmAppealsApi.submit.access,
  risk: 'write',
  plan: 'update_appeal',
  input: More,
  payload: More,
  preview: async ({ db, userId, input }) => {
    // Called only for its refusals: an appeal that is decided, not one's own or too long with the
    // addition is turned down before the user is asked to confirm.
    withMore(await openAppeal({ db, user: { id: userId } }, input.appeal_id), input.more)
    return { input, subjects: [`appeal ${input.appeal_id}`] }
  },
  card: async ({ db, userId, input: { appeal_id, more } }) => {
    // Reads the appeal for its subject, since the input has only the id, which would tell the user
    // little.
    const { subject } = await openAppeal({ db, user: { id: userId } }, appeal_id)
    return { title: `补充申诉“${subject}”`, fields: [{ label: '补充', value: more }] }
  },
  apply: async ({ db, userId, input: { appeal_id, more } }) => {
    // Opens and measures the appeal again, as it may have been decided or extended since the
    // preview.
    await addToAppeal({ db, user: { id: userId } }, appeal_id, more)
    return { appeal_id }
  },
})

export const appealTools: AgentTool[] = [query, create, update]
