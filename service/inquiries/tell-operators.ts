import { isNull, max } from 'drizzle-orm'
import { inquiryTypeLabel } from '#domain/inquiries/options.ts'
import type { Db } from '../core/database/database.ts'
import { hold } from '../core/hold.ts'
import { enqueue, type Job, job } from '../core/jobs/jobs.ts'
import { sendMail } from '../core/news/mail.ts'
import { notify } from '../core/news/notify.ts'
import { operatorsWith } from '../core/news/remind-operators.ts'
import { publicAddress } from '../core/settings.ts'
import { inquiries } from './tables.ts'

const hour = 3_600_000

/** At most one an hour: what comes in meanwhile waits for the next. Visitors' own words stay in the console. */
export const mailOfInquiries: Job = job('mail of inquiries', async ({ db, now, service }) => {
  await hold(db, 'mail of inquiries')
  const [last] = await db.select({ mailedAt: max(inquiries.mailedAt) }).from(inquiries)
  const nextAt = last?.mailedAt && new Date(last.mailedAt.getTime() + hour)
  if (nextAt && nextAt > now) return enqueue(db, mailOfInquiries, {}, { now, dueAt: nextAt, key: 'next' })
  const people = await operatorsWith(db, 'inquiries:manage')
  // Whoever comes to this work later is told of what has waited.
  if (people.length === 0) return
  const told = await db.update(inquiries).set({ mailedAt: now }).where(isNull(inquiries.mailedAt))
  if (!told.rowCount) return
  const text = `收到 ${told.rowCount} 条新的合作需求，请尽快联系：\n${publicAddress(service.settings, '/admin/inquiries')}`
  for (const { email } of people) await sendMail(db, { to: email, subject: 'Zelmora：收到新的合作需求', text }, now)
})

/** Visitors are promised to be called, so whoever follows them up learns of each at once. */
export async function tellOperators(db: Db, inquiryType: string, now: Date): Promise<void> {
  const people = (await operatorsWith(db, 'inquiries:manage')).map(({ id }) => id)
  const content = `${inquiryTypeLabel(inquiryType)}，请尽快联系。`
  await notify(db, people, { type: 'inquiry_received', title: '收到新的合作需求', content }, now)
  await enqueue(db, mailOfInquiries, {}, { now, key: 'next' })
}
