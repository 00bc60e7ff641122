import { eq } from 'drizzle-orm'
import { regionLabel } from '#domain/regions/index.ts'
import type { NewTaxRuleVersion } from '#domain/tax/rule-versions/draft.ts'
import { logAct } from '../../core/audit/audit.ts'
import { clashesWith, type Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { newId } from '../../core/ids.ts'
import { changedMeanwhile, existingId, notFound, refuse } from '../../core/refusal.ts'
import { taxRules, taxRuleVersions } from '../tables.ts'

interface Author {
  userId: string
  now: Date
}

/** The rule as it stays until the transaction ends, with all its versions, the oldest first. */
export async function lockRule(db: Db, id: string) {
  const [rule] = await db
    .select()
    .from(taxRules)
    .where(eq(taxRules.id, existingId(id, '税务规则')))
    .for('update')
  if (!rule) throw notFound('税务规则')
  const versions = await db
    .select()
    .from(taxRuleVersions)
    .where(eq(taxRuleVersions.ruleId, rule.id))
    .orderBy(taxRuleVersions.versionNumber)
  return { ...rule, versions }
}

const draftFields = fields(
  'name conditions calculation effective_from effective_to priority jurisdiction owner_team authority_title',
  'authority_reference authority_url change_reason',
)

async function addVersion(
  db: Db,
  rule: { id: string; versionNumber: number },
  draft: NewTaxRuleVersion,
  { userId, now }: Author,
): Promise<void> {
  await db.insert(taxRuleVersions).values({
    id: newId(now.getTime()),
    ruleId: rule.id,
    versionNumber: rule.versionNumber,
    status: 'draft',
    ...draftFields.toRow(draft),
    description: draft.description ?? null,
    fixtures: draft.deterministic_fixtures,
    createdBy: userId,
    createdAt: now,
  })
  await logAct(db, {
    action: rule.versionNumber === 1 ? 'create' : 'update',
    entityType: 'tax_rule',
    entityId: rule.id,
    entityDescription: `${draft.name} 版本 ${rule.versionNumber}`,
    newValues: { ...draft },
  })
}

/** Answers the new rule's id. */
export async function createRule(db: Db, draft: NewTaxRuleVersion, author: Author): Promise<string> {
  const id = newId(author.now.getTime())
  await db
    .insert(taxRules)
    .values({ id, ruleKey: draft.rule_key, ruleType: draft.rule_type, createdAt: author.now })
    .catch((error: unknown) => {
      if (!clashesWith(error, 'tax_rules_key')) throw error
      throw refuse(409, 'TAX_RULE_EXISTS', `规则编号“${draft.rule_key}”已存在，请换一个，或为该规则创建新版本`)
    })
  await addVersion(db, { id, versionNumber: 1 }, draft, author)
  return id
}

/**
 * Always a new draft: what has decided a tax stays as it was. Only the newest can be published, so a colleague's isn't
 * followed by one whose author hasn't seen it.
 */
export async function saveNewVersion(
  db: Db,
  id: string,
  draft: NewTaxRuleVersion,
  author: Author,
  seen?: number,
): Promise<void> {
  const { ruleKey, ruleType, versions } = await lockRule(db, id)
  if (draft.rule_key !== ruleKey || draft.rule_type !== ruleType)
    throw refuse(422, 'VALIDATION_ERROR', '规则编号和规则类型创建后不可修改，请新建规则')
  // Elsewhere the rule would end with nothing in its place.
  const place = versions.at(-1)?.jurisdiction ?? draft.jurisdiction
  if (draft.jurisdiction !== place) {
    const text = `规则“${ruleKey}”适用于${regionLabel(place)}，适用地区创建后不可修改。请为${regionLabel(draft.jurisdiction)}新建规则，使用另一个规则编号`
    throw refuse(422, 'VALIDATION_ERROR', text)
  }
  const newest = versions.at(-1)?.versionNumber ?? 0
  if (seen !== undefined && seen !== newest)
    throw changedMeanwhile(
      `其他人已保存版本 ${newest}。请先在“版本历史”中核对；再次保存会在其后创建新版本，并以您的内容为准`,
      { version_number: newest },
    )
  await addVersion(db, { id, versionNumber: newest + 1 }, draft, author)
}

/** What an official page has changed in a rule: for whom it holds, and before which others, stays as it was. */
export async function amendRule(db: Db, id: string, draft: NewTaxRuleVersion, author: Author): Promise<void> {
  const newest = (await lockRule(db, id)).versions.at(-1)
  const kept = newest && {
    description: newest.description,
    conditions: newest.conditions,
    priority: newest.priority,
    owner_team: newest.ownerTeam,
  }
  await saveNewVersion(db, id, { ...draft, ...kept }, author)
}
