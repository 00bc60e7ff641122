/*
 * Checks how credit codes are recognised and cleaned, how raw extracted fields are first filtered
 * by type and then turned into codes for one place, and when a US filing is ready. Most cases
 * stand in tables whose first texts become the test names. The sample code `uscc` is shared by the
 * credit code, licence and mainland cases, so a change to it reaches all of them.
 */
import { expect, test } from 'vitest'
import type { JurisdictionCode } from '../jurisdictions/index.ts'
import {
  entityTypeFromUscc,
  hasRightCheckCharacter,
  normalizeExtractedRegistration,
  normalizeUscc,
  sanitizeExtractedRegistration,
  typedUscc,
  usccPattern,
  usFilingReadiness,
} from './index.ts'

/**
 * 18 characters beginning with 91. The tests that use it look at prefix, length and letters; the
 * check character has codes of its own below.
 */
const uscc = '91330106MA2B0XXX0X'

// The first two characters decide: 91 is an enterprise, 92 an individual business, while 93 and 51
// give null. Full-width digits, small letters and outer blanks are evened out first, but 17 or 19
// characters still give null.
test.each([
  [uscc, 'enterprise'],
  ['92330106MA2B0XXX0X', 'individual_business'],
  [' ９１３３０１０６ma2b0xxx0x ', 'enterprise'],
  ['93330106MA2B0XXX0X', null],
  ['51330106MA2B0XXX0X', null],
  ['91330106MA2B0XXX0', null],
  ['91330106MA2B0XXX0XX', null],
  [null, null],
])('the credit code %j belongs to: %s', (code, entityType) => expect(entityTypeFromUscc(code)).toBe(entityType))

test('a credit code is 18 characters, none of them easily misread', () => {
  expect(usccPattern.test(uscc)).toBe(true)
  // The pattern itself is strict about case, so text has to pass through `normalizeUscc` before it
  // is tested.
  expect(usccPattern.test(uscc.toLowerCase())).toBe(false)
  expect(usccPattern.test(normalizeUscc(` ${uscc.toLowerCase()}`))).toBe(true)
  // Repeating one letter 18 times gives a code of the right length, so a match proves that letter
  // allowed at every position. I, O, S, V and Z drop out of the 36, which leaves 31.
  const allowed = [...'0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ'].filter((letter) => usccPattern.test(letter.repeat(18)))
  expect(allowed.join('')).toBe('0123456789ABCDEFGHJKLMNPQRTUWXY')
})

// The last code is the first with its final digits 41 swapped to 14: a slip that keeps length and
// letters intact and shows only in the check character.
test.each([
  ['91110000600037341L', true],
  ['91330000768216095F', false],
  ['91110000600037314L', false],
])('whether the check character of %s fits: %s', (code, isRight) => expect(hasRightCheckCharacter(code)).toBe(isRight))

// Cut first, the leading 18 characters would hold just 14 of the code, since four of them are
// blanks.
test('a pasted code loses its blanks before it is cut', () =>
  expect(typedUscc(' 9111 0000 6000 3734 1l 更多')).toBe('91110000600037341L'))

test('of an extracted object only known fields of the right type stay', () => {
  // Null counts as a right type and stays, and texts keep their blanks. The phone goes because it
  // is a number, `SG` because it isn't an accepted place, and `secret` because the field is
  // unknown.
  const extracted = { legal_name: null, name: ' 云起 ', contact_phone: 139, detected_jurisdiction: 'SG', secret: 'x' }
  expect(sanitizeExtractedRegistration(extracted)).toEqual({ legal_name: null, name: ' 云起 ' })
  expect(sanitizeExtractedRegistration({ detected_jurisdiction: 'HK' })).toEqual({ detected_jurisdiction: 'HK' })
  // A list is refused as a whole, even when its only item would pass by itself.
  for (const value of [null, 'text', [{ name: 'x' }]]) expect(sanitizeExtractedRegistration(value)).toEqual({})
})

/**
 * Mixes mainland and Hong Kong wording on purpose, so that each case below shows which fields its
 * target lets through.
 */
