/*
 * Puts regulation times through momentText in one place, with a shared wording.
 */
import { momentText } from '#client/ui/moment.tsx'
import type { DateLike } from '#domain/dates.ts'

export const formatRegulationTime = (at: DateLike): string => momentText(at, 'time', '尚未检查')
