import type { Day } from '#domain/dates.ts'
import type { PeriodEndTaskId } from '#domain/period/closing.ts'
import type { Db } from '../core/database/database.ts'
import type { CloseCheck } from './checks.ts'
import type { TaskProof } from './tasks.ts'

interface Closing {
  /** Those of one severity are shown in this order. */
  checks: readonly CloseCheck[]
  /** For tasks that figures prove but that no check follows. */
  proofs: { readonly [Task in PeriodEndTaskId]?: TaskProof }
  /** On which day the records begin that need closing. */
  firstDay: (db: Db) => Promise<Day | undefined>
}

/** What other areas know of a period that is to be closed; they say so in "service/happenings.ts". */
export const closing: Closing = { checks: [], proofs: {}, firstDay: async () => undefined }

export const takePartInClosing = (parts: Closing): void => {
  Object.assign(closing, parts)
}
