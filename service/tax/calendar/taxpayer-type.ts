import { accountingDay, monthOf } from '#domain/dates.ts'
import type { AnswerTo } from '../../core/events.ts'
import type { companyChanged } from '../../workspaces/index.ts'
import { chooseDefaults, chooseNewDefaults } from './choices.ts'
import { filerOf, holdFilings } from './company.ts'
import { formerTaxpayerTypes } from './tables.ts'
import { renewTasks } from './tasks.ts'

/** Another kind of taxpayer files other things, from the month of the change on. */
export const changeFilings: AnswerTo<typeof companyChanged> = async (db, { before, after, now }) => {
  const isSame =
    before.establishedDate === after.establishedDate &&
    JSON.stringify(filerOf(before)) === JSON.stringify(filerOf(after))
  if (isSame || after.jurisdictionProfile.jurisdiction !== 'CN') return
  const company = await holdFilings(db)
  if (before.taxpayerType && before.taxpayerType !== after.taxpayerType) {
    const former = {
      workspaceId: after.id,
      untilMonth: monthOf(accountingDay(now)),
      taxpayerType: before.taxpayerType,
    }
    await db.insert(formerTaxpayerTypes).values(former).onConflictDoNothing()
  }
  // Old filings may be due at once, whether or not anybody opens the calendar today.
  if (after.establishedDate) await chooseDefaults(db, company, now)
  await chooseNewDefaults(db, company, before, now)
  await renewTasks(db, company, now)
}
