/*
 * Lets operators list detected regulation changes and decide what becomes of one: dismiss it, turn
 * it into a knowledge entry, or turn it into a tax rule version. Listing reads one joined query
 * and flattens each row into the API shape. Each decision first locks the change, then refuses if
 * its state no longer allows the step, then writes the outcome back to the same row. The lock only
 * holds inside a transaction, so callers have to pass one as `db`. An entry and a rule are tracked
 * by separate columns, so one change can yield both.
 */
import { and, desc, eq } from 'drizzle-orm'
import type { z } from 'zod'
import { holdsCode, type Operator } from '#domain/admin/codes.ts'
import { accountingDay } from '#domain/dates.ts'
import type {
  ChangeStatus,
  KnowledgeFromChange,
  RegulationChangeCandidate,
  regulationChangesApi,
} from '#domain/legal/regulations/changes.ts'
import { offsetOf, paginationOf } from '#domain/pagination.ts'
import { regionLabel } from '#domain/regions/index.ts'
import { TaxRuleDraft } from '#domain/tax/rule-versions/draft.ts'
import { denied } from '../../core/access/access.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { check } from '../../core/http/input.ts'
import { changedMeanwhile, existingId, notFound } from '../../core/refusal.ts'
import { amendRule, createRule } from '../../tax/index.ts'
import { taxRules, taxRuleVersions } from '../../tax/tables.ts'
import { createEntry, type Editor } from '../knowledge/entries.ts'
import type { Looking } from '../knowledge/records.ts'
import { exclusionReason } from '../questions/exclusion.ts'
import { isFindable } from '../questions/indexing.ts'
import { knowledgeItems } from '../questions/tables.ts'
import { regulationChanges, regulationSnapshots, regulationSources } from './tables.ts'

/**
 * Returns the query unawaited so that the caller can still add filter, order and page. A change
 * may have no entry and no rule version, hence the left joins; with inner joins, undecided changes
 * would vanish from the list.
 */
const from = (db: Db, isReady: Awaited<ReturnType<typeof isFindable>>, now: Date) =>
  db
    .select({
      change: regulationChanges,
      url: regulationSnapshots.url,
      title: regulationSnapshots.title,
      hash: regulationSnapshots.hash,
      statusCode: regulationSnapshots.statusCode,
      capturedAt: regulationSnapshots.capturedAt,
      source: regulationSources,
      entry: {
        id: knowledgeItems.id,
        question: knowledgeItems.question,
        reviewStatus: knowledgeItems.reviewStatus,
        isPublished: knowledgeItems.isPublished,
      },
      isReady,
      exclusion: exclusionReason(accountingDay(now)),
      ruleKey: taxRules.ruleKey,
      version: {
        name: taxRuleVersions.name,
        number: taxRuleVersions.versionNumber,
        status: taxRuleVersions.status,
      },
    })
    .from(regulationChanges)
    .innerJoin(regulationSnapshots, eq(regulationSnapshots.id, regulationChanges.snapshotId))
    .innerJoin(regulationSources, eq(regulationSources.id, regulationSnapshots.sourceId))
    .leftJoin(knowledgeItems, eq(knowledgeItems.id, regulationChanges.knowledgeItemId))
    .leftJoin(taxRuleVersions, eq(taxRuleVersions.id, regulationChanges.ruleVersionId))
    .leftJoin(taxRules, eq(taxRules.id, taxRuleVersions.ruleId))

/**
 * Follows from the query above, so a column added there reaches `toCandidate` without a second
 * declaration.
 */
type Row = Awaited<ReturnType<typeof from>>[number]

/**
 * The rest of the payload is written out by hand, because it comes from joined tables or goes out
 * under another name, as `addedLines` does under `diff_added_lines`.
 */
const candidateFields = fields(
  'id status body_preview previous_body_preview suggested_question suggested_answer converted_at rule_converted_at',
)

/**
 * Without an entry, `entry` is null as a whole: its id, question and status go out as null and
 * both flags as false. Readiness and exclusion are selected for each row, entry or not, so they
 * are tied to `entry` here.
 */
const toCandidate = ({ change, source, entry, version, ...row }: Row): RegulationChangeCandidate => ({
  ...candidateFields.toPayload(change),
  title: row.title,
  source_name: source.name,
  source_slug: source.id,
  jurisdiction: source.jurisdiction,
  coverage_categories: source.coverageCategories,
  fetched_url: row.url,
  status_code: row.statusCode,
  captured_at: row.capturedAt.toISOString(),
  content_hash: row.hash,
  diff_added_lines: change.addedLines,
  diff_removed_lines: change.removedLines,
  compliance_kb_item_id: entry?.id ?? null,
  kb_question: entry?.question ?? null,
  kb_review_status: entry?.reviewStatus ?? null,
  kb_is_published: entry?.isPublished ?? false,
  kb_is_vectorized: entry !== null && row.isReady,
  kb_exclusion_reason: entry && row.exclusion,
  executable_rule_version_id: change.ruleVersionId,
  executable_rule_key: row.ruleKey,
  executable_rule_name: version?.name ?? null,
  executable_rule_version_number: version?.number ?? null,
  executable_rule_status: version?.status ?? null,
})

type Filter = z.output<NonNullable<typeof regulationChangesApi.list.query>>

/**
 * The id breaks ties between changes created at the same moment; without it their order could vary
 * between queries, and a page might repeat or skip one.
 */
