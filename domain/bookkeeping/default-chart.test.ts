/*
 * Pins the size of the default chart, the uniqueness of its codes and one account whose direction
 * is turned round, and checks how a code gives its type.
 */
import { expect, it } from 'vitest'
import { typeOfCode } from './accounts.ts'
import { DefaultChart } from './default-chart.ts'

it('begins the books with 65 accounts', () => {
  expect(DefaultChart).toHaveLength(65)
  expect(new Set(DefaultChart.map(({ code }) => code)).size).toBe(65)
  expect(DefaultChart.find(({ code }) => code === '1602')).toEqual({
    code: '1602',
    name: '累计折旧',
    type: 'asset',
    direction: 'credit',
  })
})

it('tells the type of an account by its code, as it was typed', () => {
  // Space before the code is ignored; an unknown first digit or an empty text gives no type.
  expect([' 6001', '4001.01', '9001', ''].map(typeOfCode)).toEqual(['profit_loss', 'cost', undefined, undefined])
})
