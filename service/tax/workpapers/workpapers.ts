import { and, desc, eq } from 'drizzle-orm'
import { toCents, toDecimal } from '#domain/money.ts'
import type { NewWorkpaperEvidence } from '#domain/tax/workpapers/inputs.ts'
import { type WorkpaperKind, WorkpaperKinds } from '#domain/tax/workpapers/kinds.ts'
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

const evidenceFields = fields('id source_type source_reference content_sha256 retention_until')

/** The workpapers of one place; a company from elsewhere is refused, whatever it asks. */
export function workpapersOf(kind: WorkpaperKind) {
  const { jurisdiction, ruleVersion, amounts } = WorkpaperKinds[kind]

  /** Amounts come as people typed them. */
  const inDecimals = (figures: object) => {
    const names: readonly string[] = amounts.map(({ value }) => value)
    const plain = (name: string, value: unknown) => (names.includes(name) ? toDecimal(toCents(String(value))) : value)
    return Object.fromEntries(Object.entries(figures).map(([name, value]) => [name, plain(name, value)]))
  }

  async function one(db: Db, id: string, { staysAsItIs = false } = {}): Promise<WorkpaperRow> {
    await checkJurisdiction(db, jurisdiction)
    const isIt = and(eq(taxWorkpapers.kind, kind), eq(taxWorkpapers.id, existingId(id, '工作底稿')))
    const found = db.select().from(taxWorkpapers).where(isIt)
    const [row] = await (staysAsItIs ? found.for('share') : found)
    if (!row) throw notFound('工作底稿')
    return row
  }

  return {
    one,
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
      { year, accountsPeriodEnd, figures }: { year: string; accountsPeriodEnd: string; figures: object },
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
      return row
    },
    async register(db: Db, id: string, sent: NewWorkpaperEvidence, { workspaceId, userId, now }: Author) {
      const workpaper = await one(db, id, { staysAsItIs: true })
      if (workpaper.status !== 'draft')
        throw refuse(409, 'WORKPAPER_NOT_DRAFT', '该底稿已进入复核，不能再登记证据；需要补充时请新建工作底稿')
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
        if (!clashesWith(error, 'tax_workpaper_evidence_once')) throw error
        throw refuse(409, 'EVIDENCE_EXISTS', '这份文件已按该证据角色登记，请核对哈希或选择其他角色')
      }
      return evidence
    },
  }
}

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
