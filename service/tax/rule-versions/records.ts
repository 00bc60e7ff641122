/*
 * Reads tax rules with their versions from the database and shapes them for answers; nothing is
 * written here. One joined query, sorted by rule key and version number, is grouped per rule, and
 * whatever takes the last element of a group as the newest version depends on that order. A rule's
 * displayed content comes from its newest version, while its activity and current calculation come
 * from the version in force today, so the two can differ. Comparing a rule with its rivals needs
 * the flat list of all versions, which is why even a single rule is cut out of the full read.
 */
import { asc, eq, getTableColumns, sql } from 'drizzle-orm'
import { accountingDay, type Day } from '#domain/dates.ts'
import { groupBy } from '#domain/groups.ts'
import type { TaxRule, TaxRuleVersion } from '#domain/tax/rule-versions/api.ts'
import { replacedFigures } from '#domain/tax/rule-versions/figures.ts'
import { areRivals } from '#domain/tax/rule-versions/rivals.ts'
import { byPrecedence, isInForce, type TaxRuleStatus } from '#domain/tax/rules.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { users } from '../../core/tables.ts'
import { taxRules, taxRuleVersions } from '../tables.ts'

/**
 * The inner join drops a rule that has no version, so groups made from these rows are not empty.
 */
const versionsWithRule = (db: Db) =>
  db
    .select({
      ...getTableColumns(taxRuleVersions),
      ruleKey: taxRules.ruleKey,
      ruleType: taxRules.ruleType,
      retiredAt: taxRules.retiredAt,
    })
    .from(taxRuleVersions)
    .innerJoin(taxRules, eq(taxRules.id, taxRuleVersions.ruleId))
    .orderBy(asc(taxRules.ruleKey), asc(taxRuleVersions.versionNumber))

type RuledVersion = Awaited<ReturnType<typeof versionsWithRule>>[number]

/** A rule that came back has its old versions for old periods, so only what is older than its end has ended with it. */
export const statusOf = ({
  status,
  createdAt,
  retiredAt,
}: Pick<RuledVersion, 'status' | 'createdAt' | 'retiredAt'>): TaxRuleStatus =>
  retiredAt && createdAt <= retiredAt ? 'retired' : status

/**
 * Stricter than statusOf: while retiredAt is set, no version of the rule is chosen, even one
 * created after that moment.
 */
export const isChosen = (version: RuledVersion): boolean => version.status === 'published' && !version.retiredAt

/** Every rule with all its versions, the oldest first. */
export const rulesWithVersions = async (db: Db): Promise<RuledVersion[][]> => [
  ...groupBy(await versionsWithRule(db), ({ ruleId }) => ruleId).values(),
]

/** Which other rules can hold for the same company from today on, by who goes first. */
function rivalsOf(version: RuledVersion, all: readonly RuledVersion[], today: Day) {
  const canHold = (other: RuledVersion) =>
    other.ruleId !== version.ruleId && isChosen(other) && areRivals(version, other, today)
  // Asks statusOf and not retiredAt, so a version drafted after the retirement still gets its
  // rivals listed.
  const rivals = statusOf(version) === 'retired' ? [] : all.filter(canHold)
  const isBefore = (other: RuledVersion) => byPrecedence(other, version) < 0
  // A tie in precedence counts as behind, so a rival lands in exactly one of the two lists.
  return { before: rivals.filter(isBefore), behind: rivals.filter((other) => !isBefore(other)) }
}

/**
 * Several published versions of one rule can be rivals at once; the set keeps their shared name
 * from appearing twice.
 */
const namesOf = (versions: readonly RuledVersion[]): string[] => [...new Set(versions.map(({ name }) => name))]

const ruleFields = fields('rule_key rule_type name description priority jurisdiction owner_team retired_at')

/**
 * Expects the versions of one rule, oldest first.
 */
