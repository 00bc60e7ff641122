import { type AIConfiguration, type AuthMode, isWithoutKey } from '#domain/admin/ai/configurations.ts'
import type { AITaskType } from '#domain/ai/api.ts'
import { defaultProvider, presetOf } from '#domain/ai/providers.ts'
import { AITaskDefaults } from '#domain/ai/tasks.ts'
import type { Theirs } from '#domain/seen.ts'

/** What was typed since the task was chosen or saved. A field that it holds counts, even when it is empty. */
export type Edits = Partial<
  Pick<
    AIConfiguration,
    | 'provider'
    | 'base_url'
    | 'api_key_encrypted'
    | 'model'
    | 'temperature'
    | 'max_tokens'
    | 'system_prompt'
    | 'embedding_dimensions'
    | 'config_options'
  >
>

export interface Editing {
  task: AITaskType
  stored: AIConfiguration | undefined
  edits: Edits
  theirs: Theirs
  change: (edits: Edits) => void
}

/** What the screen goes by: typed, else stored, else what is usual. */
export interface Connection {
  provider: string
  address: string
  model: string
  key: string
  authMode: AuthMode
  needsNoKey: boolean
}

export const connectionOf = ({ stored, edits }: Pick<Editing, 'stored' | 'edits'>): Connection => {
  const provider = edits.provider ?? stored?.provider ?? defaultProvider
  const authMode = edits.config_options?.auth_mode ?? stored?.config_options?.auth_mode ?? 'bearer'
  return {
    provider,
    address: edits.base_url ?? stored?.base_url ?? presetOf(provider)?.base_url ?? '',
    model: edits.model ?? stored?.model ?? '',
    key: edits.api_key_encrypted || stored?.api_key_encrypted || '',
    authMode,
    needsNoKey: isWithoutKey(provider, authMode),
  }
}

/** Undefined where what stands there stays. */
function addressFor({ stored, edits }: Pick<Editing, 'stored' | 'edits'>, provider: string): string | undefined {
  const known = presetOf(provider)?.base_url
  if (known || provider === connectionOf({ stored, edits }).provider) return known || undefined
  if (provider === stored?.provider) return stored.base_url
  // Emptied, or the new key would go to the last provider; only a service of one's own may stand anywhere.
  return provider === 'custom' ? undefined : ''
}

/** Another provider needs a key of its own, so the field is emptied for it. */
export function withProvider(editing: Pick<Editing, 'stored' | 'edits'>, provider: string): Edits {
  const address = addressFor(editing, provider)
  const isAnother = provider !== (editing.stored?.provider ?? defaultProvider)
  return {
    ...editing.edits,
    provider,
    ...(address !== undefined && { base_url: address }),
    ...(isAnother && { api_key_encrypted: '' }),
  }
}

/** The configuration as it is sent; what is empty stays out of it. */
export function sentOf({ task, stored, edits }: Pick<Editing, 'task' | 'stored' | 'edits'>) {
  const { id: _, task_type: __, ...before } = stored ?? ({} as Partial<AIConfiguration>)
  const merged = { ...before, ...edits }
  const usual = AITaskDefaults[task]
  const { provider = defaultProvider, model = '', embedding_model: vectors = '' } = merged
  return {
    task_type: task,
    provider,
    model,
    ...(merged.base_url && { base_url: merged.base_url }),
    ...(merged.api_key_encrypted && { api_key_encrypted: merged.api_key_encrypted }),
    ...(merged.system_prompt && { system_prompt: merged.system_prompt }),
    temperature: merged.temperature ?? usual.temperature,
    max_tokens: merged.max_tokens ?? usual.max_tokens,
    ...(task === 'embedding' ? { embedding_model: model } : vectors && { embedding_model: vectors }),
    ...(merged.embedding_dimensions !== undefined && { embedding_dimensions: merged.embedding_dimensions }),
    ...(merged.embedding_base_url && { embedding_base_url: merged.embedding_base_url }),
    is_active: merged.is_active ?? true,
    ...(merged.config_options && { config_options: merged.config_options }),
    seen: stored ?? {},
  }
}
