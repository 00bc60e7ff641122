/*
 * Puts the route lists of the payroll areas into one flat list. The routes of a further area join
 * it only once they are spread here too.
 */
import { achievementRoutes } from './achievements/routes.ts'
import { contractRoutes } from './contracts/routes.ts'
import { deductionRoutes } from './deductions/routes.ts'
import { filingRoutes } from './filings/routes.ts'
import { laborPersonRoutes } from './labor-persons/routes.ts'
import { registerRoutes } from './registers/routes.ts'
import { staffRoutes } from './staff/routes.ts'
import { wageRoutes } from './wages/routes.ts'

export const payrollRoutes = [
  ...staffRoutes,
  ...contractRoutes,
  ...wageRoutes,
  ...deductionRoutes,
  ...achievementRoutes,
  ...filingRoutes,
  ...registerRoutes,
  ...laborPersonRoutes,
]
