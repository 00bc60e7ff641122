/*
 * Joins the tax routes of the subfolders into one list and adds those for policies and tax zones.
 * The handlers here hold no tax logic: they take what they need from the request, fill in the day
 * where it matters and pass it on to `rules.ts` and `zones.ts`. The two that change a zone also
 * call `record`.
 */
import { accountingDay } from '#domain/dates.ts'
import { taxPoliciesApi, taxZonesApi } from '#domain/tax/api.ts'
import { serve } from '../core/http/serve.ts'
import { taxAnnualRoutes } from './annual/routes.ts'
import { taxCalculationRoutes } from './calculations/routes.ts'
import { taxCalendarRoutes } from './calendar/routes.ts'
import { taxCorrectionRoutes } from './corrections/routes.ts'
import { dataTransferRoutes } from './data-transfers/routes.ts'
import { deductionRoutes } from './deductions/index.ts'
import { relatedPartyRoutes } from './related-parties/routes.ts'
import { taxFilingFormRoutes } from './returns/routes.ts'
import { policiesInForce } from './rules.ts'
import { usTaxRoutes } from './us/routes.ts'
import { workpaperRoutes } from './workpapers/routes.ts'
import { confirmZone, listZones, verifyFact } from './zones.ts'

export const taxRoutes = [
  ...taxCalculationRoutes,
  ...taxCalendarRoutes,
  ...deductionRoutes,
  ...taxAnnualRoutes,
  ...workpaperRoutes,
  ...relatedPartyRoutes,
  ...dataTransferRoutes,
  ...taxFilingFormRoutes,
  ...taxCorrectionRoutes,
  ...usTaxRoutes,
  ...serve(taxPoliciesApi, {
    // Without a day in the query, the policies are those of the current accounting day.
    inForce: async ({ db, query, now }) => ({
      policies: await policiesInForce(db, {
        rateType: query.rate_type,
        taxpayerType: query.taxpayer_type,
        day: query.day ?? accountingDay(now),
      }),
    }),
  }),
  ...serve(taxZonesApi, {
    // The workspace comes from the member, here and in the handlers below, not from the request.
    list: async ({ db, member, now }) => ({ claims: await listZones(db, member.workspaceId, accountingDay(now)) }),
    confirm: ({ db, member, user, params, body, now, record }) => {
      // The entry is recorded before the zone is confirmed, with the evidence as its new values.
      record({ action: 'approve', entityType: 'tax_zone', entityId: params.zone_code, newValues: body.evidence })
      const { workspaceId } = member
      return confirmZone(db, {
        workspaceId,
        zoneCode: params.zone_code,
        userId: user.id,
        evidence: body.evidence,
        now,
      })
    },
    verifyFact: ({ db, member, user, params, body, now, record }) => {
      const { zone_code: zoneCode, fact_key: factKey } = params
      // The entry names the zone, and the fact's key becomes the name of the new value. The
      // evidence isn't part of it; it goes to `verifyFact` only.
      record({ action: 'update', entityType: 'tax_zone', entityId: zoneCode, newValues: { [factKey]: body.value } })
      const { workspaceId } = member
      const { value, evidence } = body
      return verifyFact(db, { workspaceId, zoneCode, factKey, value, userId: user.id, evidence, now })
    },
  }),
]
