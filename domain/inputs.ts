import { z } from 'zod'
import { isDay } from './dates.ts'
import { hasVisibleSigns } from './text.ts'

/** What requests of many areas carry, checked in the same way and with the same words. */
export const Day = z.string('请选择日期').refine(isDay, '请选择有效的日期')

/** "2026-03" */
export const Month = z.string('请选择月份').regex(/^(?!0000)\d{4}-(0[1-9]|1[0-2])$/, '请选择有效的月份')

export const Year = (message: string) => z.coerce.number(message).int(message).min(2000, message).max(2100, message)

export const requiredText = (what: string, longest = 200) =>
  z.string(`请填写${what}`).trim().refine(hasVisibleSigns, `请填写${what}`).max(longest, `${what}最多${longest}个字符`)

/** An emptied field is none. */
export const optionalText = (what: string, longest: number) =>
  z
    .string()
    .trim()
    .max(longest, `${what}最多${longest}个字符`)
    .nullable()
    .transform((typed) => typed || null)

/** What a form begins with: every field by name, since one that it forgets would be emptied by saving. */
export type FormStart<Values> = { [Name in keyof Required<Values>]: Values[Name] }

export const PageNumber = z.coerce.number().int().min(1).default(1)

/** A number as people type it, also on a Chinese keyboard: "７。１４" is 7.14. */
export const typedNumber = (message?: string) =>
  z.string(message).overwrite((text) => text.normalize('NFKC').replace('。', '.').trim())

/** No list answers without a limit: `most` is the largest page that a request can ask for. */
export const PageSize = (most: number, usual: number) => z.coerce.number().int().min(1).max(most).default(usual)

export const wrongOrder = '开始日期不能晚于结束日期，请重新选择'
/** Days in the wrong order would read as if nothing had happened in between. */
export const inOrder = (start: unknown, end: unknown): boolean => !(start && end && start > end)

/** The days that a report tells of, either end open. Days in the wrong order would read as empty books. */
export const days = <Shape extends z.ZodRawShape>(more: Shape) =>
  z
    .object({ start_date: Day.optional(), end_date: Day.optional(), ...more })
    .refine(({ start_date, end_date }: { start_date?: unknown; end_date?: unknown }) => inOrder(start_date, end_date), {
      path: ['start_date'],
      message: wrongOrder,
    })

const OpenDay = Day.nullish().transform((day) => day ?? undefined)

/** The same for procedures, which name their fields in another way. */
export const procedureDays = <Shape extends z.ZodRawShape>(more: Shape) =>
  z
    .object({ p_workspace_id: z.uuid().optional(), p_start_date: OpenDay, p_end_date: OpenDay, ...more })
    .refine(
      ({ p_start_date, p_end_date }: { p_start_date?: unknown; p_end_date?: unknown }) =>
        inOrder(p_start_date, p_end_date),
      { path: ['p_start_date'], message: wrongOrder },
    )
