/*
 * Checks whether the first instalment counts from the last payment of its contract or from its own
 * due day.
 */
import { expect, it } from 'vitest'
import type { ContractType } from '../contracts/catalogues.ts'
import { lastDayOfDebt } from './one-debt.ts'

const monthly = ['2023-01-31', '2023-02-28', '2023-03-31', '2023-04-30']
/**
 * The gaps are 10 and 232 days, too uneven to recur. Those of the monthly days are 28, 31 and 30,
 * just within the tolerated spread of 3.
 */
const staged = ['2023-01-31', '2023-02-10', '2023-09-30']

it.each<[ContractType, string[], string]>([
  ['sales', monthly, '2023-04-30'],
  ['loan', [...monthly].reverse(), '2023-04-30'],
  ['rental', monthly, '2023-01-31'],
  ['labor', staged, '2023-01-31'],
  ['service', monthly, '2023-01-31'],
  ['service', staged, '2023-09-30'],
  ['consultant', ['2023-01-31', '2024-01-31'], '2023-01-31'],
  ['sales', [], '2023-01-31'],
])('of a %s contract with payments on %j the first is claimed by %s', (type, days, last) =>
  expect(lastDayOfDebt(type, days, '2023-01-31')).toBe(last),
)
