/*
 * Pins down how typed numbers, lists and web addresses are read, including full-width digits and
 * input that holds nothing usable.
 */
import { expect, it } from 'vitest'
import { isWebAddress, TypedList, TypedWhole } from './typed.ts'

it.each([
  ['12.7', 12],
  [' ７ ', 7],
  ['-3', -3],
  ['', 0],
  ['很前面', 0],
])('reads %j as the whole number %i', (text, number) => expect(TypedWhole.parse(text)).toBe(number))

it('parts a list at the plain comma alone', () => {
  expect(TypedList.parse(' 增值税, ,申报，发票,')).toEqual(['增值税', '申报，发票'])
})

it.each([
  ['https://example.com/a?b=1', true],
  ['HTTP://example.com', true],
  ['https://', false],
  ['https:///x', false],
  ['javascript:alert(1)//https://example.com', false],
  ['https://example.com" onclick="x', false],
  ['example.com', false],
])('%s leads to a web page: %s', (text, isOne) => expect(isWebAddress(text)).toBe(isOne))
