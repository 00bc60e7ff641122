/*
 * Answers the requests of the home page: its figures and warnings, and how each member has
 * arranged it. Figures come from the neighbouring modules, given the caller's database handle and
 * the moment of the request. Only the putting off of the revenue alert and the layouts are written
 * here.
 */
import { and, eq } from 'drizzle-orm'
import { dashboardApi, dashboardLayoutApi } from '#domain/dashboard/api.ts'
import { dashboardTemplates } from '#domain/dashboard/templates.ts'
import { noteChange } from '../core/audit/audit.ts'
import { companyDay } from '../core/companies/company-day.ts'
import { serve } from '../core/http/serve.ts'
import { workspaces } from '../core/tables.ts'
import { complianceWarnings } from './compliance.ts'
import { dailyFigures } from './figures.ts'
import { dashboardKpis } from './kpis.ts'
import { revenueStatus } from './revenue-status.ts'
import { dashboardLayouts } from './tables.ts'

/**
 * Both ids come from the caller and not from the request's body, so reading and resetting reach no
 * other member's layout.
 */
const ownLayout = ({ member, user }: { member: { workspaceId: string }; user: { id: string } }) =>
  and(eq(dashboardLayouts.workspaceId, member.workspaceId), eq(dashboardLayouts.userId, user.id))

export const dashboardRoutes = [
  ...serve(dashboardApi, {
    kpis: ({ db, body, now }) => dashboardKpis(db, body.p_period_id, now),
    days: async ({ db, body, now }) => dailyFigures(db, body.p_days, await companyDay(db, now)),
    revenueStatus: ({ db, now }) => revenueStatus(db, now),
    // Keeps the moment, not a flag: `revenueStatus` measures a week from it, and each new
    // dismissal starts the week again. It belongs to the company, so it holds for all members.
    dismissRevenueAlert: async ({ db, member, now }) => {
      await db.update(workspaces).set({ revenueAlertDismissedAt: now }).where(eq(workspaces.id, member.workspaceId))
      noteChange(db, 'setting')
      return { success: true }
    },
    compliance: async ({ db, member, now }) => ({ warnings: await complianceWarnings(db, member, now) }),
  }),
  ...serve(dashboardLayoutApi, {
    read: async ({ db, ...caller }) => {
      const [saved] = await db.select().from(dashboardLayouts).where(ownLayout(caller))
      return { layout: saved?.layout ?? null }
    },
    save: async ({ db, member, user, body: { layout }, now }) => {
      const { workspaceId, userId } = dashboardLayouts
      // The conflict target is the table's primary key, so a second save replaces the first
      // instead of failing.
      await db
        .insert(dashboardLayouts)
        .values({ workspaceId: member.workspaceId, userId: user.id, layout, updatedAt: now })
        .onConflictDoUpdate({ target: [workspaceId, userId], set: { layout, updatedAt: now } })
      return { success: true }
    },
    // Once the row is gone, `read` answers null. Resetting without a saved layout succeeds as
    // well.
    reset: async ({ db, ...caller }) => {
      await db.delete(dashboardLayouts).where(ownLayout(caller))
      return { success: true }
    },
    templates: () => ({ templates: [...dashboardTemplates] }),
  }),
]
