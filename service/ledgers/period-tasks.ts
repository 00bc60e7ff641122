import { plays, playsPart } from '#domain/bookkeeping/chart-roles.ts'
import { sumOf } from '#domain/money.ts'
import { taskProof } from '../period/index.ts'
import { accountSums } from './balances.ts'

/** A credit balance at the end is tax that hasn't been moved to what is owed yet. */
taskProof('vat-settlement', async (db, { startDate: start, endDate: end }) => {
  const ofVat = (await accountSums(db, { start, end })).filter((account) => playsPart(account, 'vat'))
  return sumOf(ofVat.map(({ closing }) => closing)) >= 0n
})

/** Without a machine there is nothing to depreciate; with one, a member may know that it needs none any more. */
taskProof('fixed-assets', async (db, { startDate: start, endDate: end }) => {
  const sums = await accountSums(db, { start, end })
  const assets = sumOf(sums.filter((account) => plays(account, 'fixedAssets')).map(({ opening }) => opening))
  const isDepreciated = sums.some((account) => plays(account, 'depreciation') && account.credit > 0n)
  return assets === 0n || isDepreciated || undefined
})
