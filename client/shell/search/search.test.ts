import type { HelpDocument } from 'virtual:help-documents'
import { beforeAll, expect, test } from 'vitest'
import { providePages } from '../pages.ts'
import { matchPageShortcuts } from './page-shortcuts.ts'
import { rankHelpDocuments, tokenizeSearchQuery } from './rank-help-documents.ts'

const page = { Page: () => null, load: async () => undefined }

beforeAll(() =>
  providePages({
    '/journal-entries': page,
    '/ledger': page,
    '/audit-logs': page,
    '/related-party-compliance': page,
    '/hk-profits-tax-workpapers': page,
    '/mo-complementary-tax-workpapers': page,
  }),
)

test.each([
  ['总账', { jurisdiction: 'CN' }, ['ledger']],
  [' LEDGER ', { jurisdiction: 'CN' }, ['ledger']],
  ['工作底稿', { jurisdiction: 'HK' }, ['hk-profits-tax-workpapers']],
  ['工作底稿', { jurisdiction: 'MO' }, ['mo-complementary-tax-workpapers']],
  ['工作底稿', { jurisdiction: 'CN' }, []],
  ['业务资料', { jurisdiction: 'CN' }, []],
  ['业务资料', { jurisdiction: 'CN', capabilityProfile: { cross_border_enabled: true } }, ['related-party-compliance']],
  ['审计', { jurisdiction: 'CN' }, []],
  ['审计', { jurisdiction: 'CN', permissions: ['audit:view'] }, ['audit-logs']],
  ['报表', { jurisdiction: 'CN' }, []],
])('%s for %o', (query, reader, ids) => {
  expect(matchPageShortcuts(query, reader).map(({ id }) => id)).toEqual(ids)
})

const document = (title: string, more: Partial<HelpDocument> = {}): HelpDocument => ({
  path: `/guides/${title}.html`,
  title,
  description: '',
  headings: [title],
  keywords: [],
  body: '',
  regions: ['CN', 'HK'],
  ...more,
})

test('help pages are ranked by where the words stand', () => {
  const documents = [
    document('乙', { body: '怎样更正凭证' }),
    document('更正凭证'),
    document('甲', { body: '怎样更正凭证' }),
    document('澳门', { regions: ['MO'], body: '更正凭证' }),
    document('无关', { body: '证明更改' }),
  ]
  const found = rankHelpDocuments(documents, '更正 凭证', 'HK')
  expect(found.map(({ title }) => title)).toEqual(['更正凭证', '甲', '乙'])
  expect(found[0]?.score).toBeGreaterThanOrEqual(1100)
  expect(found[0]?.path).toMatch(/\/guides\/更正凭证\.html\?site=hk$/)
  expect(rankHelpDocuments(documents, '怎么更正', 'HK')).toHaveLength(3)
  expect(rankHelpDocuments(documents, '  ', 'CN')).toEqual([])
})

test('a query is looked for as a whole, by words and by characters', () => {
  expect(tokenizeSearchQuery('对账')).toEqual(['对账', '对', '账'])
  expect(tokenizeSearchQuery('Trial Balance')).toEqual(['trialbalance', 'trial', 'balance'])
})
