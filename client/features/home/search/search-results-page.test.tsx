import { screen, waitFor, within } from '@testing-library/react'
import { Link, useLocation } from 'react-router'
import { beforeAll, expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, type SentRequest, serve } from '#client/core/testing/service.ts'
import { providePages } from '#client/shell/pages.ts'
import SearchResultsPage from './search-results-page.tsx'

const page = { Page: () => null, load: async () => undefined }
beforeAll(() => providePages({ '/journal-entries': page, '/accounts': page, '/search': page }))

const Address = () => {
  const { pathname, search } = useLocation()
  return <output aria-label="地址">{decodeURIComponent(pathname + search)}</output>
}

const hitsOf = (type: string, count: number) =>
  Array.from({ length: count }, (_, place) => ({
    id: `${type}-${place}`,
    type,
    title: `${type} ${place}`,
    subtitle: '支付快递费',
    href: `/journal-entries?id=${type}-${place}`,
    score: 1,
  }))

const answer = ({ path }: SentRequest) => {
  const limit = Number(new URLSearchParams(path.split('?')[1]).get('limit'))
  return json({ groups: [{ type: 'journal_entry', results: hitsOf('journal_entry', Math.min(limit, 12)) }] })
}

const open = (path: string, permissions = ['search:query', 'entries:view']) => {
  const sent = serve({ 'GET /api/search': answer, 'POST /api/usage/events': () => json({}) })
  const view = openScreen(
    <>
      <Link to="/search">标签</Link>
      <Link to="/search?q=凭证">菜单</Link>
      <Address />
      <SearchResultsPage />
    </>,
    permissions,
    { path },
  )
  return { ...view, sent, searches: () => pathsOf(sent).filter((path) => path.includes('/api/search')) }
}
const field = () => screen.getByRole<HTMLInputElement>('searchbox')
const address = () => screen.getByLabelText('地址').textContent
const vouchers = () => screen.findByRole('region', { name: '凭证' })

it('finds what the address names, and leads to the eleventh of a kind', async () => {
  const { user, searches } = open('/search?q=快递')
  expect(within(await vouchers()).getAllByRole('listitem')).toHaveLength(10)
  await user.click(screen.getByRole('button', { name: '10+' }))
  expect(address()).toBe('/search?q=快递&type=journal_entry')
  expect(screen.getByRole('button', { name: '凭证' }).getAttribute('aria-pressed')).toBe('true')
  await waitFor(async () => expect(within(await vouchers()).getAllByRole('listitem')).toHaveLength(12))
  expect(searches()).toEqual([
    expect.stringContaining('limit=10'),
    expect.stringMatching(/types=journal_entry&limit=50/),
  ])
})

it('keeps its search when its tab is pressed, and takes the words of another address', async () => {
  const { user } = open('/search')
  screen.getByText('输入关键词，搜索凭证、科目与功能')
  await user.type(field(), '快递 ')
  await waitFor(() => expect(address()).toBe('/search?q=快递'))
  expect(field().value).toBe('快递 ')
  await user.click(await screen.findByRole('button', { name: '科目' }))
  await user.click(screen.getByText('标签'))
  await waitFor(() => expect(address()).toBe('/search?q=快递&type=account'))
  expect(field().value).toBe('快递 ')
  await user.click(screen.getByText('菜单'))
  expect(field().value).toBe('凭证')
  expect(screen.getByRole('button', { name: '全部' }).getAttribute('aria-pressed')).toBe('true')
})

it.each([
  ['only blanks are no search', '/search?q=%20%20', ['search:query'], 0, '输入关键词，搜索凭证、科目与功能'],
  ['pages are found without the service', '/search?q=凭证&type=page', ['search:query', 'entries:view'], 0, '功能'],
  ['an unknown kind means all', '/search?q=快递&type=nothing', ['search:query'], 1, '凭证'],
  ['whoever may not look through records finds pages', '/search?q=凭证', ['entries:view'], 0, '功能'],
])('%s', async (_, path, permissions, count, text) => {
  const { searches } = open(path, permissions)
  await waitFor(() => expect(screen.getAllByText(text).length).toBeGreaterThan(text.length > 2 ? 0 : 1))
  expect(searches()).toHaveLength(count)
})
