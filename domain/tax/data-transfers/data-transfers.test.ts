/*
 * Checks how text is cut into categories at ASCII and full-width commas.
 */
import { expect, it } from 'vitest'
import { categoriesIn } from './inputs.ts'

it('reads categories between commas of any kind, without blanks and empty pieces', () => {
  expect(categoriesIn(' contract_metadata ,, payment_reference，')).toEqual(['contract_metadata', 'payment_reference'])
})
