/*
 * Lists departments, projects and partners for the pages that choose among them. The three share
 * the filter for active rows and the shape of their common fields, and are sorted by code.
 * Partners can also be searched and limited, and then the shortest name comes first.
 */
import { and, asc, eq, or, sql } from 'drizzle-orm'
import { dimensionsApi } from '#domain/dimensions/api.ts'
import { plainName as plain } from '#domain/text.ts'
import { contains } from '../core/database/matching.ts'
import { serve } from '../core/http/serve.ts'
import { departments, partners, plainName, projects } from './tables.ts'

const common = ({ id, code, name, isActive }: typeof departments.$inferSelect) => ({
  id,
  code,
  name,
  is_active: isActive,
})

/**
 * Undefined adds no condition, so active and inactive rows are both listed; false lists the
 * inactive ones alone.
 */
const activeIn = (table: typeof departments | typeof projects | typeof partners, isActive: boolean | undefined) =>
  isActive === undefined ? undefined : eq(table.isActive, isActive)

/**
 * The name is compared in its plain form on both sides, so spaces and the width of brackets don't
 * matter. The codes are compared with the text as it was typed.
 */
const isMeant = (text: string) =>
  or(
    contains(plainName(partners.name), plain(text)),
    contains(partners.code, text),
    contains(partners.unifiedSocialCreditCode, text),
  )

export const dimensionRoutes = serve(dimensionsApi, {
  departments: async ({ db, query }) =>
    (
      await db.select().from(departments).where(activeIn(departments, query.is_active)).orderBy(asc(departments.code))
    ).map(common),
  projects: async ({ db, query }) =>
    (await db.select().from(projects).where(activeIn(projects, query.is_active)).orderBy(asc(projects.code))).map(
      common,
    ),
  partners: async ({ db, query: { is_active: isActive, search, limit } }) => {
    const found = db
      .select()
      .from(partners)
      .where(and(activeIn(partners, isActive), search ? isMeant(search) : undefined))
      // A name that is typed in full is shorter than all others that hold it.
      .orderBy(...(search ? [asc(sql`length(${partners.name})`)] : []), asc(partners.code))
    // The query runs only when it is awaited here, so the limit can still be added. Without a
    // limit, or with zero, all that were found are returned.
    return (await (limit ? found.limit(limit) : found)).map((partner) => ({
      ...common(partner),
      partner_type: partner.partnerType,
      unified_social_credit_code: partner.unifiedSocialCreditCode,
      contact_person: partner.contactPerson,
      phone: partner.phone,
    }))
  },
})
