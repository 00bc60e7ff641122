import { z } from 'zod'
import { endpoint, reply } from '../endpoint.ts'

export const AITaskTypes = [
  'bookkeeping',
  'embedding',
  'ocr',
  'compliance_qa',
  'contract_review',
  'system_one',
  'all',
] as const
export type AITaskType = (typeof AITaskTypes)[number]

/** Never holds a key. */
export interface AIConfiguration {
  task_type: AITaskType
  provider: string
  model: string
  is_active: boolean
  source: 'global' | 'workspace'
}

export interface AllowedModels {
  allowed_models: string[]
  allowed_embedding_models: string[]
  allow_workspace_model_override: boolean
}

export interface EmbeddingBatchResult {
  success: boolean
  /** Only on failure. */
  error?: string
  data: {
    processed: number
    /** All that waited for a vector, also those that are left for the next call. */
    total: number
    failed: number
    model: string
    message: string
    /** One for each case that failed. */
    errors: string[]
  }
}

const TaskType = z.enum(AITaskTypes)

export const aiConfigurationsApi = {
  list: endpoint('GET /api/ai-configurations', 'ai:view', {
    query: z.object({ workspace_id: z.uuid().optional() }),
    reply: reply<AIConfiguration[]>(),
  }),
  /** Null where no model is set up at all. */
  effective: endpoint('GET /api/ai-configurations/effective', 'ai:view', {
    query: z.object({ workspace_id: z.uuid().optional(), task_type: TaskType.default('bookkeeping') }),
    reply: reply<AIConfiguration | null>(),
  }),
  allowedModels: endpoint('GET /api/ai-configurations/allowed-models', 'ai:view', { reply: reply<AllowedModels>() }),
  overrideModel: endpoint('PUT /api/ai-configurations/override-model', 'ai:configure', {
    act: ['update', 'ai_configuration'],
    body: z.object({
      workspace_id: z.uuid().optional(),
      task_type: TaskType,
      model: z.string('请选择模型').trim().min(1, '请选择模型').max(200),
    }),
    reply: reply<AIConfiguration>(),
  }),
}

export const learningCasesApi = {
  /** Does a bounded number of cases; asked again, it does the next ones. */
  generateEmbeddings: endpoint('POST /api/rpc/generate_embeddings', 'ai:configure', {
    act: ['create', 'learning_case'],
    body: z.object({ action: z.literal('batch_embed'), workspace_id: z.uuid() }),
    reply: reply<EmbeddingBatchResult>(),
  }),
}