function toRule(versions: readonly RuledVersion[], all: readonly RuledVersion[], today: Day): TaxRule {
  const newest = versions.at(-1)
  if (!newest) throw new Error('a rule without a version')
  // Searches all versions, as the newest may be a draft or begin later: with version 3 still a
  // draft, version 1 can be the one that calculates.
  const inForce = versions.find((version) => isChosen(version) && isInForce(version, today))
  const { before, behind } = rivalsOf(newest, all, today)
  return {
    id: newest.ruleId,
    ...ruleFields.toPayload(newest),
    ...versionFields.toPayload(newest),
    status: statusOf(newest),
    scope: { jurisdiction: newest.jurisdiction },
    deterministic_fixtures: newest.fixtures,
    is_active: inForce !== undefined,
    calculation_in_force: inForce?.calculation ?? null,
    preceded_by: namesOf(before),
    followed_by: namesOf(behind),
  }
}

/**
 * Stands below toRule, which reads it only when called, after the module has loaded.
 */
const versionFields = fields(
  'version_number conditions calculation effective_from effective_to authority_title authority_reference',
  'authority_url change_reason',
)

export async function listRules(db: Db, now: Date): Promise<TaxRule[]> {
  const rules = await rulesWithVersions(db)
  const all = rules.flat()
  return rules.map((versions) => toRule(versions, all, accountingDay(now)))
}

export async function ruleWithId(db: Db, id: string, now: Date): Promise<TaxRule> {
  const rules = await rulesWithVersions(db)
  // All rows of a group share one ruleId, so looking at the first is enough.
  const versions = rules.find(([first]) => first?.ruleId === existingId(id, '税务规则'))
  if (!versions) throw notFound('税务规则')
  return toRule(versions, rules.flat(), accountingDay(now))
}

/** What a rule's newest version has changed in the law, in figures, and of which tax. */
export async function figuresReplacedBy(db: Db, id: string, now: Date) {
  const rules = await rulesWithVersions(db)
  const versions = rules.find(([first]) => first?.ruleId === id) ?? []
  const newest = versions.at(-1)
  if (!newest) throw notFound('税务规则')
  // The predecessor is the published version with the latest beginning not after the newest's.
  // With beginnings 2026-01-01 and 2026-07-01 and a newest from 2027-01-01, it is the July one.
  // Sorting is stable, so of equal beginnings the higher version number wins; without any match it
  // is undefined.
  const before = versions
    .filter((version) => version !== newest && isChosen(version) && version.effectiveFrom <= newest.effectiveFrom)
    .sort((one, other) => one.effectiveFrom.localeCompare(other.effectiveFrom))
    .at(-1)
  const { behind } = rivalsOf(newest, rules.flat(), accountingDay(now))
  return { ruleType: newest.ruleType, figures: replacedFigures(newest, { before, behind }) }
}

const historyFields = fields('id created_at selection_end_date fixtures_passed_at published_at superseded_at')

/** The newest first. */
export async function versionsOf(db: Db, id: string): Promise<TaxRuleVersion[]> {
  // The actor is stored as text, so the user id is cast to text and not the reverse. The left join
  // keeps versions whose actor matches no user.
  const rows = await db
    .select({
      ...getTableColumns(taxRuleVersions),
      retiredAt: taxRules.retiredAt,
      actorName: users.name,
      actorEmail: users.email,
    })
    .from(taxRuleVersions)
    .innerJoin(taxRules, eq(taxRules.id, taxRuleVersions.ruleId))
    .leftJoin(users, eq(sql`${users.id}::text`, taxRuleVersions.supersededByActor))
    .where(eq(taxRuleVersions.ruleId, existingId(id, '税务规则')))
    .orderBy(asc(taxRuleVersions.versionNumber))
  if (rows.length === 0) throw notFound('税务规则')
  // An empty name falls through to the email, and without a user the stored actor is shown as it
  // is.
  return rows.reverse().map((row) => ({
    ...historyFields.toPayload(row),
    ...versionFields.toPayload(row),
    status: statusOf(row),
    superseded_by_actor: row.actorName || row.actorEmail || row.supersededByActor,
  }))
}
