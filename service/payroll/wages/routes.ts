/*
 * Binds the payroll record endpoints to their handlers, and has the tax of a year worked out again
 * when income is taken back.
 */
import { yearOf } from '#domain/dates.ts'
import { payrollRecordsApi } from '#domain/payroll/wages/api.ts'
import type { AnswerTo } from '../../core/events.ts'
import { servePayroll } from '../access.ts'
import type { incomeTakenBack } from '../filings/index.ts'
import { recalculateYear } from '../tax-year/index.ts'
import { createAllWages, createWage } from './create-wages.ts'
import { listRecords } from './read-records.ts'
import { postWages, previewPayment, removeWage, voidWage } from './steps.ts'

/**
 * The year comes from the event's period: 2026-03 has 2026 recalculated, for the employees that
 * the event names.
 */
export const workOutWages: AnswerTo<typeof incomeTakenBack> = (db, { employeeIds, period, now }) =>
  recalculateYear(db, employeeIds, yearOf(period), now)

export const wageRoutes = servePayroll(payrollRecordsApi, {
  list: listRecords,
  create: createWage,
  createAll: createAllWages,
  post: postWages,
  payment: previewPayment,
  void: voidWage,
  remove: removeWage,
})
