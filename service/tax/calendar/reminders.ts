/*
 * Reminds members of tax filings whose due date is near, in the product and by mail. The job first
 * makes sure it is daytime, then looks across workspaces for open companies with something due and
 * has remindCompany run for them. That marks the tasks, tells the people through notify and
 * gathers their lines, which mailReminders turns into one mail a person. The mark in a task's
 * reminded column keeps the same reminder from going out twice.
 */
import { inArray, sql } from 'drizzle-orm'
import { isMessagingAppAccount } from '#domain/account/rules.ts'
import { accountingDay, type Day, daysBetween } from '#domain/dates.ts'
import type { ReminderChannel } from '#domain/tax/calendar/api.ts'
import { filingPeriodLabel } from '#domain/tax/calendar/due.ts'
import { daysLeftText } from '#domain/tax/calendar/urgency.ts'
import { filingOf } from '#domain/tax/filings.ts'
import { membersWho } from '../../core/access/access.ts'
import { inEachCompany } from '../../core/companies/each-company.ts'
import { inOpenCompany } from '../../core/companies/open-companies.ts'
import { acrossWorkspaces, type Db } from '../../core/database/database.ts'
import { apart } from '../../core/http/serve.ts'
import { nextDaytime } from '../../core/jobs/daytime.ts'
import { enqueue, type Job, job } from '../../core/jobs/jobs.ts'
import { sendMail } from '../../core/news/mail.ts'
import { notify } from '../../core/news/notify.ts'
import { users, workspaces } from '../../core/tables.ts'
import { taxCalendarConfigs, taxCalendarTasks } from './tables.ts'
import { cameInTime } from './tasks.ts'

/**
 * Names remindOfFilings before it is declared, which works because the name is read only on a
 * call.
 */
export const remindLater = (db: Db, now: Date) =>
  enqueue(db, remindOfFilings, {}, { now, dueAt: nextDaytime(now), key: 'next' })

export const remindOfFilings: Job = job(
  'filing reminders',
  apart(async ({ service, now, transact }) => {
    // The service may have stood still since the morning.
    if (nextDaytime(now) > now) return transact((db) => remindLater(db, now))
    const today = accountingDay(now)
    // This search only finds the companies. remindCompany runs the same query again with locks, as
    // things may have changed by then.
    const { rows } = await transact((db) =>
      acrossWorkspaces(db, () =>
        db.execute<{ workspace_id: string }>(
          sql`select distinct workspace_id from (${remindersDue(today)}) due where ${inOpenCompany}`,
        ),
      ),
    )
    const companies = rows.map(({ workspace_id }) => workspace_id)
    return inEachCompany(service, companies, (db, workspaceId) => remindCompany(db, workspaceId, now))
  }),
)

/**
 * The nearest lead time that has come, so that a day without the service only delays a reminder. What was due before it
 * came into the calendar reminds nobody.
 */
const remindersDue = (today: Day) => sql`
  select t.workspace_id, t.id, t.rule_id, t.period, t.due_date::text as due_date, c.channels, t.due_date::text || ' ' || nearest.lead as mark
  from ${taxCalendarTasks} t
  join ${taxCalendarConfigs} c on c.workspace_id = t.workspace_id and c.rule_id = t.rule_id and c.enabled
  cross join lateral (
    select min(lead) as lead from unnest(c.remind_days) lead where lead >= t.due_date - ${today}::date
  ) nearest
  where t.status = 'pending' and nearest.lead is not null
    and t.reminded is distinct from t.due_date::text || ' ' || nearest.lead
    and ${cameInTime(sql`t`)}`

interface DueReminder extends Record<string, unknown> {
  id: string
  rule_id: string
  period: string
  due_date: Day
  channels: ReminderChannel[]
  /**
   * Due date and lead time, such as “2027-01-15 7”. With lead times 7 and 1 and five days left,
   * the nearest that has come is 7; a task already marked so stays silent until one day is left. A
   * changed due date makes a new mark, so the task can remind again.
   */
  mark: string
}

async function remindCompany(db: Db, workspaceId: string, now: Date): Promise<void> {
  const today = accountingDay(now)
  // Locks the due tasks in a fixed order, so parallel runs wait for one another instead of
  // deadlocking. At PostgreSQL's default isolation, a run that waited finds the mark already set
  // and gets no row back, so only the run that set it goes on to tell people.
  const { rows: reminders } = await db.execute<DueReminder>(sql`
    with due as (${remindersDue(today)} order by t.due_date, t.id for update of t)
    update ${taxCalendarTasks} task set reminded = due.mark from due
    where task.workspace_id = due.workspace_id and task.id = due.id and task.reminded is distinct from due.mark
    returning due.*`)
  const people = await membersWho(db, 'task:manage', now)
  const mails = new Map<string, string[]>()
  for (const { id, rule_id, period, due_date, channels, mark } of reminders) {
    const name = filingOf(rule_id)?.name ?? rule_id
    // Counted from today, not from the lead time: a reminder for 7 days that goes out a day late
    // says 6.
    const left = daysLeftText(daysBetween(today, due_date))
    const notice = {
      type: 'tax_filing_reminder',
      workspaceId,
      title: `${name}${left}`,
      content: `${filingPeriodLabel(period)}，截止日 ${due_date}`,
      metadata: { taskId: id },
      key: `filing ${id} ${mark}`,
    } as const
    // The notice goes out whatever the channels say; they decide only about mail. Its key joins
    // task and mark, so a nearer lead time makes a notice of its own.
    const told = await notify(db, people, notice, now)
    if (!channels.includes('email')) continue
    const line = `${due_date}（${left}） ${name}，${filingPeriodLabel(period)}`
    // Only the people whom notify returns get a line for the mail.
    for (const person of told) mails.set(person, [...(mails.get(person) ?? []), line])
  }
  await mailReminders(db, mails, now)
}

/** One mail for whatever falls due around the same days. */
async function mailReminders(db: Db, mails: ReadonlyMap<string, string[]>, now: Date): Promise<void> {
  if (mails.size === 0) return
  const [company] = await db.select({ name: workspaces.name }).from(workspaces)
  const people = await db
    .select({ id: users.id, email: users.email })
    .from(users)
    .where(inArray(users.id, [...mails.keys()]))
  for (const { id, email } of people) {
    // These accounts get no mail; their notices went through notify before this point.
    if (isMessagingAppAccount(email)) continue
    const lines = mails.get(id) ?? []
    // The lines start with the due date, so sorting them as text puts the earliest first.
    const text = `${company?.name ?? ''}\n\n${lines.sort().join('\n')}\n\n完成申报后，请在“日历待办”中标记已申报。不需要的提醒可在“税务日历配置”中关闭。`
    await sendMail(db, { to: email, subject: `Zelmora：${lines.length} 项申报即将截止`, text }, now)
  }
}
