import { expect, it } from 'vitest'
import { closePoints } from './close-points.ts'
import type { ClosePreflightCheck } from './closing.ts'
import { buildPeriodEndTasks } from './tasks.ts'

const check = (checkKey: string, more: Partial<ClosePreflightCheck> = {}): ClosePreflightCheck => ({
  checkKey,
  message: checkKey,
  severity: 'warning',
  status: 'fail',
  ...more,
})

const tasks = buildPeriodEndTasks({ cycle: 'monthly', taxpayerType: 'small_scale' }, [
  { id: 'voucher-review', status: 'in-progress' },
  { id: 'bank-reconciliation', status: 'completed' },
  { id: 'fixed-assets', status: 'completed' },
  { id: 'trial-balance', status: 'completed' },
  { id: 'profit-transfer', status: 'in-progress' },
])

it('joins what was found with the task that settles it, blockers first', () => {
  const { required, advised, done, passed } = closePoints(tasks, [
    check('trial_balance', { severity: 'blocker' }),
    check('unmatched_bank_lines'),
    check('earlier_periods'),
    check('balance_sides'),
    check('duplicate_vouchers'),
    check('missing_evidence', { severity: 'info' }),
    check('period_over', { status: 'pass' }),
  ])
  expect(required.map(({ title }) => title)).toEqual([
    '试算平衡',
    '凭证审核',
    '损益结转',
    '生成财务报表',
    '薪酬与个税处理',
  ])
  expect(advised.map(({ title, findings }) => [title, findings.length])).toEqual([
    ['银行对账', 1],
    ['税务申报数据准备', 0],
    ['会计期间', 1],
    ['账务核对', 2],
    ['原始凭证', 1],
  ])
  expect(advised.at(-1)).not.toHaveProperty('route')
  expect(done.map(({ id }) => id)).toEqual(['fixed-assets'])
  expect(passed.map(({ checkKey }) => checkKey)).toEqual(['period_over'])
})
