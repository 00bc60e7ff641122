import { sumOf } from '#domain/money.ts'
import { taskProof } from '../period/index.ts'
import { accountSums } from './balances.ts'

const isOf = (code: string) => (account: { code: string }) => account.code.startsWith(code)

/** A credit balance at the end is tax that hasn't been moved to what is owed yet. */
taskProof('vat-settlement', async (db, { startDate: start, endDate: end }) => {
  const taxes = (await accountSums(db, { start, end })).filter(isOf('2221'))
  return sumOf(taxes.filter(({ purposes }) => purposes[0] === '应交增值税').map(({ closing }) => closing)) >= 0n
})

/** Without a machine there is nothing to depreciate; with one, a member may know that it needs none any more. */
taskProof('fixed-assets', async (db, { startDate: start, endDate: end }) => {
  const sums = await accountSums(db, { start, end })
  const assets = sumOf(sums.filter(isOf('1601')).map(({ opening }) => opening))
  const isDepreciated = sums.filter(isOf('1602')).some(({ credit }) => credit > 0n)
  return assets === 0n || isDepreciated || undefined
})
