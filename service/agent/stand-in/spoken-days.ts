/*
 * Finds the stretches of a sentence that name a time and turns them into spans of days, seen from
 * `today`. `readTimes` tries the day patterns and then the longer ones, blanking what it has read
 * so that no later pattern takes it again. The named groups of a match decide which function works
 * out its dates; a stretch that gives no real date is kept apart as impossible. The exported
 * readers share the latest result, while the `without` functions apply the same patterns to strip
 * times from a text.
 */
import { addDays, addMonths, type Day, firstOfMonth, isDay, lastOfMonth, monthNumberOf, yearOf } from '#domain/dates.ts'
import { countOf } from '#domain/numerals.ts'

/* When something was, as plain Chinese says it. What books tell of lies behind: a day, month or quarter without its year is the last one. */

const count = String.raw`(?<![\d.])\d{1,2}|(?<![一二三四五六七八九十])[一二三四五六七八九十]{1,3}`
const year = String.raw`(?:(?<year>(?<!\d)\d{4})\s*年度?|(?<spokenYear>今年|本年度?|去年|上年度?|前年))\s*的?\s*`
const month = String.raw`(?:(?<month>${count})\s*月份?|(?<spokenMonth>本月|这个?月|当月|上个?月))\s*`
/** "5号楼" and "30日内" are no days; "20日用现金" is one. */
const dayMark = '[日号](?!常|用品|[楼店线门内后前])'
const date = String.raw`(?:(?<date>${count})\s*${dayMark}|(?<last>底|末))`

/**
 * Order matters, since the first form to match takes the stretch: "去年年底" has to go before the bare
 * "年底", which is the end of this year.
 */
const dayForms = [
  String.raw`(?<whole>(?<!\d)\d{4}\s*[-/.]\s*\d{1,2}\s*[-/.]\s*\d{1,2}(?!\d))\s*日?`,
  `(?:${year})?${month}${date}`,
  String.raw`(?<![年月]\s*)(?<lone>${count})\s*${dayMark}`,
  `${year}(?<yearEnd>年?[底末])`,
  String.raw`(?<![\d/.])(?<month>\d{1,2})/(?<date>\d{2})(?![\d/])`,
  '(?<ending>月[底末]|年[底末])',
  '(?<ago>今天|今日|今早|当天|昨天|昨日|昨晚|大前天|前天)',
  '(?<week>上个?|本|这个?)?(?:周|星期|礼拜)(?<weekday>[一二三四五六日天])',
]
/**
 * The bare year comes last. Taken first from "2024年2月", it would leave "2月" alone, which in
 * January 2026 means February 2025.
 */
const spanForms = [
  `(?:${year})?(?:第?\\s*(?<quarter>[1-4一二三四])\\s*季度|(?<spokenQuarter>本季度?|这个?季度|上个?季度))`,
  `(?:${year})?${month}`,
  '(?<wholeWeek>上个?|本|这个?)(?:周|星期|礼拜)',
  `${year}|全年`,
]

/** Node 20 knows no name twice in one expression. */
const patternsOf = (forms: readonly string[]): RegExp[] => forms.map((form) => new RegExp(form, 'g'))
const dayPatterns = patternsOf(dayForms)
const spanPatterns = patternsOf(spanForms)

/** A stretch of a sentence that says when. */
export interface Span {
  start: Day
  end: Day
  unit: 'day' | 'week' | 'month' | 'quarter' | 'year'
  text: string
  index: number
}

type Groups = Readonly<Record<string, string | undefined>>

const ago = { 今天: 0, 今日: 0, 今早: 0, 当天: 0, 昨天: 1, 昨日: 1, 昨晚: 1, 前天: 2, 大前天: 3 }
const isLast = (said: string | undefined): boolean => said?.startsWith('上') === true

/**
 * Gives undefined for a date that the calendar lacks, which is how "6月31日" ends up among the
 * impossible ones.
 */
const dayNamed = (inYear: number, inMonth: number, on: number): Day | undefined => {
  const named = [inYear, inMonth, on].map((part) => String(part).padStart(2, '0')).join('-')
  return isDay(named) ? named : undefined
}

