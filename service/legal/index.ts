import { complianceQuestions } from './compliance.ts'
import { contractReview } from './contract-review.ts'
import type { Companions } from './contracts/read-contracts.ts'
import { contractRoutes } from './contracts/routes.ts'
import { contractTools } from './contracts/tools.ts'
import { dutySource } from './duties/calendar.ts'
import { obligationsOf, progressOf } from './duties/read-duties.ts'
import { evidenceRoutes } from './duties/routes.ts'
import { dutyTools } from './duties/tools.ts'
import { intakeRoutes } from './intake/routes.ts'
import { contractReminderRoutes } from './reminders/contract-reminders.ts'
import { legalReminderRoutes, legalReminderSource } from './reminders/legal-reminders.ts'

export { contractSearch } from './contracts/search.ts'
export { readBatch } from './intake/batches.ts'
export { dailyContractReminders, remindOfContracts } from './reminders/notices.ts'

export const legalModules = [complianceQuestions, contractReview]
export const legalCalendars = [dutySource, legalReminderSource]

const companions: Companions = { obligationsOf, progressOf, baselinesOf: async () => new Map() }
export const contractLedger = {
  routes: [
    ...contractRoutes(companions),
    ...intakeRoutes,
    ...evidenceRoutes,
    ...contractReminderRoutes,
    ...legalReminderRoutes,
  ],
  tools: [...contractTools(companions), ...dutyTools],
}
