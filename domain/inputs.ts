import { z } from 'zod'
import { isDay } from './dates.ts'

/** What requests of many areas carry, checked in the same way and with the same words. */
export const Day = z.string('请选择日期').refine(isDay, '请选择有效的日期')

export const PageNumber = z.coerce.number().int().min(1).default(1)

/** No list answers without a limit: `most` is the largest page that a request can ask for. */
export const PageSize = (most: number, usual: number) => z.coerce.number().int().min(1).max(most).default(usual)
