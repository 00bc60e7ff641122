/*
 * Keeps tax workpapers and the evidence for them, with the rules on who may change what and when.
 * workpapersOf binds the operations to one kind, and its jurisdiction is checked before a
 * workpaper is read or written. Changes and reviews first take the row under a lock, then test its
 * status, then write, so they belong inside one transaction. Status moves forward only, from draft
 * to under_review to ready_for_signer. Creating, changing and advancing a workpaper also write to
 * the audit log.
 */
import { and, desc, eq } from 'drizzle-orm'
import type { z } from 'zod'
import type { AuditAction } from '#domain/audit/labels.ts'
import { toCents, toDecimal } from '#domain/money.ts'
import { labelIn } from '#domain/options.ts'
import type { NewHkWorkpaper, NewMoWorkpaper, NewWorkpaperEvidence } from '#domain/tax/workpapers/inputs.ts'
import { type WorkpaperKind, WorkpaperKinds } from '#domain/tax/workpapers/kinds.ts'
import { type Act, changedValues, logAct, statusChange } from '../../core/audit/audit.ts'
import { clashesWith, type Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { checkJurisdiction } from '../company.ts'
import { taxWorkpaperEvidence, taxWorkpapers } from './tables.ts'

export type WorkpaperRow = typeof taxWorkpapers.$inferSelect

interface Author {
  workspaceId: string
  userId: string
  now: Date
}

/** What the year's tax is reviewed by. */
export interface Figures {
  year: string
  accountsPeriodEnd: string
  figures: object
}

/**
 * Year and period end get columns of their own, by which papers are named and sorted; whatever
 * else the form holds goes into the JSON figures.
 */
export const hkFigures = ({
  year_of_assessment: year,
  accounts_period_end: accountsPeriodEnd,
  ...figures
}: z.output<typeof NewHkWorkpaper>): Figures => ({ year, accountsPeriodEnd, figures })

/**
 * The year is a number here but the column is text, so 2025 becomes "2025".
 */
export const moFigures = ({
  income_year: year,
  accounts_period_end: accountsPeriodEnd,
  ...figures
}: z.output<typeof NewMoWorkpaper>): Figures => ({ year: String(year), accountsPeriodEnd, figures })

const logWorkpaper = (db: Db, action: AuditAction, { id, year }: WorkpaperRow, values: Partial<Act> = {}) =>
  logAct(db, { action, entityType: 'tax_workpaper', entityId: id, entityDescription: year, ...values })

/**
 * Lays the figures flat beside the period's end, so that the log compares a change field by field
 * instead of one JSON value with another.
 */
const inOneRow = ({ accountsPeriodEnd, figures }: Figures) => ({ accounts_period_end: accountsPeriodEnd, ...figures })

/** What comes after each state; the last ones follow from papers that come back from outside. */
const nextStates: Readonly<Record<string, string>> = { draft: 'under_review', under_review: 'ready_for_signer' }

/**
 * The role is missing here because its column is called role and its field evidence_role; register
 * and evidenceOf map it by hand.
 */
const evidenceFields = fields('id source_type source_reference content_sha256 retention_until')

/** The workpapers of one place; a company from elsewhere is refused, whatever it asks. */
export function workpapersOf(kind: WorkpaperKind) {
  const { jurisdiction, ruleVersion, amounts, statuses } = WorkpaperKinds[kind]
  const statusLabel = labelIn(statuses, '')

  /** Amounts come as people typed them. */
  const inDecimals = (figures: object) => {
    const names: readonly string[] = amounts.map(({ value }) => value)
    // Only names listed among the kind's amounts are converted: "-1,200.5" becomes "-1200.50",
    // while an election or a reference passes through untouched.
    const plain = (name: string, value: unknown) => (names.includes(name) ? toDecimal(toCents(String(value))) : value)
    return Object.fromEntries(Object.entries(figures).map(([name, value]) => [name, plain(name, value)]))
  }

  // Finds a workpaper of this kind alone: a Macau id asked for among Hong Kong's is not found.
  // With held, the row stays locked until the transaction ends.
  async function one(db: Db, id: string, { held }: { held?: 'share' | 'update' } = {}): Promise<WorkpaperRow> {
    await checkJurisdiction(db, jurisdiction)
    const isIt = and(eq(taxWorkpapers.kind, kind), eq(taxWorkpapers.id, existingId(id, '工作底稿')))
    const found = db.select().from(taxWorkpapers).where(isIt)
    const [row] = await (held ? found.for(held) : found)
    if (!row) throw notFound('工作底稿')
    return row
  }

  async function toChange(db: Db, id: string): Promise<WorkpaperRow> {
    // The update lock comes before the look at the status, so no review can begin between this
    // check and the caller's write.
    const row = await one(db, id, { held: 'update' })
    if (row.status === 'draft') return row
    throw refuse(409, 'WORKPAPER_NOT_DRAFT', '该底稿已进入复核，不能再修改；需要更正时请新建工作底稿')
  }

  /** Whoever has written a workpaper last sends it to its review, and somebody else ends that. */
  async function toAdvance(db: Db, id: string, userId: string): Promise<{ row: WorkpaperRow; next: string }> {
    const row = await one(db, id, { held: 'update' })
    const next = nextStates[row.status]
    // States without an entry in nextStates have no next step here, so ready_for_signer ends up in
    // this refusal.
    if (!next) throw refuse(409, 'WORKPAPER_REVIEWED', `该底稿当前为“${statusLabel(row.status)}”，复核已经完成`)
    // changedBy is empty until the first change, hence the fallback to the creator. If A creates a
    // paper and B changes it, B can't complete the review but A can.
    if (row.status === 'under_review' && (row.changedBy ?? row.createdBy) === userId)
      throw refuse(403, 'REVIEW_NOT_INDEPENDENT', '最后编制或修改底稿的人不能完成它的复核，请由其他有权限的成员复核')
    return { row, next }
  }

  return {
    one,
    // Returns up to one row more than asked, by which a caller can tell that there are others: 20
    // reads at most 21.
    async list(db: Db, most: number): Promise<WorkpaperRow[]> {
      await checkJurisdiction(db, jurisdiction)
      return db
        .select()
        .from(taxWorkpapers)
        .where(eq(taxWorkpapers.kind, kind))
        .orderBy(desc(taxWorkpapers.accountsPeriodEnd), desc(taxWorkpapers.id))
        .limit(most + 1)
    },
    async create(
      db: Db,
      { year, accountsPeriodEnd, figures }: Figures,
      { workspaceId, userId, now }: Author,
    ): Promise<WorkpaperRow> {
      await checkJurisdiction(db, jurisdiction)
      const [row] = await db
        .insert(taxWorkpapers)
        .values({
          workspaceId,
          id: newId(now.getTime()),
          kind,
          year,
          accountsPeriodEnd,
          figures: inDecimals(figures),
          ruleVersion,
          createdBy: userId,
          createdAt: now,
        })
        .returning()
      if (!row) throw new Error('the new workpaper is not visible')
      await logWorkpaper(db, 'create', row, { newValues: inOneRow(row) })
      return row
    },
    toChange,
    async change(db: Db, id: string, { figures, ...rest }: Figures, userId: string): Promise<void> {
      const before = await toChange(db, id)
      // The state after the change is put together in memory for the log; kind, rule version and
      // creator carry over from the locked row.
      const after = { ...before, ...rest, figures: inDecimals(figures) }
      await db
        .update(taxWorkpapers)
        .set({ ...rest, figures: after.figures, changedBy: userId })
        .where(eq(taxWorkpapers.id, before.id))
      await logWorkpaper(db, 'update', after, changedValues(inOneRow(before), inOneRow(after)))
    },
    toAdvance,
    async advance(db: Db, id: string, userId: string): Promise<{ status: string }> {
      const { row, next: status } = await toAdvance(db, id, userId)
      // changedBy stays as it is, so the later check on independence still looks at who wrote the
      // figures, not at who submitted them.
      await db.update(taxWorkpapers).set({ status }).where(eq(taxWorkpapers.id, row.id))
      // Two actions are enough, because nextStates leads to two statuses only.
      const action = status === 'under_review' ? 'submit_review' : 'approve'
      await logWorkpaper(db, action, row, statusChange(row.status, status))
      return { status }
    },
    async register(db: Db, id: string, sent: NewWorkpaperEvidence, { workspaceId, userId, now }: Author) {
      // A share lock lets several documents be registered at once, while a change or a review step
      // has to wait. The paper therefore remains a draft until the evidence is in.
      const workpaper = await one(db, id, { held: 'share' })
      if (workpaper.status !== 'draft')
        throw refuse(409, 'WORKPAPER_NOT_DRAFT', '该底稿已进入复核，不能再登记证据；需要补充时请新建工作底稿')
      // Both are ISO dates, so comparing them as text follows the calendar. The same day counts as
      // too short.
      if (sent.retention_until <= workpaper.accountsPeriodEnd)
        throw refuse(422, 'RETENTION_TOO_SHORT', '留存日期须晚于账目期末，请重新选择')
      const evidence = { ...sent, id: newId(now.getTime()) }
      try {
        await db.insert(taxWorkpaperEvidence).values({
          workspaceId,
          ...evidenceFields.toRow(evidence),
          workpaperId: workpaper.id,
          role: evidence.evidence_role,
          createdBy: userId,
          createdAt: now,
        })
      } catch (error) {
        // The unique constraint decides on duplicates, which also holds for two requests at the
        // same moment; any other database error goes on unchanged.
        if (!clashesWith(error, 'tax_workpaper_evidence_once')) throw error
        throw refuse(409, 'EVIDENCE_EXISTS', '这份文件已按该证据角色登记，请核对哈希或选择其他角色')
      }
      return evidence
    },
  }
}

/**
 * Checks no jurisdiction itself: it takes a row, which callers get from the functions above. Ids
 * made from the time put the evidence in the order of registration.
 */
export async function evidenceOf(db: Db, { id }: WorkpaperRow) {
  const rows = await db
    .select()
    .from(taxWorkpaperEvidence)
    .where(eq(taxWorkpaperEvidence.workpaperId, id))
    .orderBy(taxWorkpaperEvidence.id)
  return rows.map((row) => ({
    ...evidenceFields.toPayload(row),
    evidence_role: row.role,
  }))
}
