import { techAchievements } from '#domain/payroll/achievements/api.ts'
import { servePayroll } from '../access.ts'
import { createFiling, exportFilings, listFilings, removeFiling, submitFiling } from './filings.ts'

export const achievementRoutes = servePayroll(techAchievements, {
  list: ({ db, query }) => listFilings(db, query.achievement_type, techAchievements.list.mostRows),
  create: createFiling,
  remove: removeFiling,
  submit: submitFiling,
  export: exportFilings,
})
