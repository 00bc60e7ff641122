import { expect, it } from 'vitest'
import { buildPeriodEndTasks, filingCycleOf, progressOf } from './tasks.ts'

it.each([
  ['general', 'monthly', 9, 8],
  ['general', 'quarterly', 9, 7],
  ['general', 'annual', 9, 7],
  ['small_scale', null, 8, 6],
  ['small_scale', 'monthly', 8, 7],
  ['individual', 'quarterly', 7, 5],
  ['individual', 'monthly', 7, 6],
  [null, 'monthly', 9, 8],
  ['unknown', 'weekly', 9, 7],
])('asks a %s taxpayer that files %s for %i tasks, %i of them required', (taxpayerType, filing, all, required) => {
  const cycle = filingCycleOf(filing)
  const tasks = buildPeriodEndTasks({ cycle, taxpayerType })
  expect(tasks).toHaveLength(all)
  expect(progressOf(tasks)).toEqual({ done: 0, missing: required, percent: 0 })
  const payroll = tasks.find(({ id }) => id === 'payroll-iit')
  expect(payroll?.description.endsWith('（每月处理，不影响季度结账进度）')).toBe(cycle !== 'monthly')
})

it('asks companies from elsewhere for nothing about taxes of the mainland', () => {
  const tasks = buildPeriodEndTasks({ cycle: 'monthly', taxpayerType: null, jurisdiction: 'HK' })
  expect(tasks.map(({ id }) => id)).toEqual([
    ...[
      'voucher-review',
      'bank-reconciliation',
      'fixed-assets',
      'trial-balance',
      'profit-transfer',
      'generate-reports',
    ],
  ])
})

it('counts required tasks for the progress, and those of all kinds for what is done', () => {
  const tasks = buildPeriodEndTasks({ cycle: 'quarterly', taxpayerType: 'individual' }, [
    { id: 'voucher-review', status: 'completed' },
    { id: 'tax-filing', status: 'completed' },
    { id: 'trial-balance', status: 'error' },
  ])
  expect(progressOf(tasks)).toEqual({ done: 2, missing: 4, percent: 20 })
})
