import { and, desc, eq, getTableColumns, isNull } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import type { TaxPolicy } from '#domain/tax/api.ts'
import type { AppliedRule } from '#domain/tax/calculations/api.ts'
import { byPrecedence, chooseRule, isInForce, isMet, type TaxFacts } from '#domain/tax/rules.ts'
import type { Db } from '../core/database/database.ts'
import { refuse } from '../core/refusal.ts'
import { taxRules, taxRuleVersions } from './tables.ts'

const publishedVersions = (db: Db) =>
  db
    .select({ ...getTableColumns(taxRuleVersions), ruleKey: taxRules.ruleKey, ruleType: taxRules.ruleType })
    .from(taxRuleVersions)
    .innerJoin(taxRules, eq(taxRules.id, taxRuleVersions.ruleId))
    .where(and(eq(taxRuleVersions.status, 'published'), isNull(taxRules.retiredAt)))
    .orderBy(desc(taxRuleVersions.effectiveFrom))

export type TaxRuleVersion = Awaited<ReturnType<typeof publishedVersions>>[number]

/** What holds on a day, first what goes first. For a tax period that is its last day. */
const versionsInForce = async (db: Db, day: Day): Promise<TaxRuleVersion[]> =>
  (await publishedVersions(db)).filter((version) => isInForce(version, day)).sort(byPrecedence)

export const ruleInForce = async (db: Db, ruleKey: string, day: Day): Promise<TaxRuleVersion | undefined> =>
  (await versionsInForce(db, day)).find((version) => version.ruleKey === ruleKey)

/** The last published version, whether it holds today or not: it names the document that says so. */
export const latestVersion = async (db: Db, ruleKey: string): Promise<TaxRuleVersion | undefined> =>
  (await publishedVersions(db)).find((version) => version.ruleKey === ruleKey)

/** Exemptions and rates of a tax compete with each other. */
const ruleTypes: Readonly<Record<RuledTax, readonly string[]>> = {
  vat: ['vat_rate', 'vat_exemption'],
  income_tax: ['income_tax_rate'],
  surtax: ['surtax_rate'],
}
type RuledTax = 'vat' | 'income_tax' | 'surtax'
const taxNames: Readonly<Record<RuledTax, string>> = { vat: '增值税', income_tax: '企业所得税', surtax: '附加税费' }

interface Asked {
  facts: TaxFacts
  day: Day
}

/** All published versions that ever decided a tax. */
export const rulesFor = async (db: Db, tax: RuledTax): Promise<TaxRuleVersion[]> =>
  (await publishedVersions(db)).filter(({ ruleType }) => ruleTypes[tax].includes(ruleType))

/** The version that decides a tax; undefined where none is published for such a day and such facts. */
export const findTaxRule = async (db: Db, tax: RuledTax, { facts, day }: Asked): Promise<TaxRuleVersion | undefined> =>
  chooseRule(await rulesFor(db, tax), facts, day)

/** For whatever can't do without: no rule is no tax of zero. */
export async function taxRuleFor(db: Db, tax: RuledTax, asked: Asked): Promise<TaxRuleVersion> {
  const version = await findTaxRule(db, tax, asked)
  if (version) return version
  throw refuse(
    422,
    'TAX_RULE_MISSING',
    `系统没有 ${asked.day} 适用的${taxNames[tax]}规则，无法计算税额。请选择其他期间，或按主管税务机关的规定自行计算`,
  )
}

/** The relief for small enterprises, whatever its rate in the year. */
export const isForSmallOnes = ({ ruleKey }: TaxRuleVersion): boolean => ruleKey.startsWith('cit.small.')

export const appliedRule = (
  version: Pick<TaxRuleVersion, 'id' | 'name' | 'authorityTitle' | 'authorityReference' | 'authorityUrl'>,
): AppliedRule => ({
  version_id: version.id,
  name: version.name,
  authority_title: version.authorityTitle,
  authority_reference: version.authorityReference,
  authority_url: version.authorityUrl,
})

/** What the law offers a kind of taxpayer today; other conditions are told in the description. */
export async function policiesInForce(
  db: Db,
  { rateType, taxpayerType, day }: { rateType: RuledTax; taxpayerType: string | undefined; day: Day },
): Promise<TaxPolicy[]> {
  const isFor = ({ conditions }: TaxRuleVersion) =>
    !taxpayerType ||
    conditions
      .filter(({ field }) => field === 'taxpayer_type')
      .every((condition) => isMet(condition, { taxpayer_type: taxpayerType }))
  return (await versionsInForce(db, day))
    .filter((version) => ruleTypes[rateType].includes(version.ruleType) && isFor(version))
    .map((version) => ({
      id: version.id,
      rule_key: version.ruleKey,
      rule_type: version.ruleType,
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
