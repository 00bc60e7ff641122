import { and, desc, eq, isNull } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import type { TaxPolicy } from '#domain/tax/api.ts'
import { byPrecedence, chooseRule, isInForce, isMet, type TaxFacts } from '#domain/tax/rules.ts'
import type { Db } from '../core/database.ts'
import { refuse } from '../core/refusal.ts'
import { taxRules, taxRuleVersions } from './tables.ts'

type Published = Awaited<ReturnType<typeof publishedRules>>[number]
export type TaxRuleVersion = Published['version']

const publishedRules = (db: Db) =>
  db
    .select({ rule: taxRules, version: taxRuleVersions })
    .from(taxRuleVersions)
    .innerJoin(taxRules, eq(taxRules.id, taxRuleVersions.ruleId))
    .where(and(eq(taxRuleVersions.status, 'published'), isNull(taxRules.retiredAt)))

/** What holds on a day, first what goes first. For a tax period that is its last day. */
const rulesInForce = async (db: Db, day: Day): Promise<Published[]> =>
  (await publishedRules(db))
    .filter(({ version }) => isInForce(version, day))
    .sort((one, other) => byPrecedence(one.version, other.version))

export const ruleInForce = async (db: Db, ruleKey: string, day: Day): Promise<TaxRuleVersion | undefined> =>
  (await rulesInForce(db, day)).find(({ rule }) => rule.ruleKey === ruleKey)?.version

/** Exemptions and rates of a tax compete with each other. */
const ruleTypes = {
  vat: ['vat_rate', 'vat_exemption'],
  income_tax: ['income_tax_rate'],
  surtax: ['surtax_rate'],
} as const
export type RuledTax = keyof typeof ruleTypes

const isAbout = (tax: RuledTax, { rule }: Published): boolean => ruleTypes[tax].some((type) => type === rule.ruleType)

/** The version that decides a tax, undefined where none is published for such a day and such facts. */
export async function findTaxRule(
  db: Db,
  tax: RuledTax,
  { facts, day }: { facts: TaxFacts; day: Day },
): Promise<TaxRuleVersion | undefined> {
  const versions = (await publishedRules(db)).filter((found) => isAbout(tax, found)).map(({ version }) => version)
  return chooseRule(versions, facts, day)
}

export async function taxRuleFor(db: Db, tax: RuledTax, given: { facts: TaxFacts; day: Day }): Promise<TaxRuleVersion> {
  const version = await findTaxRule(db, tax, given)
  if (version) return version
  throw refuse(
    422,
    'TAX_RULE_MISSING',
    `${given.day} 没有适用的${tax === 'vat' ? '增值税' : '企业所得税'}规则，无法计算税额。请选择其他期间，或按主管税务机关核定的税率自行计算`,
  )
}

/** The last published version, whether it holds today or not: it names the document that says so. */
export async function latestVersion(db: Db, ruleKey: string): Promise<TaxRuleVersion | undefined> {
  const [found] = await db
    .select({ version: taxRuleVersions })
    .from(taxRuleVersions)
    .innerJoin(taxRules, eq(taxRules.id, taxRuleVersions.ruleId))
    .where(and(eq(taxRules.ruleKey, ruleKey), eq(taxRuleVersions.status, 'published')))
    .orderBy(desc(taxRuleVersions.effectiveFrom))
    .limit(1)
  return found?.version
}

/** What the law offers a kind of taxpayer today; other conditions are told in the description. */
export async function policiesInForce(
  db: Db,
  { rateType, taxpayerType, day }: { rateType: RuledTax; taxpayerType: string | undefined; day: Day },
): Promise<TaxPolicy[]> {
  const isFor = ({ version }: Published) =>
    !taxpayerType ||
    version.conditions
      .filter(({ field }) => field === 'taxpayer_type')
      .every((condition) => isMet(condition, { taxpayer_type: taxpayerType }))
  return (await rulesInForce(db, day))
    .filter((found) => isAbout(rateType, found) && isFor(found))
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
