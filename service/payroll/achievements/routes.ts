/*
 * Binds the tech achievement endpoints to their handlers through `servePayroll`, whose guard on
 * permission and jurisdiction runs before a handler does.
 */
import { techAchievementsApi } from '#domain/payroll/achievements/api.ts'
import { servePayroll } from '../access.ts'
import { createFiling, exportFilings, listFilings, removeFiling, submitFiling } from './filings.ts'

export const achievementRoutes = servePayroll(techAchievementsApi, {
  list: async (call) => ({ records: await listFilings(call, call.query.achievement_type) }),
  create: createFiling,
  remove: removeFiling,
  submit: submitFiling,
  export: exportFilings,
})
