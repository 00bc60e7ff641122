/*
 * Tells which special tax zones a company may lie in, records the proof for them and works out
 * whether the reduced rate applies. Candidates come from the confirmed tax location. A claim then
 * confirms the boundary, and only after it can facts about the company be recorded. Both writers
 * end in claimFor, which reads the stored state again and evaluates it for the day, so answers to
 * writes and to listings have the same form.
 */
import { eq, inArray } from 'drizzle-orm'
import { accountingDay, type Day } from '#domain/dates.ts'
import { type TaxZoneClaim, type TaxZoneFactKey, TaxZoneFactKeys } from '#domain/tax/api.ts'
import type { FactsFor } from '#domain/tax/facts.ts'
import { factOf, isMet } from '#domain/tax/rules.ts'
import type { Db } from '../core/database/database.ts'
import { notFound, refuse } from '../core/refusal.ts'
import { workspaces } from '../core/tables.ts'
import { latestVersion, ruleInForce } from './rules.ts'
import { taxZoneClaims, taxZoneFacts } from './tables.ts'

interface Zone {
  code: NonNullable<FactsFor<'income_tax'>['zone_code']>
  name: string
  /** How the division codes around the zone begin. Its boundary runs inside them and has to be shown by papers. */
  divisions: readonly string[]
  /**
   * Finds the rule in force on a day for the evaluation, and the latest version for the source
   * that is quoted.
   */
  ruleKey: string
  /** Whether a company's qualification can be recorded here, or the policy is only pointed out. */
  isVerifiable: boolean
}

/**
 * Codes of four digits match only as a whole, others as a beginning. So "4403" alone fits the
 * first zone and so does "440305", but "440304" doesn't, while anything that begins with "46" fits
 * the second.
 */
const zones: readonly Zone[] = [
  {
    code: 'CN-GD-SZ-QH',
    name: '前海深港现代服务业合作区',
    divisions: ['440305', '440306', '4403'],
    ruleKey: 'cit.cn-gd-sz-qh.rate.15',
    isVerifiable: true,
  },
  {
    code: 'CN-HI-FTP',
    name: '海南自由贸易港',
    divisions: ['46'],
    ruleKey: 'cit.cn-hi-ftp.rate.15',
    isVerifiable: false,
  },
]

/** A district that the zone doesn't touch is out; a company known only by its city may still be in. */
const isAround = ({ divisions }: Zone, division: string): boolean =>
  divisions.some((code) => (code.length === 4 ? division === code : division.startsWith(code)))

async function zonesOf(db: Db, workspaceId: string): Promise<Zone[]> {
  const [company] = await db
    .select({ location: workspaces.taxLocation })
    .from(workspaces)
    .where(eq(workspaces.id, workspaceId))
  const { location } = company ?? {}
  const division = location?.tax_location_administrative_division_code
  // An unconfirmed location counts like none at all, and so does a workspace that isn't found: the
  // company has no zones.
  if (!division || location.tax_location_confirmation_status !== 'confirmed') return []
  return zones.filter((zone) => isAround(zone, division))
}

/** What has been verified of the special zone in which the company is: its code, and what its rules ask for. */
export async function zoneFactsOf(db: Db, workspaceId: string): Promise<FactsFor<'income_tax'>> {
  const zones = await zonesOf(db, workspaceId)
  const codes = zones.map(({ code }) => code)
  // The two zones share no division codes, so a company has one candidate at most and a single
  // claim is enough.
  const [claim] = await db.select().from(taxZoneClaims).where(inArray(taxZoneClaims.zoneCode, codes))
  const zone = zones.find(({ code }) => code === claim?.zoneCode)
  // Without a claim nothing is handed on, not even the zone's code: lying near a zone is no fact
  // for the tax rules.
  if (!zone) return {}
  const facts = await db.select().from(taxZoneFacts).where(eq(taxZoneFacts.zoneCode, zone.code))
  return { zone_code: zone.code, ...Object.fromEntries(facts.map(({ factKey, value }) => [factKey, value])) }
}

export async function listZones(db: Db, workspaceId: string, day: Day): Promise<TaxZoneClaim[]> {
  const claims: TaxZoneClaim[] = []
  for (const zone of await zonesOf(db, workspaceId)) claims.push(await claimFor(db, zone, day))
  return claims
}

async function claimFor(db: Db, zone: Zone, day: Day): Promise<TaxZoneClaim> {
  const [claim] = await db.select().from(taxZoneClaims).where(eq(taxZoneClaims.zoneCode, zone.code))
  const facts = await db.select().from(taxZoneFacts).where(eq(taxZoneFacts.zoneCode, zone.code))
  // Asked for without a day, unlike the rule in evaluate, so a source can be quoted apart from
  // whether the rule is in force.
  const authority = await latestVersion(db, zone.ruleKey)
  return {
    zone_code: zone.code,
    zone_name: zone.name,
    status: claim ? 'confirmed' : 'inferred',
    facts: facts.map(({ factKey, value }) => ({ fact_key: factKey, value })),
    evaluation: await evaluate(db, zone, {
      isConfirmed: claim !== undefined,
      facts: new Map(facts.map(({ factKey, value }) => [factKey, value])),
      day,
    }),
    authority: {
      url: authority?.authorityUrl ?? '',
      title: authority?.authorityTitle ?? '',
      reference: authority?.authorityReference ?? '',
    },
  }
}

