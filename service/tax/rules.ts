import { and, desc, eq, getTableColumns, inArray, isNull } from 'drizzle-orm'
import { addDays, type Day } from '#domain/dates.ts'
import type { Cents } from '#domain/money.ts'
import { placesAround } from '#domain/regions/index.ts'
import type { TaxPolicy } from '#domain/tax/api.ts'
import type { AppliedRule } from '#domain/tax/calculations/api.ts'
import { type RuledTax, taxOfRule } from '#domain/tax/facts.ts'
import { byPrecedence, chooseRule, decimalOf, isInForce, isMet, type TaxFacts, taxBy } from '#domain/tax/rules.ts'
import { placeOfPolicies } from '../core/companies/jurisdiction.ts'
import type { Db } from '../core/database/database.ts'
import { fields } from '../core/fields.ts'
import { type Refusal, refuse } from '../core/refusal.ts'
import { workspaces } from '../core/tables.ts'
import { taxRules, taxRuleVersions } from './tables.ts'

/** Where the rules of the transaction's company hold: at its place, and all around it. */
async function placesOfCompany(db: Db): Promise<string[]> {
  const [company] = await db.select().from(workspaces)
  return placesAround(company ? placeOfPolicies(company) : 'CN')
}

const publishedVersions = async (db: Db) =>
  db
    .select({ ...getTableColumns(taxRuleVersions), ruleKey: taxRules.ruleKey, ruleType: taxRules.ruleType })
    .from(taxRuleVersions)
    .innerJoin(taxRules, eq(taxRules.id, taxRuleVersions.ruleId))
    .where(
      and(
        eq(taxRuleVersions.status, 'published'),
        isNull(taxRules.retiredAt),
        inArray(taxRuleVersions.jurisdiction, await placesOfCompany(db)),
      ),
    )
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

export const taxNames: Readonly<Record<RuledTax, string>> = {
  vat: '增值税',
  income_tax: '企业所得税',
  surtax: '附加税费',
}

interface Asked {
  facts: TaxFacts
  day: Day
}

/** All published versions that ever decided a tax. */
export const rulesFor = async (db: Db, tax: RuledTax): Promise<TaxRuleVersion[]> =>
  (await publishedVersions(db)).filter(({ ruleType }) => taxOfRule(ruleType) === tax)

/** The version that decides a tax; undefined where none is published for such a day and such facts. */
export const findTaxRule = async (db: Db, tax: RuledTax, { facts, day }: Asked): Promise<TaxRuleVersion | undefined> =>
  chooseRule(await rulesFor(db, tax), facts, day)

const ruleMissing = (tax: RuledTax, day: Day): Refusal =>
  refuse(
    422,
    'TAX_RULE_MISSING',
    `系统没有 ${day} 适用的${taxNames[tax]}规则，无法计算税额。请选择其他期间，或按主管税务机关的规定自行计算`,
  )

const isExemption = ({ calculation: { type, rate } }: TaxRuleVersion): boolean => type === 'percentage' && rate === 0

/** What somebody owes on sales that no exemption reaches, such as those on special invoices. */
export async function taxingRule(db: Db, tax: RuledTax, { facts, day }: Asked): Promise<TaxRuleVersion | undefined> {
  const taxing = (await rulesFor(db, tax)).filter((version) => !isExemption(version))
  return chooseRule(taxing, facts, day)
}

/** For whatever can't do without: no rule is no tax of zero. */
export async function taxRuleFor(db: Db, tax: RuledTax, asked: Asked): Promise<TaxRuleVersion> {
  const version = await findTaxRule(db, tax, asked)
  if (version) return version
  throw ruleMissing(tax, asked.day)
}

interface Period {
  start: Day
  end: Day
}
export interface RuledStretch extends Period {
  rule: TaxRuleVersion
}

const calculatesLike = (one: TaxRuleVersion, other: TaxRuleVersion): boolean =>
  one.ruleType === other.ruleType && JSON.stringify(one.calculation) === JSON.stringify(other.calculation)

/** The parts of a period in which a tax is calculated alike, each with the version of its last day. */
export async function ruledStretches(
  db: Db,
  tax: RuledTax,
  { facts, start, end }: Period & Pick<Asked, 'facts'>,
): Promise<RuledStretch[]> {
  const rules = await rulesFor(db, tax)
  const turns = rules.flatMap(({ effectiveFrom, effectiveTo, selectionEndDate }) => [
    effectiveFrom,
    ...[effectiveTo, selectionEndDate].flatMap((last) => (last ? [addDays(last, 1)] : [])),
  ])
  const begins = [start, ...new Set(turns.filter((day) => day > start && day <= end))].sort()
  const stretches: RuledStretch[] = []
  begins.forEach((begin, place) => {
    const next = begins[place + 1]
    const last = next ? addDays(next, -1) : end
    const rule = chooseRule(rules, facts, last)
    if (!rule) throw ruleMissing(tax, last)
    const before = stretches.at(-1)
    if (before && calculatesLike(before.rule, rule)) Object.assign(before, { end: last, rule })
    else stretches.push({ start: begin, end: last, rule })
  })
  return stretches
}

/** The tax that a version takes from a base, as every calculator has it. */
export function taxOn({ name, calculation }: TaxRuleVersion, base: Cents): Cents {
  try {
    return taxBy(calculation, base)
  } catch (error) {
    if (!(error instanceof RangeError)) throw error
    throw refuse(422, 'TAX_RULE_FORMULA', `规则“${name}”的公式无法计算该金额的税额，请联系平台管理员核对该规则`)
  }
}

/** The rule's rate as a fraction. Returns print it in their formulas, so a rule without one is refused. */
export function rateOf({ name, calculation }: TaxRuleVersion): number {
  if (calculation.type === 'percentage') return Number(decimalOf(calculation.rate))
  const kind = calculation.type === 'fixed' ? '固定金额' : '公式'
  throw refuse(
    422,
    'TAX_RULE_WITHOUT_RATE',
    `规则“${name}”按${kind}计税，没有本表需要的税率，无法生成。请按主管税务机关的规定自行填报`,
  )
}

export const appliedRule = (
  version: Pick<TaxRuleVersion, 'id' | 'name' | 'authorityTitle' | 'authorityReference' | 'authorityUrl'>,
): AppliedRule => ({
  version_id: version.id,
  name: version.name,
  authority_title: version.authorityTitle,
  authority_reference: version.authorityReference,
  authority_url: version.authorityUrl,
})

const policyFields = fields('id rule_key rule_type calculation conditions description effective_from effective_to')

/** What the law offers a kind of taxpayer on a day; other conditions are told in the description. */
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
    .filter((version) => taxOfRule(version.ruleType) === rateType && isFor(version))
    .map((version) => ({
      ...policyFields.toPayload(version),
      rate_name: version.name,
      rate: version.calculation.rate,
      metadata: {},
      policy_reference: version.authorityReference,
      policy_url: version.authorityUrl,
    }))
}
