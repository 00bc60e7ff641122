/*
 * Closes an accepted tax correction by sealing its records and evidence files in an audit
 * snapshot. This takes two steps: archiveTask seals the snapshot and notes its id on the task, and
 * endCorrection, the answer to snapshotSealed, finds the task by that id and sets it to ARCHIVED.
 * The scope at the top defines what the snapshot holds, as queries that are all bound to one task
 * id.
 */
import { eq, sql } from 'drizzle-orm'
import { TaxCorrectionEventLabels, TaxCorrectionStatusLabels } from '#domain/tax/corrections/statuses.ts'
import type { TaxCorrectionTask } from '#domain/tax/corrections/task.ts'
import { named, person, sealSnapshot, snapshotScope, type snapshotSealed, time } from '../../audit/index.ts'
import type { AnswerTo } from '../../core/events.ts'
import { fileLinks, files } from '../../core/files/tables.ts'
import { newId } from '../../core/ids.ts'
import { changedMeanwhile } from '../../core/refusal.ts'
import { taxCorrectionEvents, taxCorrectionSteps, taxCorrectionTasks } from './tables.ts'
import { type Acting, correctionFiles, saveTask, takeTask } from './tasks.ts'

const correction = snapshotScope<{ taskId: string }>('tax_correction', ['tax:view'], ({ taskId }) => {
  // Files are linked under record ids that begin with the task id and a colon, so the pattern
  // finds those of the whole task. The same query fills the file table and the evidence, which
  // keeps the two in agreement.
  const held = sql`select file_id from ${fileLinks}
    where kind = ${correctionFiles.kind} and record_id like ${`${taskId}:%`}`
  // Shared by the task table and the field table. The latter unpacks the workbook's JSON array
  // with its ordinality, as the rows would otherwise have no dependable order.
  const task = sql`select * from ${taxCorrectionTasks} where id = ${taskId}::uuid`
  return {
    tables: [
      {
        name: 'tax_correction_task',
        rows: sql`select fiscal_year as "年度", ${named('status', TaxCorrectionStatusLabels)} as "状态",
            version as "版本", source ->> 'fileName' as "底稿", source ->> 'sha256' as "底稿散列",
            disclosure ->> 'tax_authority' as "税务机关", disclosure ->> 'tax_change' as "税额变化",
            ${time('authorized_at')} as "提交确认时间", receipt ->> 'receipt_number' as "提交回执号",
            acceptance ->> 'acceptance_number' as "受理号",
            case when is_quarterly_open then '可用' else '不可用' end as "季度更正"
          from (${task}) task`,
      },
      {
        name: 'tax_correction_fields',
        rows: sql`select field ->> 'form' as "申报表", field ->> 'field' as "字段", field ->> 'original' as "门户原值",
            field ->> 'proposed' as "拟更正值", field ->> 'source' as "来源", field ->> 'note' as "说明"
          from (${task}) task, jsonb_array_elements(workbook -> 'fields') with ordinality as fields (field, place)
          order by place`,
      },
      {
        name: 'tax_correction_steps',
        rows: sql`select round as "轮次", action_id as "步骤", status as "结果", blocker as "阻塞原因",
            before_screenshot as "动作前截图", after_screenshot as "动作后截图"
          from ${taxCorrectionSteps} where task_id = ${taskId}::uuid order by round, position`,
      },
      {
        name: 'tax_correction_events',
        rows: sql`select ${time('created_at')} as "时间", ${named('type', TaxCorrectionEventLabels)} as "事件",
            version as "版本", ${person('user_id')} as "经办人"
          from ${taxCorrectionEvents} where task_id = ${taskId}::uuid order by version, id`,
      },
      {
        name: 'evidence_files',
        rows: sql`select title as "文件", '/uploads/' || bucket || '/' || name as "地址", sha256 as "散列"
          from ${files} where id in (${held}) order by id`,
      },
    ],
    evidence: held,
  }
})

export async function archiveTask(acting: Acting, taskId: string, version: number): Promise<TaxCorrectionTask> {
  const { db, member, userId, now } = acting
  const task = await takeTask(db, taskId, ['ACCEPTED'], version)
  // Null means that nobody has checked yet. Both true and false may be archived, but the
  // snapshot's query would write null as "不可用", as if that had been the finding.
  if (task.isQuarterlyOpen === null) {
    throw changedMeanwhile('请先执行最后一个门户步骤，核查季度申报是否开放更正，再归档')
  }
  const snapshotId = await sealSnapshot(db, correction, { taskId }, { workspaceId: member.workspaceId, userId, now })
  // No status is passed here. The stored id is the only link by which endCorrection recognises the
  // task, so without it the task would never become archived.
  return saveTask(acting, task, { snapshotId })
}

export const endCorrection: AnswerTo<typeof snapshotSealed> = async (db, { snapshotId, userId, now }) => {
  // The version is raised in the database itself, and returning() hands back the row as it is
  // afterwards. A task at version 7 becomes 8, and its event is written with 8 as well.
  const [task] = await db
    .update(taxCorrectionTasks)
    .set({ status: 'ARCHIVED', version: sql`${taxCorrectionTasks.version} + 1` })
    .where(eq(taxCorrectionTasks.snapshotId, snapshotId))
    .returning()
  // A sealed snapshot that belongs to no correction matches no row, and there is nothing to end.
  if (!task) return
  const { workspaceId, id: taskId, version } = task
  const event = { workspaceId, id: newId(now.getTime()), taskId, version, userId, createdAt: now }
  await db.insert(taxCorrectionEvents).values({ ...event, type: 'archived' })
}
