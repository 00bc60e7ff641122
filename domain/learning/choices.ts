import { recordOf } from '../records.ts'

interface LearningChoices {
  enabled: boolean
  response_cache_enabled: boolean
}

/** What a company lets be learnt from its books, and whether answers of a model are kept for a while. */
export function learningChoicesOf(settings: unknown): LearningChoices {
  const { enabled, response_cache_enabled } = recordOf(recordOf(settings).workspace_learning)
  return { enabled: enabled !== false, response_cache_enabled: response_cache_enabled === true }
}
