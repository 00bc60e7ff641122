/*
 * Gives the assistant its tools for accounting periods: one reads, the others create, close and
 * reopen. The reading tool answers at once with data and a text. In the writing tools `preview`
 * settles the input and may refuse, `card` words what the user confirms, and `apply` hands the
 * work to `foundYears`, `closePeriod` or `reopenPeriod`. What `preview` returns as input has the
 * shape of `payload`, on which the later steps rely.
 */
import { z } from 'zod'
import { type Day, yearOf } from '#domain/dates.ts'
import { days } from '#domain/inputs.ts'
import { accountingPeriodsApi } from '#domain/period/api.ts'
import { liesWithin, PeriodStatusNames, reopenedWith } from '#domain/period/periods.ts'
import { type AgentTool, isQuery, tool } from '../agent/index.ts'
import type { Db } from '../core/database/database.ts'
import { changedMeanwhile, refuse } from '../core/refusal.ts'
import { findPeriod, nameOfPeriod, namesOf, readCalendar } from './calendar.ts'
import { runCloseChecks } from './checks.ts'
import { closePeriod, reopenPeriod } from './move.ts'
import { periodToClose } from './to-close.ts'
import { foundYears } from './year.ts'

/**
 * Both ends count: 2000 and 2100 pass, 1999 and 2026.5 don't.
 */
const Year = z.number().int().min(2000).max(2100)

type Calendar = Awaited<ReturnType<typeof readCalendar>>

/** Who asks about a month of a company that closes by quarters means its quarter. */
function periodsIn({ periods, smallest }: Calendar, year: number, days?: { startDate: Day; endDate: Day } | '') {
  // 10 to 12 March hold no whole period, so the last step turns the test round and takes the
  // smallest period that holds those days. Without days the whole year is the answer.
  const ofYear = periods.filter((period) => period.year === year)
  if (!days) return ofYear
  const within = ofYear.filter((period) => liesWithin(period, days))
  return within.length > 0 ? within : smallest.filter((period) => liesWithin(days, period))
}

const queryPeriods = tool({
  name: 'accounting_periods.query',
  title: '查询会计期间',
  description: '查询某一年或某几天所在的会计期间是否开放、已结账或已锁定',
  permission: 'period:view',
  risk: 'read',
  input: days({ year: Year.optional() }),
  // Orders to close are left to `closeOne`, so the two tools don't both claim a sentence.
  // `isToClose` is a const further down, which works because it is read only when this function
  // runs.
  asked: ({ sentence }) =>
    !isToClose(sentence.text) && sentence.has(/会计期间|期间|结账|关账/) && { input: sentence.days() },
  read: async ({ db, input, now }) => {
    const calendar = await readCalendar(db, now)
    // A start date alone means that one day. With an end date alone no days are passed on, and the
    // whole year is listed.
    const { start_date: startDate, end_date: endDate = startDate } = input
    const year = input.year ?? yearOf(startDate ?? calendar.today)
    const periods = periodsIn(calendar, year, startDate && endDate && { startDate, endDate }).map((period) => ({
      id: period.id,
      name: nameOfPeriod(period),
      start: period.startDate,
      end: period.endDate,
      status: PeriodStatusNames[period.status],
    }))
    const lines = periods.map(({ name, start, end, status }) => `- ${name}，${start} 至 ${end}：${status}`)
    return { data: { year, periods }, text: lines.join('\n') || `${year} 年的会计期间尚未初始化。` }
  },
})

const initializePeriods = tool({
  name: 'accounting_periods.initialize',
  title: '初始化会计期间',
  description: '为某一年创建会计期间；已有的期间保持不变。用户确认后才创建。',
  permission: accountingPeriodsApi.createYear.access,
  risk: 'write',
  plan: 'initialize_accounting_periods',
  input: z.object({ year: Year }),
  payload: z.object({ year: Year }),
  preview: async ({ input: { year } }) => ({ input: { year }, subjects: [`periods of ${year}`] }),
  card: async ({ input: { year } }) => ({ title: `创建 ${year} 年的会计期间`, fields: [] }),
  apply: async ({ db, member, input: { year }, now }) => {
    // `foundYears` holds the periods itself and answers only with the rows it added, so a year
    // that is complete gives 0.
    const created = await foundYears(db, member.workspaceId, [year], now)
    return { created: created.length }
  },
})

