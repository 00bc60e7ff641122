import { asc, eq } from 'drizzle-orm'
import { dimensionsApi } from '#domain/dimensions/api.ts'
import { serve } from '../core/http/serve.ts'
import { departments, partners, projects } from './tables.ts'

const common = ({ id, code, name, isActive }: typeof departments.$inferSelect) => ({
  id,
  code,
  name,
  is_active: isActive,
})

const activeIn = (table: typeof departments | typeof projects | typeof partners, isActive: boolean | undefined) =>
  isActive === undefined ? undefined : eq(table.isActive, isActive)

export const dimensionRoutes = serve(dimensionsApi, {
  departments: async ({ db, query }) =>
    (
      await db.select().from(departments).where(activeIn(departments, query.is_active)).orderBy(asc(departments.code))
    ).map(common),
  projects: async ({ db, query }) =>
    (await db.select().from(projects).where(activeIn(projects, query.is_active)).orderBy(asc(projects.code))).map(
      common,
    ),
  partners: async ({ db, query }) =>
    (await db.select().from(partners).where(activeIn(partners, query.is_active)).orderBy(asc(partners.code))).map(
      (partner) => ({
        ...common(partner),
        partner_type: partner.partnerType,
        unified_social_credit_code: partner.unifiedSocialCreditCode,
        contact_person: partner.contactPerson,
        phone: partner.phone,
      }),
    ),
})
