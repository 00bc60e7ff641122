import { embeddingConfiguration } from '../../ai/index.ts'
import type { Db } from '../../core/database/database.ts'
import type { Settings } from '../../core/settings.ts'

/** The model whose vectors are compared; undefined where none makes any. */
export const vectorModel = async (_: Db, settings: Settings): Promise<string | undefined> =>
  embeddingConfiguration(settings)?.model
