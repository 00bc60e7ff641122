import { and, asc, between, eq } from 'drizzle-orm'
import { whenever } from '../core/events.ts'
import { refuse } from '../core/refusal.ts'
import { periodCloses } from '../period/index.ts'
import { journalEntries } from './tables.ts'

/** An approved voucher can be neither edited nor posted in a closed period: it would be lost to the books. */
whenever(periodCloses, async (db, { startDate, endDate }) => {
  const left = await db
    .select({ number: journalEntries.entryNumber })
    .from(journalEntries)
    .where(and(eq(journalEntries.status, 'approved'), between(journalEntries.entryDate, startDate, endDate)))
    .orderBy(asc(journalEntries.entryDate), asc(journalEntries.entryNumber))
  const [first] = left
  if (!first) return
  const message = `该期间还有 ${left.length} 张已审核的凭证没有过账（${first.number}${left.length > 1 ? ' 等' : ''}），请先过账再结账`
  throw refuse(409, 'PERIOD_HAS_UNPOSTED_ENTRIES', message)
})
