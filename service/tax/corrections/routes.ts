/*
 * Binds each call of the tax corrections API to the function that does its work. Reading calls
 * pass on the database and the ids they need, while most changing calls first pack database,
 * member, user and time into an Acting. Where the body brings a key, the work runs inside
 * onceByKey, so a request sent again is not carried out again. Receipt, acceptance and archiving
 * bring an expected version instead. Preflight and import are wrapped in apart and get transact
 * rather than a database that is already open.
 */
import { taxCorrectionsApi } from '#domain/tax/corrections/api.ts'
import type { Member } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import { once } from '../../core/http/idempotency.ts'
import { apart, serve } from '../../core/http/serve.ts'
import { workbookAnswer } from '../../core/http/workbooks.ts'
import type { Service } from '../../core/service.ts'
import { archiveTask } from './archive.ts'
import { confirmData } from './confirm-data.ts'
import { createTask } from './create.ts'
import { observationFor, reportLifecycle, reportObservation } from './machines.ts'
import { reportResult } from './results.ts'
import { instructionFor, resumeStep } from './steps.ts'
import { confirmSubmission, recordAcceptance, recordReceipt } from './submission.ts'
import { type Acting, eventsOf, listTasks } from './tasks.ts'
import { emptyWorkbook, importWorkbook, preflight } from './workbook.ts'

interface Asked {
  db: Db
  member: Member
  user: { id: string }
  now: Date
}
/**
 * Narrows the user to the id, which is what rows and events keep of a person.
 */
const actingOf = ({ db, member, user, now }: Asked): Acting => ({ db, member, userId: user.id, now })

interface Repeatable extends Asked {
  http: { req: { path: string } }
  body: object
  service: Pick<Service, 'settings'>
}

/** The key stands in the body; whoever sends it again gets the first answer. */
async function onceByKey<Answer>(
  { db, member, user, http, body, service: { settings } }: Repeatable,
  key: string,
  work: () => Promise<Answer>,
): Promise<Answer> {
  const { workspaceId } = member
  // Path and body go along with the key, so the request is described by what it asks for and of
  // which task, not by the key alone.
  const request = { key, route: `POST ${http.req.path}`, body: JSON.stringify(body), settings }
  const answer = await once(db, { userId: user.id, workspaceId }, request, async () => ({
    status: 200,
    body: await work(),
  }))
  // The work's own result was put in as the body above, which is why the cast back to Answer
  // holds.
  return answer.body as Answer
}

export const taxCorrectionRoutes = serve(taxCorrectionsApi, {
  list: ({ db, now }) => listTasks(db, now),
  emptyWorkbook: async () => workbookAnswer('年度申报更正底稿.xlsx', await emptyWorkbook()),
  preflight: apart(({ params, transact, service: { settings }, member, user }) =>
    preflight({ transact, settings, member, user }, params.id),
  ),
  // The time matters here: once a running machine has been silent for ten minutes, the instruction
  // carries another key.
  visualInstruction: ({ db, params, now }) => instructionFor(db, params.id, now),
  portalObservation: ({ db, params }) => observationFor(db, params.id),
  events: ({ db, params }) => eventsOf(db, params.id),

  create: (call) => onceByKey(call, call.body.idempotency_key, () => createTask(actingOf(call), call.body.fiscal_year)),
  importWorkbook: apart(({ params, transact, service: { settings }, member, user, now }) =>
    importWorkbook({ transact, settings, member, user }, params.id, (db) => actingOf({ db, member, user, now })),
  ),
  confirmData: (call) =>
    onceByKey(call, call.body.confirmation_id, () => {
      const { workbook_sha256: sha256, expected_version: version } = call.body
      return confirmData(actingOf(call), call.params.id, { sha256, version })
    }),
  reportLifecycle: (call) => reportLifecycle(actingOf(call), call.params.id, call.body),
  reportObservation: (call) =>
    onceByKey(call, call.body.idempotency_key, () => reportObservation(actingOf(call), call.params.id, call.body)),
  reportResult: (call) =>
    onceByKey(call, call.body.idempotency_key, () => reportResult(actingOf(call), call.params.id, call.body)),
  resume: (call) =>
    onceByKey(call, call.body.resumption_id, () => resumeStep(actingOf(call), call.params.id, call.body)),
  confirmSubmission: (call) => {
    // Version and key must come out of the body first. What remains is compared with the expected
    // disclosure as a whole, and one property too many would make it differ.
    const { expected_version: version, confirmation_id: key, ...disclosure } = call.body
    return onceByKey(call, key, () => confirmSubmission(actingOf(call), call.params.id, version, disclosure))
  },
  // No key is needed to keep this from happening twice: the first call raises the version, so a
  // second one with the same expected version is refused.
  recordReceipt: (call) => recordReceipt(actingOf(call), call.params.id, call.body),
  recordAcceptance: (call) => recordAcceptance(actingOf(call), call.params.id, call.body),
  archive: (call) => archiveTask(actingOf(call), call.params.id, call.body.expected_version),
})
