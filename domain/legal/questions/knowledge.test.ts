/*
 * Checks three small helpers: places around a place, links to government pages, and explanations
 * of how a source was found.
 */
import { expect, it } from 'vitest'
import { placesAround } from '../../regions/index.ts'
import { PolicyLead } from './policy-link.ts'
import { matchChannelExplanation } from './sources.ts'

it('finds the places that a place lies in', () => expect(placesAround('CN-GD-SZ')).toEqual(['CN-GD-SZ', 'CN-GD', 'CN']))

// The host may be in capitals but needs a slash after it, and neither `@` nor a path can stand in
// for part of it.
it.each([
  ['HTTPS://www.hangzhou.gov.cn/art/1.html', true],
  ['https://www.gov.cn/', true],
  ['http://www.gov.cn/zhengce/1.htm', false],
  ['https://www.gov.cn', false],
  ['https://www.gov.cn.example.com/1.htm', false],
  ['https://example.com/www.gov.cn/', false],
  ['https://a@www.gov.cn/1.htm', false],
])('takes %s as the page of a government: %s', (url, isTaken) =>
  expect(PolicyLead.safeParse({ url }).success).toBe(isTaken),
)

// A channel named twice counts once.
it.each([
  [['lexical', 'semantic'], '问题含义和关键表述均与该依据相符'],
  [['lexical', 'lexical'], '问题中的关键表述与该依据相符'],
  [['semantic'], '问题含义与该依据相符'],
  [undefined, '该依据通过合规准入并被用于本次回答'],
])('explains a source found by %s', (channels, text) => expect(matchChannelExplanation(channels)).toBe(text))
