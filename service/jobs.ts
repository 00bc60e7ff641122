import { removeExpired } from './account/index.ts'
import { removeOldConversations } from './agent/index.ts'
import { forgetOldReplies } from './ai/index.ts'
import { makeSnapshot } from './audit/index.ts'
import { tellReviewers } from './bookkeeping/index.ts'
import { removeFilesOfCompany } from './core/files/files.ts'
import { removeUnusedFiles } from './core/files/unused-files.ts'
import { forgetOldKeys } from './core/http/idempotency.ts'
import { clearAbandonedFiles } from './core/http/receive-form.ts'
import { apart } from './core/http/serve.ts'
import { type Job, returningJob } from './core/jobs/jobs.ts'
import { mailDigestsDue } from './core/news/mail-wishes.ts'
import { sendPush } from './core/news/push.ts'
import { mailToOperators } from './core/news/tell-operators.ts'
import { dailyStandings } from './dashboard/index.ts'
import { cleanKeptSearches, forgetOldSearches } from './help/index.ts'
import { learnFromBooks, learnText } from './learning/index.ts'
import { legalJobs } from './legal/index.ts'
import { spreadAnnouncement } from './notifications/index.ts'
import { openDueYears } from './period/index.ts'
import { dailyFilings, remindOfFilings, renewTasksOfAll, rulesRunningOut } from './tax/index.ts'
import { forgetOldUsage } from './usage/index.ts'

/** Everything that the service does by itself, or later than it was asked. */
export const jobs: Job[] = [
  returningJob('mail digests', { minutes: 1 }, ({ db, now }) => mailDigestsDue(db, now)),
  returningJob(
    'abandoned files',
    { minutes: 60 },
    apart(({ service }) => clearAbandonedFiles(service.settings)),
  ),
  returningJob('expired rows', { minutes: 60 }, ({ db, now }) => removeExpired(db, now)),
  returningJob('old idempotency keys', 'day', ({ db, now }) => forgetOldKeys(db, now)),
  returningJob('new year', 'day', apart(openDueYears)),
  returningJob('old conversations', 'day', apart(removeOldConversations)),
  returningJob('unused files', 'day', apart(removeUnusedFiles)),
  returningJob('old help searches', 'day', ({ db, now }) => forgetOldSearches(db, now)),
  returningJob('old usage', 'day', ({ db, now }) => forgetOldUsage(db, now)),
  cleanKeptSearches,
  dailyStandings,
  dailyFilings,
  renewTasksOfAll,
  remindOfFilings,
  ...rulesRunningOut,
  removeFilesOfCompany,
  sendPush,
  mailToOperators,
  spreadAnnouncement,
  tellReviewers,
  makeSnapshot,
  learnFromBooks,
  learnText,
  forgetOldReplies,
  ...legalJobs,
]
