/*
 * Checks with tables of examples how identity numbers are validated, read and masked.
 */
import { expect, it } from 'vitest'
import { birthDateIn, genderIn, isIdNumber, isMasked, maskIdCardNo } from './id-number.ts'

// Gender and birth date are read even where the check digit is wrong, as in the fourth row, which
// ends in 1 instead of X. February 30 leaves nothing to read.
it.each([
  ['11010519491231002X', true, '女', '1949-12-31'],
  ['11010519491231002x', true, '女', '1949-12-31'],
  ['440524188001010014', true, '男', '1880-01-01'],
  ['110105194912310021', false, '女', '1949-12-31'],
  ['110105194902300021', false, undefined, undefined],
  ['11010520990101001X', false, '男', '2099-01-01'],
  ['E12345678', false, undefined, undefined],
])('reads %s', (number, isRight, gender, birth) => {
  // The fixed day makes the birth date in 2099 lie in the future, whenever the tests run.
  expect([isIdNumber(number, '2026-12-23'), genderIn(number), birthDateIn(number)]).toEqual([isRight, gender, birth])
})

it.each([
  ['11010519491231002X', '110105****002X'],
  ['E12345678', '****5678'],
  [null, '—'],
])('masks %s', (number, masked) => expect(maskIdCardNo(number)).toBe(masked))

it.each([
  ['**************002X', true],
  ['110105••••••••002X', true],
  ['E12345678', false],
])('tells whether %s is masked: %s', (number, isIt) => expect(isMasked(number)).toBe(isIt))
