/*
 * Defines the prompt modules that operators edit, and the calls that list, create, replace and
 * delete them. One schema, PromptModuleDetails, checks what is sent in and also gives the stored
 * module its type, so a field added there reaches both. Reading needs `ai:read`, each change
 * `ai:manage`.
 */
import { z } from 'zod'
import { endpoint, longBody, reply } from '../../endpoint.ts'
import { optionalText } from '../../inputs.ts'
import { valuesOf } from '../../options.ts'
import { Seen } from '../../seen.ts'

/**
 * The type below and both enums derive from this list, so a new category is added here alone; `as
 * const` keeps the values literal for that.
 */
export const PromptCategories = [
  { value: 'extraction', label: '信息提取' },
  { value: 'entry_generation', label: '凭证生成' },
  { value: 'validation', label: '数据校验' },
  { value: 'tax', label: '税务' },
  { value: 'chart', label: '图表' },
  { value: 'complex', label: '复合任务' },
] as const
export type PromptCategory = (typeof PromptCategories)[number]['value']

/**
 * Keywords are trimmed before they are measured, so a blank one is refused, while an empty list
 * passes.
 */
export const PromptModuleDetails = z.object({
  name: z.string('请填写名称').min(1, '请填写名称').max(100, '名称最多100个字符'),
  category: z.enum(valuesOf(PromptCategories), '请选择类别'),
  content: z.string('请填写内容').min(1, '请填写内容').max(20_000, '内容最多20000个字符'),
  description: optionalText('描述', 500).optional(),
  keywords: z.array(z.string().trim().min(1).max(50, '每个关键词最多50个字符')).max(50, '最多50个关键词'),
  /** What has more stands first. */
  priority: z.number('请填写优先级').int('优先级应为整数').min(0, '优先级不能小于 0').max(100, '优先级不能大于 100'),
  is_core: z.boolean(),
  is_active: z.boolean(),
})

/** Instructions that join those of the service: core ones always, the others where a question holds a keyword. */
export interface PromptModule extends z.output<typeof PromptModuleDetails> {
  id: string
}

/**
 * An update carries the whole module, since the schema is extended and not made partial: only
 * `description` may be left out of the details.
 */
export const promptModulesApi = {
  list: endpoint('GET /api/prompt-modules', 'ai:read', {
    query: z.object({ category: z.enum(valuesOf(PromptCategories)).optional() }),
    reply: reply<PromptModule[]>(),
  }),
  create: endpoint('POST /api/prompt-modules', 'ai:manage', {
    act: ['create', 'prompt_module'],
    body: PromptModuleDetails,
    reply: reply<PromptModule>(),
  }),
  update: endpoint('PUT /api/prompt-modules/:id', 'ai:manage', {
    act: ['update', 'prompt_module'],
    largestBody: longBody,
    body: PromptModuleDetails.extend({ seen: Seen }),
    reply: reply<PromptModule>(),
  }),
  remove: endpoint('DELETE /api/prompt-modules/:id', 'ai:manage', {
    act: ['delete', 'prompt_module'],
    reply: reply<{ id: string }>(),
  }),
}
