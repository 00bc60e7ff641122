import { complianceQuestions } from './compliance.ts'
import { contractReview } from './contract-review.ts'
import { dutySource } from './duties/calendar.ts'
import { evidenceRoutes } from './duties/routes.ts'
import { dutyTools } from './duties/tools.ts'
import { contractReminderRoutes } from './reminders/contract-reminders.ts'
import { legalReminderRoutes, legalReminderSource } from './reminders/legal-reminders.ts'

export { dailyContractReminders, remindOfContracts } from './reminders/notices.ts'

export const legalModules = [complianceQuestions, contractReview]
export const legalTools = [...dutyTools]
export const legalCalendars = [dutySource, legalReminderSource]
export const legalRoutes = [...evidenceRoutes, ...contractReminderRoutes, ...legalReminderRoutes]