export async function listChanges(db: Db, filter: Filter, { settings, now }: Looking) {
  // Shared by the page and the count, so that the total speaks of the same rows.
  const isWanted = eq(regulationChanges.status, filter.status)
  const rows = await from(db, await isFindable(db, settings), now)
    .where(isWanted)
    .orderBy(desc(regulationChanges.createdAt), desc(regulationChanges.id))
    .limit(filter.page_size)
    .offset(offsetOf(filter))
  const total = await db.$count(regulationChanges, isWanted)
  return { candidates: rows.map(toCandidate), total, pagination: paginationOf(filter, total) }
}

/** A change that nobody else decides on until the transaction ends, with where it was found. */
async function lockChange(db: Db, id: string) {
  // Only the change itself is locked; its snapshot and source stay free for others, such as a
  // running check.
  const [row] = await db
    .select({ change: regulationChanges, url: regulationSnapshots.url, place: regulationSources.jurisdiction })
    .from(regulationChanges)
    .innerJoin(regulationSnapshots, eq(regulationSnapshots.id, regulationChanges.snapshotId))
    .innerJoin(regulationSources, eq(regulationSources.id, regulationSnapshots.sourceId))
    .where(eq(regulationChanges.id, existingId(id, '法规变更')))
    .for('update', { of: regulationChanges })
  if (!row) throw notFound('法规变更')
  return row
}

/**
 * Has to come after `lockChange` when it judges a change, since before the lock another
 * transaction could still alter the state.
 */
const refuseIf = (isDecided: boolean, text: string) => {
  if (isDecided) throw changedMeanwhile(`${text}，请刷新后查看`)
}

/**
 * Dismissing twice gives the same answer as once, while a converted change is refused.
 */
export async function dismissChange(
  db: Db,
  id: string,
  { userId }: Editor,
): Promise<{ id: string; status: ChangeStatus }> {
  const { change, url } = await lockChange(db, id)
  refuseIf(change.status === 'converted', '该变更已转交审核')
  // An already dismissed change skips both the update and the audit record, so `decidedBy` keeps
  // the first person.
  if (change.status === 'pending_review') {
    await db
      .update(regulationChanges)
      .set({ status: 'dismissed', decidedBy: userId })
      .where(eq(regulationChanges.id, change.id))
    await logAct(db, { action: 'reject', entityType: 'regulation_change', entityId: change.id, entityDescription: url })
  }
  return { id: change.id, status: 'dismissed' }
}

/** Place and official page are those of the text that was captured. */
export async function draftEntryFrom(
  db: Db,
  id: string,
  { supersedes_kb_item_id: supersedes, ...draft }: KnowledgeFromChange,
  editor: Editor,
): Promise<string> {
  // Of two conversions at the same time, the second waits here and then finds `knowledgeItemId`
  // set.
  const { change, url, place } = await lockChange(db, id)
  refuseIf(change.status === 'dismissed', '该变更已被忽略')
  // Looks at the entry's id and not at the status: a change already converted into a rule may
  // still become an entry.
  refuseIf(change.knowledgeItemId !== null, '该变更已整理为知识草稿')
  // An entry can only be replaced while it is published; a draft or archived one counts as zero
  // here and is refused before anything is written.
  if (supersedes) {
    const isThere = and(eq(knowledgeItems.id, supersedes), eq(knowledgeItems.isPublished, true))
    refuseIf((await db.$count(knowledgeItems, isThere)) === 0, '要替代的条目已不是发布状态')
  }
  // Spread after the draft below, so these two values win over fields of the same name.
  const source = { authority_reference: url, jurisdiction: regionLabel(place) }
  const knowledgeItemId = await createEntry(db, { ...draft, ...source }, editor, supersedes)
  await db
    .update(regulationChanges)
    .set({ status: 'converted', knowledgeItemId, convertedAt: editor.now, decidedBy: editor.userId })
    .where(eq(regulationChanges.id, change.id))
  return knowledgeItemId
}

/** A rule of a known key gets a new version; nothing is computed by it before its own review. */
export async function draftRuleFrom(
  db: Db,
  id: string,
  body: Record<string, unknown>,
  operator: Operator,
  editor: Editor,
): Promise<{ id: string; version_number: number }> {
  // Comes before any read, so an operator without this right learns nothing about the change.
  if (!holdsCode(operator, 'rules:manage')) throw denied('PERMISSION_NOT_GRANTED')
  const { change, url, place } = await lockChange(db, id)
  refuseIf(change.status === 'dismissed', '该变更已被忽略')
  refuseIf(change.ruleVersionId !== null, '该变更已创建计算规则草稿')
  // The body is unchecked until here. Place and page are put in last, so a jurisdiction sent along
  // is overwritten by the source's own, and the check sees the final values.
  const draft = check(TaxRuleDraft, { ...body, jurisdiction: place, authority_url: url })
  // The key decides between the two ways: a known rule is amended under its existing id, an
  // unknown one is created.
  const [known] = await db.select().from(taxRules).where(eq(taxRules.ruleKey, draft.rule_key))
  if (known) await amendRule(db, known.id, draft, editor)
  const ruleId = known?.id ?? (await createRule(db, draft, editor))
  // The version just written is found as the one with the highest number: after amending a rule
  // that had version 1, this gives version 2.
  const [version] = await db
    .select()
    .from(taxRuleVersions)
    .where(eq(taxRuleVersions.ruleId, ruleId))
    .orderBy(desc(taxRuleVersions.versionNumber))
    .limit(1)
  if (!version) throw new Error('a rule without a version')
  await db
    .update(regulationChanges)
    .set({ status: 'converted', ruleVersionId: version.id, ruleConvertedAt: editor.now, decidedBy: editor.userId })
    .where(eq(regulationChanges.id, change.id))
  return { id: ruleId, version_number: version.versionNumber }
}
