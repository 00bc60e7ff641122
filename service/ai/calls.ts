/*
 * Wraps the chat model so that each question is first counted against the limits and afterwards
 * leaves a row with its tokens, time and outcome. Pieces pass through unchanged while the usage is
 * noted on the way.
 */
import type { AIConfiguration } from '#domain/ai/api.ts'
import type { Db } from '../core/database/database.ts'
import type { Transact } from '../core/http/serve.ts'
import { newId } from '../core/ids.ts'
import type { Settings } from '../core/settings.ts'
import { countQuestion } from './allowance.ts'
import { type ChatModel, chatModel, type Usage } from './chat-model.ts'
import { aiCalls } from './tables.ts'

interface Asker {
  workspaceId: string
  userId: string
  runId?: string
}

type Call = Omit<typeof aiCalls.$inferInsert, 'id' | 'milliseconds'>

/** Every question leaves its row, whoever has answered. */
export const keepCall = (db: Db, call: Call, usage: Usage, start: number) =>
  db.insert(aiCalls).values({
    ...call,
    id: newId(start),
    inputTokens: usage.input,
    outputTokens: usage.output,
    cachedTokens: usage.cached,
    milliseconds: Date.now() - start,
  })

/** The company's model. Each question leaves a row that tells what it took, however it ended. */
export const countedModel = (
  settings: Settings,
  { model, provider, task_type: taskType }: AIConfiguration,
  asker: Asker,
  transact: Transact,
): ChatModel =>
  async function* answer(request) {
    // Stands before the try, so a question that is refused here never reaches the model and leaves
    // no row.
    await countQuestion(settings, transact)
    const start = Date.now()
    let usage: Usage = { input: 0, output: 0, cached: 0 }
    // Stays so when the reader leaves the loop early: then neither the end of the try nor the
    // catch runs, only the finally.
    let outcome: 'answered' | 'failed' | 'stopped' = 'stopped'
    try {
      for await (const piece of chatModel(settings, model)(request)) {
        if ('usage' in piece) usage = piece.usage
        yield piece
      }
      outcome = 'answered'
    } catch (error) {
      // An error after an abort is the asker's own stop, not a failure of the model.
      if (!request.signal.aborted) outcome = 'failed'
      throw error
    } finally {
      const call = { ...asker, taskType, provider, model, outcome }
      // Runs on every way out, so a failed question has its row written before the error goes on.
      await transact((db) => keepCall(db, call, usage, start))
    }
  }
