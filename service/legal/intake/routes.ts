/*
 * Answers the requests for reading contracts, singly or in batches. A single file is read while
 * its request waits, and that handler gets `transact` instead of an open `db`, because
 * `proposeContract` opens its transactions itself. The batch handlers only begin, retry or look up
 * a batch, and each answers with its current state.
 */
import { contractIntakeApi } from '#domain/legal/contracts/intake-api.ts'
import { openFileOf } from '../../core/files/files.ts'
import { apart, serve } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { refuse } from '../../core/refusal.ts'
import { beginBatch, readBatchOf, retryBatch } from './batches.ts'
import { proposeContract } from './propose.ts'

export const intakeRoutes = serve(contractIntakeApi, {
  propose: apart(async ({ body, member, user, service, transact }) => {
    // A caller that wants to repeat a request under the same key has to send it; otherwise each
    // call gets a new one.
    const { draftId = newId(), idempotencyKey = newId(), source } = body
    const { kind: _, ...file } = source
    const reader = { workspaceId: member.workspaceId, userId: user.id }
    return proposeContract(service, transact, reader, { file, draftId, key: idempotencyKey })
  }),
  begin: async ({ db, body, member, user, now }) => {
    // All files are checked before the batch is begun, so one that can't be used refuses the whole
    // batch.
    for (const { fileUrl, fileName } of body.files) {
      if (!(await openFileOf(db, { user, member }, fileUrl))) {
        throw refuse(422, 'ATTACHMENT_NOT_FOUND', `${fileName || '文件'}不存在或您无权使用，请重新上传`)
      }
    }
    const id = await beginBatch(db, { workspaceId: member.workspaceId, userId: user.id }, body.files, now)
    return { batch: await readBatchOf(db, user.id, id, now) }
  },
  batch: async ({ db, params, user, now }) => ({ batch: await readBatchOf(db, user.id, params.id, now) }),
  retry: async ({ db, params, member, user, now }) => {
    await retryBatch(db, { workspaceId: member.workspaceId, userId: user.id }, params.id, now)
    return { batch: await readBatchOf(db, user.id, params.id, now) }
  },
})
