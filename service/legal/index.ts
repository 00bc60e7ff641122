/*
 * Gathers the legal area's routes, tools, chat modules, calendars and jobs into one exported list
 * of each kind. It does no work itself beyond handing the contracts code the readers it needs from
 * duties and reviews. A new route, tool or job of this area becomes part of these lists only by
 * being added here.
 */
import type { Job } from '../core/jobs/jobs.ts'
import type { Companions } from './contracts/read-contracts.ts'
import { contractRoutes } from './contracts/routes.ts'
import { contractTools } from './contracts/tools.ts'
import { dutySource } from './duties/calendar.ts'
import { obligationsOf, progressOf } from './duties/read-duties.ts'
import { evidenceRoutes } from './duties/routes.ts'
import { dutyTools } from './duties/tools.ts'
import { readBatch } from './intake/batches.ts'
import { intakeRoutes } from './intake/routes.ts'
import { replaceEntriesDaily } from './knowledge/entries.ts'
import { knowledgeRoutes } from './knowledge/routes.ts'
import { reviewsRunningOut } from './knowledge/running-out.ts'
import { letterRoutes } from './letters/routes.ts'
import { cleanKeptQuestions, forgetQuestions, weeklyQualityReview } from './quality/gaps.ts'
import { qualityRoutes } from './quality/routes.ts'
import { indexKnowledge, indexPublished } from './questions/indexing.ts'
import { complianceQuestions } from './questions/module.ts'
import { questionRoutes } from './questions/routes.ts'
import { searchKnowledge } from './questions/tools.ts'
import { checkDueSources } from './regulations/check-source.ts'
import { regulationRoutes } from './regulations/routes.ts'
import { phraseSuggestion } from './regulations/suggest.ts'
import { contractReminderRoutes } from './reminders/contract-reminders.ts'
import { legalReminderRoutes, legalReminderSource } from './reminders/legal-reminders.ts'
import { dailyContractReminders, remindOfContracts } from './reminders/notices.ts'
import { contractReview, reportReview } from './review/chat-module.ts'
import { reviewContract } from './review/jobs.ts'
import { baselineReviews } from './review/reviews.ts'
import { contractReviewRoutes } from './review/routes.ts'
import { templateRoutes } from './templates/routes.ts'

export { contractSearch } from './contracts/search.ts'
export { outdateEntries } from './knowledge/outdate.ts'

/**
 * The duties code imports from the contracts folder. Passing its readers in as a value gives
 * contracts what it needs without an import in the other direction.
 */
const companions: Companions = { obligationsOf, progressOf, baselinesOf: baselineReviews }

/**
 * The contract routes get the same companions as the contract tools below, so screens and agent
 * read duties and baselines through the same functions.
 */
export const legalRoutes = [
  ...contractRoutes(companions),
  ...intakeRoutes,
  ...evidenceRoutes,
  ...contractReminderRoutes,
  ...legalReminderRoutes,
  ...contractReviewRoutes,
  ...questionRoutes,
  ...knowledgeRoutes,
  ...qualityRoutes,
  ...regulationRoutes,
  ...letterRoutes,
  ...templateRoutes,
]
export const legalTools = [...contractTools(companions), ...dutyTools, reportReview, searchKnowledge]
export const legalModules = [complianceQuestions, contractReview]
export const legalCalendars = [dutySource, legalReminderSource]
/**
 * readBatch is the job that beginBatch and retryBatch enqueue when files are handed in or tried
 * again. reviewsRunningOut is itself a list, hence the spread.
 */
export const legalJobs: Job[] = [
  checkDueSources,
  cleanKeptQuestions,
  dailyContractReminders,
  forgetQuestions,
  indexKnowledge,
  indexPublished,
  phraseSuggestion,
  readBatch,
  remindOfContracts,
  replaceEntriesDaily,
  reviewContract,
  ...reviewsRunningOut,
  weeklyQualityReview,
]
