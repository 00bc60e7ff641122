import { z } from 'zod'
import { isDay } from './dates.ts'

/** What requests of many areas carry, checked in the same way and with the same words. */
export const Day = z.string('请选择日期').refine(isDay, '请选择有效的日期')

export const PageNumber = z.coerce.number().int().min(1).default(1)

/** No list answers without a limit: `most` is the largest page that a request can ask for. */
export const PageSize = (most: number, usual: number) => z.coerce.number().int().min(1).max(most).default(usual)

/** The days that a report tells of, either end open. Days in the wrong order would read as empty books. */
export const days = <Shape extends z.ZodRawShape>(more: Shape) =>
  z
    .object({ start_date: Day.optional(), end_date: Day.optional(), ...more })
    .refine(
      ({ start_date: start, end_date: end }: { start_date?: unknown; end_date?: unknown }) =>
        !(start && end && start > end),
      { path: ['start_date'], message: '开始日期不能晚于结束日期，请重新选择' },
    )