const licence = {
  name: '云起',
  contact_phone: ' 139 ',
  industry: '  ',
  unified_social_credit_code: uscc,
  legal_identifier: 'BR-1',
  taxpayer_type: '一般纳税人',
  company_type: '私人股份有限公司',
  accounting_standard: '小企业会计准则',
  accounting_framework: '香港财务报告准则',
}
/**
 * What survives whatever the target: the phone keeps its blanks, while `industry`, which is
 * nothing but blanks, is missing from every result.
 */
const always = { name: '云起', contact_phone: ' 139 ' }

// A detected place that differs from the target costs even `legal_identifier`. The same company
// wording becomes `hk_private_limited` for Hong Kong but `joint_stock` without a target. In the
// last case `toString` is a name that plain objects inherit, so a careless lookup would find
// something for it.
test.each<[string, JurisdictionCode | undefined, object, object]>([
  ['what belongs to another place is dropped', 'HK', { ...licence, detected_jurisdiction: 'CN' }, always],
  [
    'mainland fields are dropped elsewhere',
    'HK',
    { ...licence, detected_jurisdiction: 'HK' },
    { ...always, legal_identifier: 'BR-1', company_type: 'hk_private_limited', accounting_framework: 'hkfrs' },
  ],
  [
    'without a target the wording decides',
    undefined,
    licence,
    {
      ...always,
      unified_social_credit_code: uscc,
      legal_identifier: 'BR-1',
      taxpayer_type: 'general',
      company_type: 'joint_stock',
      accounting_standard: 'small_business',
      accounting_framework: 'hkfrs',
    },
  ],
  [
    'wording that names no code is dropped',
    'CN',
    { taxpayer_type: '其他', company_type: '公司', accounting_standard: 'hkfrs', accounting_framework: 'toString' },
    {},
  ],
])('%s', (_, target, fields, expected) => expect(normalizeExtractedRegistration(fields, target)).toEqual(expected))

const other = '91440300MA5XXXXX0X'
// A credit code beats an old number in whichever field it stands; between two of a kind
// `legal_identifier` wins. A code is recognised despite blanks and small letters, yet both fields
// receive it exactly as typed.
test.each([
  ['the credit code alone', undefined, uscc, uscc],
  ['the legal identifier alone', uscc, undefined, uscc],
  ['two credit codes', uscc, other, uscc],
  ['an old licence number beside the credit code', '330106000123456', uscc, uscc],
  ['a credit code beside an old licence number', uscc, '330106000123456', uscc],
  ['a credit code as it was typed', '330106000123456', ` ${uscc.toLowerCase()}`, ` ${uscc.toLowerCase()}`],
  ['two old numbers', '330106000123456', '330106000000001', '330106000123456'],
])('on the mainland %s fills both fields', (_, legal_identifier, unified_social_credit_code, both) =>
  expect(normalizeExtractedRegistration({ legal_identifier, unified_social_credit_code }, 'CN')).toEqual({
    legal_identifier: both,
    unified_social_credit_code: both,
  }),
)

test('a US filing waits for the EIN alone; the rest is for review', () => {
  const intake = { has_related_party_transactions: true, has_us_source_income: true }
  const applied = usFilingReadiness({ ...intake, ein_status: 'applied' })
  expect(applied.ok).toBe(false)
  // The order is that of the table of checks, so moving a row there changes this list.
  expect(applied.issues.map(({ code }) => code)).toEqual([
    'EIN_REQUIRED',
    'FORM_5472_REVIEW',
    'US_SOURCE_INCOME_REVIEW',
  ])
  const issued = usFilingReadiness({ ...intake, ein_status: 'issued' })
  // Both review issues remain while `ok` is true: only a blocking one holds the filing back.
  expect([issued.ok, issued.issues.length]).toEqual([true, 2])
  // Shortening one result must leave the next at two obligations, which fails if results share a
  // list.
  issued.obligations.pop()
  expect(usFilingReadiness({ ...intake, ein_status: 'issued' }).obligations).toHaveLength(2)
})
