import { z } from 'zod'
import { typedNumber } from '../../inputs.ts'

/** Where an entry stands among the others; lower comes first. */
export const SortOrder = z.number('请填写排序').int('排序须为整数').min(-1_000_000).max(1_000_000)

/** A whole number as people type it into a field that may stay empty: then, or where no number begins, it is 0. */
export const TypedWhole = typedNumber().transform((text) => Number.parseInt(text, 10) || 0)

/** Short texts in one field, parted by the ASCII comma alone. */
export const TypedList = z.string().transform((text) =>
  text
    .split(',')
    .map((piece) => piece.trim())
    .filter(Boolean),
)
export const writtenList = (pieces: readonly string[]): string => pieces.join(', ')

/** Anything else, such as a script, must not be followed from a page of ours. */
export const isWebAddress = (text: string): boolean => /^https?:\/\/[^\s/?#]+\S*$/i.test(text)

/** May be empty. */
export const WebAddress = z
  .string()
  .trim()
  .max(2000, '链接最多2000个字符')
  .refine((text) => text === '' || isWebAddress(text), '请填写以 http:// 或 https:// 开头的完整网址')
