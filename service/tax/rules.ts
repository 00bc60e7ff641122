import { and, asc, desc, eq, gte, isNull, lte, or } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import type { TaxPolicy } from '#domain/tax/api.ts'
import { isMet } from '#domain/tax/rules.ts'
import type { Db } from '../core/database.ts'
import { taxRules, taxRuleVersions } from './tables.ts'

const fromDayOn = (end: typeof taxRuleVersions.effectiveTo | typeof taxRuleVersions.selectionEndDate, day: Day) =>
  or(isNull(end), gte(end, day))

/** The published versions that hold on a day. For a tax period that is its last day. */
const inForce = (db: Db, day: Day) =>
  db
    .select({ rule: taxRules, version: taxRuleVersions })
    .from(taxRuleVersions)
    .innerJoin(taxRules, eq(taxRules.id, taxRuleVersions.ruleId))
    .where(
      and(
        eq(taxRuleVersions.status, 'published'),
        isNull(taxRules.retiredAt),
        lte(taxRuleVersions.effectiveFrom, day),
        fromDayOn(taxRuleVersions.effectiveTo, day),
        fromDayOn(taxRuleVersions.selectionEndDate, day),
      ),
    )
    .orderBy(desc(taxRuleVersions.priority), asc(taxRules.ruleKey), desc(taxRuleVersions.versionNumber))

export type RuleInForce = Awaited<ReturnType<typeof inForce>>[number]

export async function ruleInForce(db: Db, ruleKey: string, day: Day): Promise<RuleInForce | undefined> {
  return (await inForce(db, day)).find(({ rule }) => rule.ruleKey === ruleKey)
}

/** The last published version, whether it holds today or not: it names the document that says so. */
export async function latestVersion(db: Db, ruleKey: string): Promise<RuleInForce['version'] | undefined> {
  const [found] = await db
    .select({ version: taxRuleVersions })
    .from(taxRuleVersions)
    .innerJoin(taxRules, eq(taxRules.id, taxRuleVersions.ruleId))
    .where(and(eq(taxRules.ruleKey, ruleKey), eq(taxRuleVersions.status, 'published')))
    .orderBy(desc(taxRuleVersions.effectiveFrom))
    .limit(1)
  return found?.version
}

const ruleTypes: Readonly<Record<string, readonly string[]>> = {
  vat: ['vat_rate', 'vat_exemption'],
  income_tax: ['income_tax_rate'],
  surtax: ['surtax_rate'],
}

/** What the law offers a kind of taxpayer today; other conditions are told in the description. */
export async function policiesInForce(
  db: Db,
  { rateType, taxpayerType, day }: { rateType: string; taxpayerType: string | undefined; day: Day },
): Promise<TaxPolicy[]> {
  const isFor = ({ version }: RuleInForce) =>
    !taxpayerType ||
    version.conditions
      .filter(({ field }) => field === 'taxpayer_type')
      .every((condition) => isMet(condition, { taxpayer_type: taxpayerType }))
  const types = ruleTypes[rateType] ?? []
  return (await inForce(db, day))
    .filter((found) => types.includes(found.rule.ruleType) && isFor(found))
    .map(({ rule, version }) => ({
      id: version.id,
      rule_key: rule.ruleKey,
      rule_type: rule.ruleType,
      rate_name: version.name,
      rate: version.calculation.rate,
      description: version.description,
      metadata: {},
      policy_reference: version.authorityReference,
      policy_url: version.authorityUrl,
      effective_from: version.effectiveFrom,
      effective_to: version.effectiveTo,
    }))
}
