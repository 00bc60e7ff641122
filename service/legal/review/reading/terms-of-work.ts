import { type Day, isDay } from '#domain/dates.ts'
import { type Cents, parseAmount } from '#domain/money.ts'
import { wholeMonths } from '#domain/payroll/contracts/term.ts'

/** What a labour contract says of the whole of it, for rules that judge a single sentence. */
export interface TermsOfWork {
  /** In whole months; none for a contract without an end, or one that doesn't say. */
  months?: number
  wage?: Cents
  /** Pensioners and students have no employment in the law's sense. */
  isEmployment: boolean
  /** Hours are counted otherwise than by the day and week. */
  hasOwnHours: boolean
  trains: boolean
  /** For not competing. */
  compensates: boolean
}

const writtenDay = String.raw`(\d{4})年(\d{1,2})月(\d{1,2})日`
const term = new RegExp(`${writtenDay}起?[，,]?(?:至|到)${writtenDay}`)

const ofWhole = new RegExp(`(?<!试用期[^。;,]{0,6})${term.source}`)

/** "自2026年1月1日起至2026年12月31日止" */
export function daysOfTerm(plain: string, sign = term): { start: Day; end: Day } | undefined {
  const parts = sign.exec(plain)?.slice(1) ?? []
  const [start = '', end = ''] = [parts.slice(0, 3), parts.slice(3)].map((day) =>
    day.map((part) => part.padStart(2, '0')).join('-'),
  )
  return isDay(start) && isDay(end) ? { start, end } : undefined
}

function monthsIn(plain: string): number | undefined {
  const days = daysOfTerm(plain, ofWhole)
  if (days) return wholeMonths(days.start, days.end)
  const [, long, unit] = /(?:合同|期限)[^。;试]{0,8}?(?<!\d)(\d{1,2})(年|个月)/.exec(plain) ?? []
  return long ? Number(long) * (unit === '年' ? 12 : 1) : undefined
}

function wageIn(plain: string): Cents | undefined {
  const [, figure] =
    /(?<!试用期[^。;,]{0,4})(?:月工资|基本工资|月薪|工资)[^\d。;,]{0,12}([\d,]+(?:\.\d+)?)元/.exec(plain) ?? []
  return figure ? parseAmount(figure.replaceAll(',', '')) : undefined
}

export function termsOfWorkIn(text: string, plain: string): TermsOfWork {
  const [months, wage] = [monthsIn(plain), wageIn(plain)]
  return {
    ...(months !== undefined && { months }),
    ...(wage !== undefined && { wage }),
    isEmployment: !/返聘|退休|实习|见习/.test(text.slice(0, 200)),
    hasOwnHours: /综合计算工时|不定时|非全日制/.test(plain),
    trains: plain.includes('培训'),
    compensates: /竞业[^。;]{0,60}补偿|补偿[^。;]{0,30}竞业|离职后[^。;]{0,60}补偿/.test(plain),
  }
}
