import type { Guard } from '../../agent/index.ts'
import { entryText } from './phrasing.ts'
import { isBacked, lawsNotIn } from './quoting.ts'
import { findKnowledge, toSource } from './search.ts'

/** A model that answers a question of law in the middle of something else is held to the reviewed entries as well. */
export const lawGuard: Guard = {
  vouch: async ({ text, question, found, read, service, transact }) => {
    if (found.length > 0) return isBacked(text, question, found, read) ? {} : undefined
    // It has looked nothing up, and may still be right.
    const [best] = await findKnowledge(service, transact, question)
    if (!isBacked(text, question, best ? [entryText(best)] : [], read)) return undefined
    return { sources: best ? [toSource(best)] : [] }
  },
  doubtsIn: (text, read) => lawsNotIn(read, text),
}
