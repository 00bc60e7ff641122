/*
 * Binds the tax calendar API to its handlers and joins them with the custom task and admin routes
 * in one list. Reading rules, configs or tasks goes through mainlandCompany first, so a company
 * from elsewhere gets a refusal instead of data. Regenerating takes its company from holdFilings
 * instead, because renewTasks expects its caller to hold the filings.
 */
import { accountingDay } from '#domain/dates.ts'
import { taxCalendarApi } from '#domain/tax/calendar/api.ts'
import { Filings } from '#domain/tax/filings.ts'
import { serve } from '../../core/http/serve.ts'
import { mainlandCompany } from '../company.ts'
import { calendarAdminRoutes } from './admin-routes.ts'
import {
  createConfig,
  deleteConfig,
  enableAll,
  initializeDefaults,
  listConfigs,
  toRule,
  updateConfig,
} from './choices.ts'
import { holdFilings } from './company.ts'
import { customTaskRoutes } from './custom-tasks.ts'
import { overdueFilings, renewTasks, tasksBetween, updateTask } from './tasks.ts'

export const taxCalendarRoutes = [
  ...serve(taxCalendarApi, {
    rules: async ({ db }) => {
      await mainlandCompany(db)
      return { rules: Filings.map(toRule) }
    },
    configs: async ({ db }) => {
      await mainlandCompany(db)
      return { configs: await listConfigs(db) }
    },
    createConfig,
    updateConfig,
    deleteConfig,
    enableAll,
    initializeDefaults,
    tasks: async ({ db, query: { with_overdue, ...query }, now }) => {
      await mainlandCompany(db)
      const overdue = with_overdue ? await overdueFilings(db, accountingDay(now)) : []
      const tasks = await tasksBetween(db, query)
      // An overdue task can also lie within the asked days. It is then dropped from the overdue
      // list, so that it appears once.
      const known = new Set(tasks.map(({ id }) => id))
      return { tasks: [...overdue.filter(({ id }) => !known.has(id)), ...tasks] }
    },
    updateTask,
    regenerate: async ({ db, now }) => {
      const { inserted } = await renewTasks(db, await holdFilings(db), now)
      return { inserted }
    },
  }),
  ...customTaskRoutes,
  ...calendarAdminRoutes,
]
