import { expect, it } from 'vitest'
import { accountsToOpen } from './new-accounts.ts'

const chart = [{ code: '1602', name: '累计折旧', accountType: 'asset', balanceDirection: 'credit' }] as const

it.each([
  ['1609 运输设备', 'debit'],
  ['1609 运输设备累计折旧', 'credit'],
  ['1471 存货跌价准备', 'credit'],
  ['1602.01 运输设备', 'credit'],
  ['2711 专项应付款', 'credit'],
  ['5404 其他成本', 'debit'],
  ['5303 其他收入', 'credit'],
])('opens %s on its %s side', (account, side) => {
  const [accountCode = '', accountName = ''] = account.split(' ')
  expect(accountsToOpen([{ accountCode, accountName }], chart)).toMatchObject([{ balance_direction: side }])
})
