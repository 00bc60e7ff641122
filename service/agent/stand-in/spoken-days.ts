import { addDays, addMonths, type Day, firstOfMonth, isDay, lastOfMonth } from '#domain/dates.ts'

export const dayPattern =
  /(\d{4})\s*[-年/.]\s*(\d{1,2})\s*[-月/.]\s*(\d{1,2})\s*日?|(\d{1,2})\s*月\s*(\d{1,2})\s*[日号]/g

export function dayIn(text: string, today: Day): Day | undefined {
  const found = [...text.matchAll(dayPattern)].at(-1)
  if (found) {
    const [, year = today.slice(0, 4), month = found[4] ?? '', date = found[5] ?? ''] = found
    const named = `${year}-${month.padStart(2, '0')}-${date.padStart(2, '0')}`
    return isDay(named) ? named : undefined
  }
  if (text.includes('前天')) return addDays(today, text.includes('大前天') ? -3 : -2)
  if (text.includes('昨天')) return addDays(today, -1)
  return /今天|今日|当天/.test(text) ? today : undefined
}

/** The days that a question is about: one, or a month. */
export function daysIn(text: string, today: Day): { start_date?: Day; end_date?: Day } {
  const day = dayIn(text, today)
  if (day) return { start_date: day, end_date: day }
  const [, year = today.slice(0, 4), month] = /(?:(\d{4})\s*年\s*)?(?<!\d)(\d{1,2})\s*月/.exec(text) ?? []
  const named = `${year}-${month?.padStart(2, '0')}-01`
  const within = isDay(named)
    ? named
    : /上个?月/.test(text)
      ? addMonths(firstOfMonth(today), -1)
      : /本月|这个月|当月/.test(text)
        ? today
        : undefined
  return within ? { start_date: firstOfMonth(within), end_date: lastOfMonth(within) } : {}
}

/** The month, quarter or year that a question about reports names, as 2026-01, 2026-Q1 or 2026. */
export function periodIn(text: string, today: Day): string | undefined {
  const [, named] = /(\d{4})\s*年/.exec(text) ?? []
  const lastYear = String(Number(today.slice(0, 4)) - 1)
  const year = named ?? (/去年|上年/.test(text) ? lastYear : today.slice(0, 4))
  const [, quarter] = /([1-4一二三四])\s*季度/.exec(text) ?? []
  if (quarter) return `${year}-Q${Number(quarter) || '一二三四'.indexOf(quarter) + 1}`
  const { start_date } = daysIn(text, today)
  if (start_date) return start_date.slice(0, 7)
  return named || /今年|本年|去年|上年|全年/.test(text) ? year : undefined
}
