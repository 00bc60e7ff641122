/*
 * A daily job queues a second one for the next daytime, and that one sends the holders of
 * `rules:manage` two reminders. The first lists rules that end within the warning span with no
 * version to carry on, the second the months for which no filing days are stored. Both lists are
 * worked out from the same day, so they agree on what today is.
 */
import { eq } from 'drizzle-orm'
import { accountingDay, addDays, type Day, firstDayOf, lastOfMonth, yearOf } from '#domain/dates.ts'
import { isInForce } from '#domain/tax/rules.ts'
import type { Db } from '../../core/database/database.ts'
import { nextDaytime } from '../../core/jobs/daytime.ts'
import { enqueue, job, returningJob } from '../../core/jobs/jobs.ts'
import { remindOperators } from '../../core/news/remind-operators.ts'
import { taxCalendarPeriods } from '../calendar/tables.ts'
import { isChosen, rulesWithVersions } from './records.ts'

/**
 * Counted inclusively: an end exactly 30 days from today is already reported, one at 31 days is
 * not.
 */
const daysAhead = 30
/** The days of a new year are announced in December; from the 15th on they are missed. */
const announcedBefore = 17

/** Rules that hold today and end soon, with nothing published to follow them. */
async function endingRules(db: Db, today: Day) {
  return (await rulesWithVersions(db)).flatMap((versions) => {
    const chosen = versions.filter(isChosen)
    const current = chosen.find((version) => isInForce(version, today))
    const end = current?.effectiveTo
    if (!end || end > addDays(today, daysAhead)) return []
    const dayAfter = addDays(end, 1)
    // A successor must hold on the very next day; one that starts after a gap still leaves the
    // rule reported.
    if (chosen.some((version) => isInForce(version, dayAfter))) return []
    return { about: `rule ${current.id} until ${end}`, text: `${current.name}（${current.ruleKey}）：${end} 到期` }
  })
}

async function missingFilingDays(db: Db, today: Day) {
  // On 14 December this gives 31 December, so the old year; on 15 December it gives 1 January, and
  // the check moves wholly to the new year.
  const year = yearOf(addDays(today, announcedBefore))
  const known = await db
    .select({ month: taxCalendarPeriods.month })
    .from(taxCalendarPeriods)
    .where(eq(taxCalendarPeriods.year, year))
  // Months already over are left out: on 10 March only 3 to 12 can be missing. In December,
  // looking at the next year, all twelve can.
  const missing = Array.from({ length: 12 }, (_, index) => index + 1).filter(
    (month) => lastOfMonth(firstDayOf(year, month)) >= today && !known.some((one) => one.month === month),
  )
  if (missing.length === 0) return []
  return [{ about: `filing days of ${year}`, text: `${year} 年尚未配置截止日的月份：${missing.join('、')} 月` }]
}

const remindOfWhatRunsOut = job('rules and filing days that run out', async ({ db, now }) => {
  const today = accountingDay(now)
  await remindOperators(
    db,
    'rules:manage',
    {
      subject: '税务规则即将到期，尚无后续版本',
      reminders: await endingRules(db, today),
      advice:
        '到期后，所有企业的计算将不再使用这些规则。如政策延续或有新规定，请在管理后台的“税务规则”中提前发布新版本。',
    },
    now,
  )
  await remindOperators(
    db,
    'rules:manage',
    {
      subject: '税务日历缺少申报截止日',
      reminders: await missingFilingDays(db, today),
      advice: '补齐之前，所有企业的待办按每月 15 日计算，不顺延节假日。请在管理后台的“合规日历”中录入或导入。',
    },
    now,
  )
})

export const rulesRunningOut = [
  returningJob('look for rules that run out', 'day', ({ db, now }) =>
    enqueue(db, remindOfWhatRunsOut, {}, { now, dueAt: nextDaytime(now), key: 'next' }),
  ),
  remindOfWhatRunsOut,
]
