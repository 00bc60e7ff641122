/*
 * Warns, without standing in the way, when earlier periods still have to be closed or the period
 * itself hasn't ended; a count of zero passes.
 */
import { companyDay } from '../core/companies/company-day.ts'
import { closeCheck } from './checks.ts'
import { periodsToClose } from './to-close.ts'

export const earlierPeriods = closeCheck({
  key: 'earlier_periods',
  severity: 'warning',
  count: async (db, { startDate }, now) =>
    (await periodsToClose(db, now)).filter(({ endDate }) => endDate < startDate).length,
  sentence: (count) => (count === 0 ? '更早的期间均已结账' : `还有 ${count} 个更早的期间未结账，建议按先后顺序结账`),
})

export const periodOver = closeCheck({
  key: 'period_over',
  severity: 'warning',
  // A period that ends today isn't over yet.
  count: async (db, { endDate }, now) => (endDate < (await companyDay(db, now)) ? 0 : 1),
  sentence: (count) => (count === 0 ? '该期间已经结束' : '该期间尚未结束，结账后不能再录入本期凭证'),
})
