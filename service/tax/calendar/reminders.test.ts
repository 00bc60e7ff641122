/*
 * Checks the filing reminders from end to end: it moves a clock, runs the due jobs as five
 * parallel processes and reads the notices and mails from the database. Both tests share one house
 * and its clock, which goes forward from 5 January 2027 in the first to dates after 16 January in
 * the second, so their order matters.
 */
import { expect, it } from 'vitest'
import { runJobsDue } from '../../core/jobs/jobs.ts'
import { jobs } from '../../jobs.ts'
import { type Caller, openHouse } from '../../testing/house.ts'

const house = await openHouse()
/**
 * Times are given at an offset of eight hours: 2027-01-08T08:00:00 is midnight UTC.
 */
const at = (time: string) => {
  house.clock.now = new Date(`${time}+08:00`)
}
/** As many processes as there may be, each looking for what is due. */
const runEverywhere = () => Promise.all(Array.from({ length: 5 }, () => runJobsDue(house.service, jobs)))

const remindersOf = async ({ id }: Caller) =>
  (
    await house.superuser.query(
      `select title from notifications where user_id = $1 and type = 'tax_filing_reminder' order by title`,
      [id],
    )
  ).rows.map(({ title }) => title)
const mailsTo = async ({ id }: Caller) =>
  (
    await house.superuser.query(
      `select subject, text from outbox o join users u on u.email = o.recipient where u.id = $1 order by o.created_at`,
      [id],
    )
  ).rows

it('reminds each person once, by day, of the nearest lead time that has come', async () => {
  at('2027-01-05T12:00:00')
  const owner = await house.owner()
  const viewer = await house.memberOf(owner.workspaceId, 'viewer')
  // Nobody has opened the calendar yet: the company gets its filings overnight.
  at('2027-01-07T00:30:00')
  await runEverywhere()
  expect(await remindersOf(owner)).toEqual([])

  // Seven days before the 15th, yet midnight is no time to remind anybody; that waits for 08:00.
  at('2027-01-08T00:00:00')
  await runEverywhere()
  expect(await remindersOf(owner)).toEqual([])
  at('2027-01-08T08:00:00')
  // Ten runs in all must still leave one notice for each filing.
  await runEverywhere()
  await runEverywhere()
  const first = await remindersOf(owner)
  expect(first).toEqual([
    '个人所得税代扣代缴申报还剩 7 天',
    '企业所得税预缴申报还剩 7 天',
    '增值税及附加税费申报还剩 7 天',
  ])
  // A viewer is told nothing, as reminders go to members with task:manage.
  expect(await remindersOf(viewer)).toEqual([])
  // Three filings due on one day share one mail.
  const [mail, ...more] = await mailsTo(owner)
  expect([mail.subject, more]).toEqual(['Zelmora：3 项申报即将截止', []])

  // From here on only the VAT filing still goes out by mail.
  await house.superuser.query(`update tax_calendar_configs set channels = '{in_app}' where rule_id <> 'vat'`)

  // The service stood still from the 11th to the night before the 15th.
  at('2027-01-14T22:00:00')
  // At 22:00 whatever has come due waits for the morning.
  await runEverywhere()
  expect(await remindersOf(owner)).toEqual(first)
  at('2027-01-15T08:00:00')
  await runEverywhere()
  expect((await remindersOf(owner)).filter((title) => title.endsWith('还剩 0 天'))).toHaveLength(3)
  // Three from the 8th and three from the 15th: lead times that passed in between are not made up
  // for.
  expect(await remindersOf(owner)).toHaveLength(6)
  const mails = await mailsTo(owner)
  expect(mails).toHaveLength(2)
  expect(mails[1].text).toMatch(/^测试公司\n\n2027-01-15（还剩 0 天） 增值税及附加税费申报，2026年第4季度\n\n/)
})

it('waits while the platform has suspended the company', async () => {
  const owner = await house.owner()
  const setSuspended = (at: Date | null) =>
    house.superuser.query('update workspaces set suspended_at = $2 where id = $1', [owner.workspaceId, at])
  at('2027-01-16T00:30:00')
  await runEverywhere()
  const next = `select (min(due_date) - 7)::text as week_before, (min(due_date) - 6)::text as later
    from tax_calendar_tasks where workspace_id = $1 and due_date > '2027-01-25'`
  // Both days are worked out from the next due date after 25 January, seven and six days ahead of
  // it.
  const [day] = (await house.superuser.query(next, [owner.workspaceId])).rows
  await setSuspended(house.clock.now)
  at(`${day.week_before}T08:00:00`)
  await runEverywhere()
  await runEverywhere()
  expect(await remindersOf(owner)).toEqual([])
  await setSuspended(null)
  at(`${day.later}T08:00:00`)
  await runEverywhere()
  await runEverywhere()
  // A lead time of 7 missed during the suspension can still be caught up a day later, and the
  // title counts the 6 days really left.
  expect(await remindersOf(owner)).toContain('个人所得税代扣代缴申报还剩 6 天')
})