/**
 * Undefined means that no year was said; callers may then move a date back by a year, but leave a
 * year that was said alone.
 */
function yearSaid({ year: named, spokenYear: spoken }: Groups, today: Day): number | undefined {
  if (named) return Number(named)
  if (!spoken) return undefined
  return yearOf(today) - (spoken === '前年' ? 2 : /^[去上]/.test(spoken) ? 1 : 0)
}

/** The first of the month that is meant; one that hasn't begun yet was last year's, unless a day of it is near. */
function monthSaid(groups: Groups, today: Day): Day | undefined {
  const { month: named, spokenMonth: spoken } = groups
  if (spoken) return addMonths(firstOfMonth(today), isLast(spoken) ? -1 : 0)
  const said = yearSaid(groups, today)
  const first = dayNamed(said ?? yearOf(today), countOf(named ?? ''), 1)
  // Compares the first of the month, not the day itself. On 15 January 2026 a plain "2月" hasn't
  // begun, so it is February 2025.
  const isAhead = said === undefined && first && first > addDays(today, groups.date || groups.last ? nearDays : 0)
  return isAhead ? addMonths(first, -12) : first
}
/**
 * With a day, on 15 January 2026 the limit is 15 February: "2月10日" stays in 2026, while "3月5日"
 * goes back to 2025.
 */
const nearDays = 31

/**
 * `getUTCDay` starts at Sunday; the shift makes Monday 0 and Sunday 6. A plain date is parsed as
 * UTC, so a local getter could be a day off.
 */
export const monday = (day: Day): Day => addDays(day, -((new Date(day).getUTCDay() + 6) % 7))

function weekdaySaid({ week, weekday = '' }: Groups, today: Day): Day {
  const place = '一二三四五六日'.indexOf(weekday.replace('天', '日'))
  const day = addDays(monday(today), place - (isLast(week) ? 7 : 0))
  // On Thursday 15 January a bare "周五" is the 9th, but "本周五" stays the 16th, though it lies ahead.
  return !week && day > today ? addDays(day, -7) : day
}

function daySaid(groups: Groups, today: Day): Day | undefined {
  if (groups.whole) {
    const [inYear = 0, inMonth = 0, on = 0] = groups.whole.split(/[-/.]/).map(Number)
    return dayNamed(inYear, inMonth, on)
  }
  if (groups.ago) return addDays(today, -ago[groups.ago as keyof typeof ago])
  if (groups.weekday) return weekdaySaid(groups, today)
  // This form can't match without a year, so `yearSaid` has one to give.
  if (groups.yearEnd) return `${yearSaid(groups, today)}-12-31`
  if (groups.ending) return groups.ending.startsWith('年') ? `${yearOf(today)}-12-31` : lastOfMonth(today)
  if (groups.lone) {
    const on = countOf(groups.lone)
    const day = dayNamed(yearOf(today), monthNumberOf(today), on)
    // A day that this month lacks is impossible; one still to come is looked for in the month
    // before. On 15 January "20日" is 20 December, and on 15 March "31号" finds no such day in
    // February.
    if (!day || day <= today) return day
    const before = addMonths(firstOfMonth(today), -1)
    return dayNamed(yearOf(before), monthNumberOf(before), on)
  }
  const first = monthSaid(groups, today)
  if (!first) return undefined
  return groups.last ? lastOfMonth(first) : dayNamed(yearOf(first), monthNumberOf(first), countOf(groups.date ?? ''))
}

/** Its first day. */
function quarterSaid({ quarter, spokenQuarter, ...groups }: Groups, today: Day): Day {
  const said = yearSaid(groups, today)
  const present = Math.floor((monthNumberOf(today) - 1) / 3)
  // Counted from 0. In January "上季度" gives -1, and three months back from 1 January is 1 October
  // of the year before.
  const place = quarter ? countOf(quarter) - 1 : present - (isLast(spokenQuarter) ? 1 : 0)
  const start = addMonths(`${said ?? yearOf(today)}-01-01`, 3 * place)
  // In January 2026 "第三季度" would begin in July, so it becomes that of 2025.
  return said === undefined && start > today ? addMonths(start, -12) : start
}

