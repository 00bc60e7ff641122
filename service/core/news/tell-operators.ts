import { eq } from 'drizzle-orm'
import type { ConsoleCode } from '#domain/admin/codes.ts'
import { type NotificationType, notificationRoute } from '#domain/notifications/notification.ts'
import { countUse } from '../access/attempts.ts'
import type { Db } from '../database/database.ts'
import { newId } from '../ids.ts'
import { enqueue, job } from '../jobs/jobs.ts'
import { publicAddress } from '../settings.ts'
import { type Arrival, sendMail } from './mail.ts'
import { notify } from './notify.ts'
import { operatorsWith } from './remind-operators.ts'
import { operatorArrivals } from './tables.ts'

/** What people send to the platform, and are told that somebody will look at. */
export interface Queue {
  /** Whoever may decide. */
  access: ConsoleCode | 'super'
  type: NotificationType
  what: Arrival
  /** "请尽快联系" */
  act: string
}

const recheck = 10 * 60_000

/** At most one mail an hour about each queue: what comes in meanwhile waits. People's own words stay in the console. */
export const mailToOperators = job<Queue>('mail to operators', async ({ db, now, service, input: queue }) => {
  const { access, type, what, act } = queue
  const people = await operatorsWith(db, access)
  const waiting = eq(operatorArrivals.type, type)
  // Whoever comes to this work later is told of what has waited.
  if (people.length === 0 || (await db.$count(operatorArrivals, waiting)) === 0) return
  if (await countUse(db, `mail to operators ${type}`, { most: 1, minutes: 60 }, now)) {
    await enqueue(db, mailToOperators, queue, { now, dueAt: new Date(now.getTime() + recheck), key: type })
    return
  }
  const { rowCount } = await db.delete(operatorArrivals).where(waiting)
  const address = publicAddress(service.settings, notificationRoute({ type }).path ?? '/admin')
  const text = `收到 ${rowCount} 条${what}，${act}：\n${address}`
  for (const { email } of people) await sendMail(db, { to: email, subject: `Zelmora：收到${what}`, text }, now)
})

/** Whoever waits for an answer mustn't depend on somebody looking into the console by chance. */
export async function tellOperators(db: Db, queue: Queue, now: Date, about = ''): Promise<void> {
  const { access, type, what, act } = queue
  const people = (await operatorsWith(db, access)).map(({ id }) => id)
  await notify(db, people, { type, title: `收到${what}`, content: `${about && `${about}，`}${act}。` }, now)
  await db.insert(operatorArrivals).values({ id: newId(now.getTime()), type })
  await enqueue(db, mailToOperators, queue, { now, key: type })
}
