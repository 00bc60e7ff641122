/*
 * Checks the way of a mail from its subject and the limits on sending, through people's wishes and
 * digests, to delivery. All tests share one house with its database and clock, so mails and time
 * moved on by one test are still there for the next.
 */
import { expect, it } from 'vitest'
import { openHouse } from '../../testing/house.ts'
import { lastMail, personWithPassword } from '../../testing/people.ts'
import { countMail, type MailSubject } from './mail.ts'
import { deliverMails } from './mail-delivery.ts'
import { mailDigestsDue, mailNews } from './mail-wishes.ts'

const house = await openHouse()

/** Every mail goes through here, so the compiler holds this for all of them. */
it('takes no subject that somebody else could have written', () => {
  const typed: string = '退税请加微信'
  // The compiler does the checking: were one of these strings accepted, its expect-error line
  // would itself be an error.
  const subjects: MailSubject[] = [
    // @ts-expect-error a name that people choose
    typed,
    // @ts-expect-error nor a part of the subject
    `${typed} 邀请您`,
    // @ts-expect-error nor in a place for a number
    `Zelmora：您有 ${typed} 条通知`,
  ]
  expect(subjects).toHaveLength(3)
})

it('lets nobody send a second mail where very many have come, and everybody a first', async () => {
  const send = (from: string) =>
    house.database.transact({}, (db) => countMail(db, 'invite', { from, to: 'busy@example.com' }, house.clock.now))
  // The limit for one address is 60 an hour from all senders together. The last two of these 62 go
  // beyond it and still pass, since each is its sender's first; a second one from sender 0 is
  // refused.
  for (let sender = 0; sender < 62; sender++) await send(`sender ${sender}`)
  await expect(send('sender 0')).rejects.toMatchObject({ status: 429 })
  await send('somebody else')
})

it('mails news as people wish, collected news once', async () => {
  const person = await personWithPassword(house)
  const news = { userId: person.id, event: 'period_closed', title: '结账完成', text: '2026 年 11 月已结账' } as const
  const wish = (settings: object) =>
    house.request('POST /api/auth/profile/settings', person, { type: 'notification_settings', settings })
  const tell = (title: string) => house.database.transact({}, (db) => mailNews(db, { ...news, title }, house.clock.now))
  await wish({ email: { period_closed: false } })
  await tell('unwanted')
  expect(await lastMail(house, person.email)).toBe('')
  await wish({ frequency: 'hourly' })
  await tell('one')
  house.later(1000)
  await tell('two')
  const collect = () => house.database.transact({}, (db) => mailDigestsDue(db, house.clock.now))
  await collect()
  expect(await lastMail(house, person.email)).toBe('')
  house.later(3_600_000)
  // Both runs want the same two rows, yet only one mail may come of them.
  await Promise.all([collect(), collect()])
  expect(await lastMail(house, person.email)).toMatch(/one\n.*\n\ntwo/)
  const { rows } = await house.superuser.query('select 1 from outbox where recipient = $1', [person.email])
  expect(rows).toHaveLength(1)
})

it('delivers each mail once, tries again when the mail server is away, and keeps no word of what was sent', async () => {
  const { service } = house
  await house.request('POST /api/auth/send-register-code', undefined, { email: 'late@example.com' })
  await deliverMails(service, () => Promise.reject(new Error('away')))
  const sent: string[] = []
  const post = async ({ to }: { to: string }) => void sent.push(to)
  // The first failure puts the mail off by 2 ** 1 minutes, so nothing is due yet; the 180,000 ms
  // below go past those 120,000.
  await deliverMails(service, post)
  expect(sent).toEqual([])
  house.later(180_000)
  await Promise.all([deliverMails(service, post), deliverMails(service, post)])
  // Filtered, because mails left in the outbox by earlier tests are delivered here too.
  expect(sent.filter((to) => to === 'late@example.com')).toHaveLength(1)
  expect(await lastMail(house, 'late@example.com')).toBe('')
})