function spanSaid(groups: Groups, today: Day): Omit<Span, 'text' | 'index'> | undefined {
  const { quarter, spokenQuarter, wholeWeek, month: named, spokenMonth } = groups
  if (quarter || spokenQuarter) {
    const start = quarterSaid(groups, today)
    return { start, end: lastOfMonth(addMonths(start, 2)), unit: 'quarter' }
  }
  if (wholeWeek) {
    const start = addDays(monday(today), isLast(wholeWeek) ? -7 : 0)
    return { start, end: addDays(start, 6), unit: 'week' }
  }
  if (named || spokenMonth) {
    const start = monthSaid(groups, today)
    return start ? { start, end: lastOfMonth(start), unit: 'month' } : undefined
  }
  // "全年" fills no group and means this year, up to its last day even if that lies ahead.
  const year = yearSaid(groups, today) ?? yearOf(today)
  return { start: `${year}-01-01`, end: `${year}-12-31`, unit: 'year' }
}

interface Times {
  spans: readonly Span[]
  /** Such as the 31st of June. */
  impossible: readonly string[]
}

/**
 * One result is kept, for the same sentence on the same day; another text or day replaces it.
 * Callers get the kept arrays themselves, so they mustn't change them.
 */
let latest: { text: string; today: Day; times: Times } | undefined

/** Every tool looks at the same sentence, one after the other. */
function timesIn(text: string, today: Day): Times {
  if (latest?.text !== text || latest.today !== today) latest = { text, today, times: readTimes(text, today) }
  return latest.times
}

/** Each stretch once: what is part of a day is no month. */
function readTimes(text: string, today: Day): Times {
  const spans: Span[] = []
  const impossible: string[] = []
  let rest = text
  const look = (patterns: readonly RegExp[], read: (groups: Groups) => Omit<Span, 'text' | 'index'> | undefined) => {
    for (const pattern of patterns) {
      rest = rest.replace(pattern, (...match: unknown[]) => {
        const written = String(match[0])
        // With named groups, `replace` passes the groups last and the offset third from the end. A
        // pattern without a named group would shift both.
        const span = read(match.at(-1) as Groups)
        if (span) spans.push({ ...span, text: written, index: match.at(-3) as number })
        else impossible.push(written)
        // As many blanks as characters, so later offsets still fit the original text. Impossible
        // days are blanked too, or "6月31日" would be read again as June.
        return '\0'.repeat(written.length)
      })
    }
  }
  look(dayPatterns, (groups) => {
    const day = daySaid(groups, today)
    return day ? { start: day, end: day, unit: 'day' } : undefined
  })
  look(spanPatterns, (groups) => spanSaid(groups, today))
  // Found pattern by pattern, the spans are put back in the order of the sentence, on which
  // callers that take the first or last one rely.
  return { spans: spans.sort((one, other) => one.index - other.index), impossible }
}

export const spansIn = (text: string, today: Day): readonly Span[] => timesIn(text, today).spans
export const impossibleDaysIn = (text: string, today: Day): readonly string[] => timesIn(text, today).impossible
export const daysIn = (text: string, today: Day): Span[] => spansIn(text, today).filter(({ unit }) => unit === 'day')

/**
 * A space keeps the words on either side from running together.
 */
const without = (text: string, patterns: readonly RegExp[]): string =>
  patterns.reduce((left, pattern) => left.replace(pattern, ' '), text)

export const withoutDays = (text: string): string => without(text, dayPatterns)
/** Without months, quarters and years either. */
export const withoutTimes = (text: string): string => without(text, [...dayPatterns, ...spanPatterns])

/**
 * Of several days the last one named counts; without one it is undefined.
 */
export const dayIn = (text: string, today: Day): Day | undefined => daysIn(text, today).at(-1)?.start
