/*
 * Serves the tax workpapers of Hong Kong and Macao, which share one row format and one set of
 * operations, bound to a kind by `workpapersOf`. On creation `hkFigures` or `moFigures` prepares
 * the body for storage, and on the way out `toHk` or `toMo` turns the row into the kind's own API
 * shape. Evidence is read separately and decides what is reported as ready or missing.
 */
import type { z } from 'zod'
import { JurisdictionConfig } from '#domain/jurisdictions/index.ts'
import {
  type HkProfitsTaxWorkpaper,
  hkProfitsTaxWorkpapersApi,
  type MoComplementaryTaxWorkpaper,
  moComplementaryTaxWorkpapersApi,
} from '#domain/tax/workpapers/api.ts'
import type { NewHkWorkpaper, NewMoWorkpaper, NewWorkpaperEvidence } from '#domain/tax/workpapers/inputs.ts'
import { WorkpaperKinds } from '#domain/tax/workpapers/kinds.ts'
import { ixbrlReadiness, missingRoles } from '#domain/tax/workpapers/readiness.ts'
import type { Member, SignedIn } from '../../core/access/access.ts'
import type { Act } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { serve } from '../../core/http/serve.ts'
import { evidenceOf, hkFigures, moFigures, type WorkpaperRow, workpapersOf } from './workpapers.ts'

const hk = workpapersOf('hk_profits_tax')
const mo = workpapersOf('mo_complementary_tax')

/**
 * The fields that both kinds have in common. The currency is not read from the row but follows
 * from the jurisdiction of its kind.
 */
const kept = ({ id, kind, accountsPeriodEnd, status, createdAt }: WorkpaperRow) => ({
  id,
  accounts_period_end: accountsPeriodEnd,
  workpaper_currency: JurisdictionConfig[WorkpaperKinds[kind].jurisdiction].functionalCurrency,
  status,
  created_at: createdAt.toISOString(),
})

/**
 * The year and the end of the period are left out because they come from columns of their own. The
 * cast below checks nothing at run time, so it relies on what was stored at creation.
 */
type HkFigures = Omit<z.output<typeof NewHkWorkpaper>, 'year_of_assessment' | 'accounts_period_end'>
/**
 * The columns are spread after the figures, so they win if a name occurs in both.
 */
const toHk = (row: WorkpaperRow): HkProfitsTaxWorkpaper => ({
  ...(row.figures as HkFigures),
  ...kept(row),
  year_of_assessment: row.year,
  rule_version: row.ruleVersion,
})

type MoFigures = Omit<z.output<typeof NewMoWorkpaper>, 'income_year' | 'accounts_period_end'>
/**
 * The year column holds text for both kinds: "2025-26" stays as it is for Hong Kong, while a Macao
 * year such as "2025" becomes the number 2025.
 */
const toMo = (row: WorkpaperRow): MoComplementaryTaxWorkpaper => ({
  ...(row.figures as MoFigures),
  ...kept(row),
  income_year: Number(row.year),
  annual_rule_version: row.ruleVersion,
})

interface Call {
  db: Db
  user: SignedIn
  member: Member
  now: Date
  record: (act: Act) => void
}
const authorOf = ({ user, member, now }: Call) => ({ workspaceId: member.workspaceId, userId: user.id, now })

/**
 * Serves both kinds, as `mo` has the same type as `hk`. The act is recorded after the evidence has
 * been registered, so a registration that throws records nothing here, and the record holds just
 * the role, the hash and the retention date.
 */
async function register(call: Call, workpapers: typeof hk, id: string, body: NewWorkpaperEvidence) {
  const evidence = await workpapers.register(call.db, id, body, authorOf(call))
  const { evidence_role, content_sha256, retention_until } = evidence
  call.record({
    action: 'update',
    entityType: 'tax_workpaper',
    entityId: id,
    newValues: { evidence_role, content_sha256, retention_until },
  })
  return evidence
}

export const workpaperRoutes = [
  ...serve(hkProfitsTaxWorkpapersApi, {
    list: async ({ db }) => ({
      workpapers: (await hk.list(db, hkProfitsTaxWorkpapersApi.list.mostRows)).map(toHk),
    }),
    one: async ({ db, params }) => {
      // The row is fetched first because `evidenceOf` works from the row, not from the id in the
      // path.
      const row = await hk.one(db, params.id)
      const evidence = await evidenceOf(db, row)
      return {
        ...toHk(row),
        evidence,
        ixbrl_readiness: ixbrlReadiness(evidence.map(({ evidence_role }) => evidence_role)),
      }
    },
    create: async (call) => toHk(await hk.create(call.db, hkFigures(call.body), authorOf(call))),
    registerEvidence: (call) => register(call, hk, call.params.id, call.body),
    exportIndex: async ({ db, params, record }) => {
      const row = await hk.one(db, params.id)
      // Narrows each piece of evidence to three fields, so the index lists what there is without
      // the rest of the entry.
      const evidence = (await evidenceOf(db, row)).map(({ evidence_role, content_sha256, retention_until }) => ({
        evidence_role,
        content_sha256,
        retention_until,
      }))
      // An export is recorded even though it changes nothing; without evidence it is recorded with
      // 0 affected rows.
      record({
        action: 'export',
        entityType: 'tax_workpaper',
        entityId: row.id,
        entityDescription: row.year,
        affectedRows: evidence.length,
      })
      return { evidence }
    },
  }),
  ...serve(moComplementaryTaxWorkpapersApi, {
    list: async ({ db }) => ({
      workpapers: (await mo.list(db, moComplementaryTaxWorkpapersApi.list.mostRows)).map(toMo),
    }),
    one: async ({ db, params }) => {
      const row = await mo.one(db, params.id)
      // Only the roles matter here: they are compared with those this kind requires, and the
      // answer lists the missing ones instead of the evidence itself.
      const registered = (await evidenceOf(db, row)).map(({ evidence_role }) => evidence_role)
      return { ...toMo(row), checklist: { missing_evidence_roles: missingRoles('mo_complementary_tax', registered) } }
    },
    create: async (call) => toMo(await mo.create(call.db, moFigures(call.body), authorOf(call))),
    registerEvidence: (call) => register(call, mo, call.params.id, call.body),
  }),
]
