/*
 * Drives the dialog by keyboard against a served search endpoint and checks what Enter opens and
 * how a failure is told. The address shown beside the dialog reveals where a choice has led.
 */
import { screen, waitFor } from '@testing-library/react'
import { useLocation } from 'react-router'
import { beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { providePages } from '../pages.ts'
import GlobalSearchDialog from './global-search-dialog.tsx'

// The article's title contains the page name typed below, so the two compete for the first place.
vi.mock('virtual:help-documents', () => ({
  default: {
    documents: [
      {
        path: '/guides/vouchers.html',
        title: '凭证管理怎么用',
        description: '',
        headings: [],
        keywords: [],
        body: '',
        regions: ['CN'],
      },
    ],
  },
}))

const page = { Page: () => null, load: async () => undefined }
beforeAll(() => providePages({ '/journal-entries': page, '/accounts': page, '/search': page }))
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => undefined))

const Address = () => <output aria-label="地址">{useLocation().pathname}</output>
const open = (search: () => Response | Promise<Response>) => {
  serve({ 'GET /api/search': search, 'POST /api/usage/events': () => json({}) })
  return openScreen(
    <>
      <Address />
      <GlobalSearchDialog open onOpenChange={() => undefined} />
    </>,
    ['search:query', 'entries:view', 'accounts:view'],
    { path: '/' },
  )
}
/**
 * It carries the page's name as its subtitle but leads to /accounts, so an address of
 * /journal-entries proves that the page was opened and not this record.
 */
const hit = {
  id: '1',
  type: 'journal_entry',
  title: '记-202612-0001',
  subtitle: '凭证管理',
  href: '/accounts?id=1',
  score: 1,
}
const found = () => json({ groups: [{ type: 'journal_entry', results: [hit] }] })
/**
 * A page's option holds its title alone, whereas a record's text would run on into its subtitle.
 */
const chosen = () => screen.getByRole('option', { selected: true }).textContent
const address = () => screen.getByLabelText('地址').textContent

it('opens the page whose name was typed, before and after the answer has come', async () => {
  const { user } = open(found)
  const field = screen.getByRole('combobox')
  await user.type(field, '凭证管理')
  expect(chosen()).toBe('凭证管理')
  await screen.findByText('记-202612-0001')
  await screen.findByText('凭证管理怎么用')
  // The list may settle on its top entry first, and the dialog takes that back in a later render.
  await waitFor(() => expect(chosen()).toBe('凭证管理'))
  await user.keyboard('{Enter}')
  expect(address()).toBe('/journal-entries')
})

it('opens it for whoever types fast', async () => {
  const { user } = open(found)
  // Enter follows the last character at once, without waiting for the served answer.
  await user.type(screen.getByRole('combobox'), '凭证管理{Enter}')
  expect(address()).toBe('/journal-entries')
})

it('says that it has failed, also when a help article fits', async () => {
  const { user } = open(() => json({ error: { code: 'X', message: '出错' } }, 500))
  await user.type(screen.getByRole('combobox'), '怎么用')
  await screen.findByText('凭证管理怎么用')
  // The fitting article keeps the list from being empty, so the failure has to come from the alert
  // and not from the empty text.
  expect(screen.getByRole('alert').textContent).toBe('搜索暂时不可用')
})
