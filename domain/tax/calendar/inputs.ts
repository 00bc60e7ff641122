/*
 * Holds the choices and checks for tasks that people enter themselves, apart from the endpoints
 * that use them.
 */
import { z } from 'zod'
import { Day } from '../../inputs.ts'

export const TaskStatuses = ['pending', 'done'] as const

/**
 * The values must match the enum in `NewUserCustomTask`, which lists them again.
 */
export const CustomTaskCategories = [
  { value: 'general', label: '一般' },
  { value: 'tax', label: '税务' },
  { value: 'legal', label: '法务' },
  { value: 'compliance', label: '合规' },
] as const
export const CustomTaskPriorities = [
  { value: 'low', label: '低' },
  { value: 'medium', label: '中' },
  { value: 'high', label: '高' },
] as const

/**
 * Text is trimmed before its length is checked, so a title of spaces is refused and a blank
 * description becomes undefined.
 */
export const NewUserCustomTask = z.object({
  title: z.string('请填写事项标题').trim().min(1, '请填写事项标题').max(200, '事项标题最多200个字符'),
  due_date: Day,
  description: z
    .string()
    .trim()
    .max(1000, '说明最多1000个字符')
    .optional()
    .transform((text) => text || undefined),
  category: z.enum(['general', 'tax', 'legal', 'compliance']).default('general'),
  priority: z.enum(['low', 'medium', 'high']).default('medium'),
})
