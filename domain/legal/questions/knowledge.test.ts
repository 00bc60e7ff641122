import { expect, it } from 'vitest'
import { placesAround } from '../../regions/index.ts'
import { exclusionReason, type Governed, isFor } from './knowledge.ts'
import { PolicyLead } from './policy-link.ts'
import { matchChannelExplanation } from './sources.ts'

const usable: Governed = {
  review_status: 'reviewed',
  is_published: true,
  legal_basis: '《劳动合同法》第十九条',
  authority_reference: 'https://www.gov.cn/text.htm',
  effective_date: '2008-01-01',
  last_reviewed_at: '2025-12-23',
  jurisdiction: '中国大陆',
}

it.each<[Partial<Governed>, string | null]>([
  [{}, null],
  [{ review_status: 'draft' }, 'review_status:draft'],
  [{ review_status: 'archived', is_published: false }, 'review_status:archived'],
  [{ is_published: false }, 'not_published'],
  [{ legal_basis: ' ' }, 'missing_legal_basis'],
  [{ authority_reference: null }, 'missing_authority_reference'],
  [{ authority_reference: 'http://www.gov.cn/text.htm' }, 'missing_authority_reference'],
  [{ effective_date: null }, 'missing_effective_date'],
  [{ effective_date: '2026-12-23' }, null],
  [{ effective_date: '2026-12-24' }, 'not_yet_effective'],
  [{ last_reviewed_at: null }, 'missing_review_date'],
  [{ last_reviewed_at: '2026-12-24' }, 'review_date_in_future'],
  [{ last_reviewed_at: '2025-12-22' }, 'review_overdue'],
  [{ jurisdiction: '某地' }, 'missing_jurisdiction'],
  [{ jurisdiction: '浙江' }, null],
])('an entry with %o is kept from answers by %s', (change, reason) =>
  expect(exclusionReason({ ...usable, ...change }, '2026-12-23')).toBe(reason),
)

it('keeps entries for other kinds of company apart, as far as the kind is known', () => {
  const company = { taxpayer_type: 'general', entity_type: null, accounting_standard: null, tax_filing_period: null }
  expect(isFor({ taxpayer_type: ['small_scale'] }, company)).toBe(false)
  expect(isFor({ taxpayer_type: ['general'], entity_type: ['freelancer'] }, company)).toBe(true)
})

it('finds the places that a place lies in', () => expect(placesAround('CN-GD-SZ')).toEqual(['CN-GD-SZ', 'CN-GD', 'CN']))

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

it.each([
  [['lexical', 'semantic'], '问题含义和关键表述均与该依据相符'],
  [['lexical', 'lexical'], '问题中的关键表述与该依据相符'],
  [['semantic'], '问题含义与该依据相符'],
  [undefined, '该依据通过合规准入并被用于本次回答'],
])('explains a source found by %s', (channels, text) => expect(matchChannelExplanation(channels)).toBe(text))