/**
 * An order has a prompting word at most eight characters before 结账 or 关账, as in 帮我把三月结账, or is
 * nothing but the command, as in 结账吧. 反结账 contains 结账 and means the opposite, so it is ruled out
 * first.
 */
const isToClose = (text: string): boolean =>
  !isQuery(text) &&
  !/反结账/.test(text) &&
  /(?:帮我|请|把|执行|进行|去).{0,8}(?:结账|关账)|^(?:结账|关账)[吧。!]?$/.test(text)

const PeriodId = z.object({ periodId: z.uuid('请先查询会计期间并选择其中一个') })

async function inWords(db: Db, id: string): Promise<string> {
  const period = await findPeriod(db, id)
  return `${nameOfPeriod(period)}（${period.startDate} 至 ${period.endDate}）`
}

const closeOne = tool({
  name: 'accounting_periods.close',
  title: '结账',
  description: '关闭一个会计期间；不指定时是最早的待结账期间。用户确认后才结账。',
  permission: accountingPeriodsApi.close.access,
  risk: 'critical',
  plan: 'close_accounting_period',
  input: PeriodId.partial(),
  // The empty input leaves the choice of the period to `preview`.
  asked: ({ sentence }) => isToClose(sentence.text) && sentence.has(/(?:执行|进行|去)?(?:结账|关账)/) && { input: {} },
  payload: PeriodId,
  preview: async ({ db, input: { periodId }, now }) => {
    const period = periodId ? await findPeriod(db, periodId) : await periodToClose(db, now)
    if (!period) throw refuse(409, 'NO_PERIOD_TO_CLOSE', '没有可结账的开放期间')
    // A failed check of severity `blocker` refuses the closing; other failures go along as
    // warnings for the user to weigh.
    const failed = (await runCloseChecks(db, period, now)).filter(({ status }) => status === 'fail')
    const blocker = failed.find(({ severity }) => severity === 'blocker')
    if (blocker) throw refuse(409, 'PERIOD_NOT_READY', blocker.message)
    // From here on the id is fixed, so what gets closed is the period that was previewed, even if
    // another has become the earliest since.
    return {
      input: { periodId: period.id },
      subjects: [`period ${period.id}`],
      warnings: failed.map(({ message }) => message),
    }
  },
  card: async ({ db, input: { periodId } }) => ({
    title: `关闭${await inWords(db, periodId)}，之后该期间不能再记账`,
    fields: [],
  }),
  apply: async ({ input, ...working }) => ({
    closed: nameOfPeriod(await closePeriod(working.db, input.periodId, working)),
  }),
})

const reopenOne = tool({
  name: 'accounting_periods.reopen',
  title: '重新开启会计期间',
  description: '重新开启一个已结账的会计期间，以便更正其中的凭证。用户确认后才开启。',
  permission: accountingPeriodsApi.reopen.access,
  risk: 'critical',
  plan: 'reopen_accounting_period',
  input: PeriodId,
  payload: PeriodId,
  preview: async ({ db, input: { periodId } }) => {
    const period = await findPeriod(db, periodId)
    // A locked period is turned away here as well as an open one.
    if (period.status !== 'closed') throw changedMeanwhile(`${nameOfPeriod(period)}未结账，无需重新开启`)
    return { input: { periodId }, subjects: [`period ${periodId}`] }
  },
  card: async ({ db, input: { periodId }, now }) => {
    const { periods } = await readCalendar(db, now)
    // Names what else would open along with this period. The period itself is left out by
    // comparing references, so it has to come from the same `periods` that `reopenedWith` is
    // given.
    const others = periods.flatMap((period) =>
      period.id === periodId ? reopenedWith(periods, period).filter((other) => other !== period) : [],
    )
    return {
      title: `重新开启${await inWords(db, periodId)}，之后可以更正其中的凭证`,
      fields: others.length > 0 ? [{ label: '一并重新开启', value: namesOf(others) }] : [],
    }
  },
  apply: async ({ input, ...working }) => ({
    reopened: namesOf(await reopenPeriod(working.db, input.periodId, working)),
  }),
})

export const periodTools: AgentTool[] = [queryPeriods, initializePeriods, closeOne, reopenOne]