interface Standing {
  isConfirmed: boolean
  facts: ReadonlyMap<string, boolean | number>
  day: Day
}

/** Worked out anew at each reading, since a rule may have ended overnight. */
async function evaluate(
  db: Db,
  zone: Zone,
  { isConfirmed, facts, day }: Standing,
): Promise<TaxZoneClaim['evaluation']> {
  // The order of the answers matters: no rule in force outweighs everything, then comes a zone
  // that is only pointed out, then missing information, and only a complete case is judged.
  const rule = await ruleInForce(db, zone.ruleKey, day)
  if (!rule) return { status: 'disabled', rate: null, missing_fields: [] }
  const { conditions, calculation } = rule
  const rate = calculation.type === 'percentage' ? calculation.rate : null
  if (!zone.isVerifiable) return { status: 'informational', rate, missing_fields: [] }
  const context = { zone_code: zone.code, ...Object.fromEntries(facts) }
  // Only undefined is missing. A recorded false or 0 is an answer, which may make the company
  // ineligible but isn't asked for again.
  const missing = conditions.map(({ field }) => field).filter((field) => factOf(context, field) === undefined)
  // An unconfirmed boundary heads the list, so even a company with no other gaps gets
  // needs_information and no rate.
  const missing_fields = isConfirmed ? missing : ['功能区边界确认', ...missing]
  if (missing_fields.length > 0) return { status: 'needs_information', rate: null, missing_fields }
  return conditions.every((condition) => isMet(condition, context))
    ? { status: 'eligible', rate, missing_fields }
    : { status: 'ineligible', rate: null, missing_fields }
}

interface Evidence {
  workspaceId: string
  zoneCode: string
  userId: string
  evidence: Record<string, unknown>
  now: Date
}

async function verifiableZone(db: Db, { workspaceId, zoneCode }: Evidence): Promise<Zone> {
  // Searches the company's own candidates, so a zone elsewhere is answered like an unknown code. A
  // zone that can't be verified gets the same refusal.
  const zone = (await zonesOf(db, workspaceId)).find(({ code }) => code === zoneCode)
  if (!zone?.isVerifiable) throw notFound('特殊功能区')
  return zone
}

export async function confirmZone(db: Db, given: Evidence): Promise<TaxZoneClaim> {
  const zone = await verifiableZone(db, given)
  const { workspaceId, zoneCode, userId: confirmedBy, evidence, now } = given
  await db
    .insert(taxZoneClaims)
    .values({ workspaceId, zoneCode, evidence, confirmedBy, confirmedAt: now })
    .onConflictDoNothing()
  return claimFor(db, zone, accountingDay(now))
}

const isFactKey = (key: string): key is TaxZoneFactKey => TaxZoneFactKeys.some((known) => known === key)

function checkFact(key: TaxZoneFactKey, value: boolean | number): void {
  const isShare = key === 'main_business_revenue_ratio'
  // The share is a percentage with both ends allowed, so 0 and 100 pass and 100.5 doesn't; each
  // other fact must be a plain true or false.
  const isFit = isShare ? typeof value === 'number' && value >= 0 && value <= 100 : typeof value === 'boolean'
  if (!isFit) throw refuse(422, 'VALIDATION_ERROR', isShare ? '收入占比应为 0 到 100 之间的数字' : '请选择“是”或“否”')
}

export async function verifyFact(
  db: Db,
  { factKey, value, ...given }: Evidence & { factKey: string; value: boolean | number },
): Promise<TaxZoneClaim> {
  const zone = await verifiableZone(db, given)
  if (!isFactKey(factKey)) throw notFound('资格事实')
  checkFact(factKey, value)
  const { workspaceId, zoneCode, userId: confirmedBy, evidence, now } = given
  const [claim] = await db.select().from(taxZoneClaims).where(eq(taxZoneClaims.zoneCode, zoneCode))
  // Facts build on a confirmed boundary, so one sent too early is refused and not stored.
  if (!claim) throw refuse(409, 'ZONE_BOUNDARY_EVIDENCE_REQUIRED', '请先确认企业位于该功能区，再填写资格事实')
  // Used for the insert and for the conflict alike: verifying a fact again replaces value,
  // evidence, person and time together, unlike the confirmation of a zone, which keeps its first
  // record.
  const values = { value, evidence, confirmedBy, confirmedAt: now }
  await db
    .insert(taxZoneFacts)
    .values({ workspaceId, zoneCode, factKey, ...values })
    .onConflictDoUpdate({
      target: [taxZoneFacts.workspaceId, taxZoneFacts.zoneCode, taxZoneFacts.factKey],
      set: values,
    })
  return claimFor(db, zone, accountingDay(now))
}
