/*
 * Connects the APIs for sources, changes, submissions and their review to the functions that do
 * the work, and wraps results in the named fields the responses carry. Most handlers work on the
 * db they are given. The two wrapped in apart take service and transact instead, because the
 * function behind them opens its own transactions.
 */
import { regulationChangesApi } from '#domain/legal/regulations/changes.ts'
import { regulationSourcesApi } from '#domain/legal/regulations/sources.ts'
import { policyReviewApi, policySubmissionsApi } from '#domain/legal/regulations/submissions.ts'
import { apart, serve } from '../../core/http/serve.ts'
import { findEntry } from '../knowledge/records.ts'
import { dismissChange, draftEntryFrom, draftRuleFrom, listChanges } from './changes.ts'
import { checkSource } from './check-source.ts'
import { acceptSubmission, listSubmissions, rejectSubmission } from './review-submissions.ts'
import { listSources, sourceHealth } from './sources.ts'
import { submitPolicy } from './submissions.ts'

export const regulationRoutes = [
  ...serve(regulationSourcesApi, {
    list: ({ db, query }) => listSources(db, query),
    health: ({ db, now }) => sourceHealth(db, now),
    check: apart(async ({ params, service, transact }) => ({
      intake: await checkSource(service, transact, params.id),
    })),
  }),
  ...serve(regulationChangesApi, {
    list: ({ db, query, service, now }) => listChanges(db, query, { settings: service.settings, now }),
    // Drafting yields only an id, so the entry is read back through the same db to answer with its
    // full form.
    convert: async ({ db, params, body, user, now, service }) => {
      const id = await draftEntryFrom(db, params.id, body, { userId: user.id, now })
      return { item: await findEntry(db, id, { settings: service.settings, now }) }
    },
    dismiss: async ({ db, params, user, now }) => ({
      candidate: await dismissChange(db, params.id, { userId: user.id, now }),
    }),
    proposeRule: async ({ db, params, body, operator, user, now }) => ({
      rule: await draftRuleFrom(db, params.id, body, operator, { userId: user.id, now }),
    }),
  }),
  ...serve(policySubmissionsApi, {
    // The submitter is the signed-in user, never a value from the body.
    submit: async ({ db, user, body, now }) => ({ ticket: await submitPolicy(db, user.id, body, now) }),
  }),
  ...serve(policyReviewApi, {
    list: ({ db, query }) => listSubmissions(db, query),
    accept: apart(async ({ params, body, user, service, transact }) => ({
      status: await acceptSubmission(service, transact, params.id, body, user.id),
    })),
    // Rejecting reads no remote page, so unlike accept it can do all its work on the one db it is
    // handed.
    reject: async ({ db, params, body, user, now }) => ({
      status: await rejectSubmission(db, params.id, body.note, { userId: user.id, now }),
    }),
  }),
]
