/*
 * Compares amounts in capitals and clause numbers with written-out samples, many chosen for their
 * zeros: gaps between digits, an empty group of four, an amount without jiao or fen.
 */
import { expect, it } from 'vitest'
import { toCents } from '../money.ts'
import { inCapitals, inNumerals } from './words.ts'

it.each([
  ['0.00', '零元整'],
  ['0.05', '伍分'],
  ['10.05', '壹拾元零伍分'],
  ['1234.50', '壹仟贰佰叁拾肆元伍角整'],
  ['86473.85', '捌万陆仟肆佰柒拾叁元捌角伍分'],
  ['100000.00', '壹拾万元整'],
  ['100010001.00', '壹亿零壹万零壹元整'],
  ['200000300.00', '贰亿零叁佰元整'],
])('writes %s as %s', (amount, words) => expect(inCapitals(toCents(amount))).toBe(words))

it.each([
  [3, '三'],
  [10, '十'],
  [12, '十二'],
  [20, '二十'],
])('counts clause %s as %s', (number, words) => expect(inNumerals(number)).toBe(words))
