/*
 * Runs the whole console, guard and menu included, against a served profile and permission answer,
 * and reads the outcome from the document's text. Each rendering test goes through `open`, which
 * serves the answers, saves a token, mounts the tree and waits. The registry of pages, the query
 * client and `isTyped` are shared by the tests, so they are set up or cleared around each one.
 */
import { QueryClientProvider } from '@tanstack/react-query'
import { act } from 'react'
import { createRoot, type Root } from 'react-dom/client'
import { MemoryRouter, Route, Routes } from 'react-router'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { AuthProvider } from '#client/core/auth/auth-provider.tsx'
import { queryClient } from '#client/core/cache/client.ts'
import { saveTokens } from '#client/core/request/tokens.ts'
import { accessToken, json, serve } from '#client/core/testing/service.ts'
import type { ConsolePath } from '#domain/admin/pages.ts'
import { provideConsolePages } from '../menus/console-pages.ts'
import { canOpen } from '../menus/menu.ts'
import { useUnsavedChanges } from '../tabs/unsaved-changes.ts'
import AdminConsole from './admin-console.tsx'

// React reads this flag to know that updates are run through `act`; without it, it warns about
// each use.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })

/**
 * The registry needs an entry for each path, but what the tests see as the page comes from
 * `Content` in the route.
 */
const page = { Page: () => null, load: async () => undefined }
const paths: ConsolePath[] = ['/admin/appeals', '/admin/users', '/admin/mail', '/admin/roles', '/admin/guide']

let root: Root
beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  // The last test empties this registry, so it is filled again before each test and no test
  // depends on the order.
  provideConsolePages(Object.fromEntries(paths.map((path) => [path, page])))
  // The variable is declared further down. That works because this callback first runs when the
  // module has been read to its end.
  isTyped = false
})
afterEach(() => {
  act(() => root.unmount())
  // The permissions lie in this client under one fixed key. Left there, the answer for one
  // operator would let the next one in.
  queryClient.clear()
  document.body.replaceChildren()
})

/** Whether the page holds what somebody has typed. */
let isTyped = false

/**
 * `permissions` is a function so that a case can answer with any status, as the 403 below does. It
 * makes a new response at each call, since a body can be read only once.
 */
async function open(path: string, isSuperAdmin: boolean, permissions: () => Response) {
  serve({
    'GET /api/auth/profile': () => json({ id: 'ann', email: '', is_super_admin: isSuperAdmin }),
    'GET /api/auth/profile/preferences': () => json({ preferences: {} }),
    'GET /api/admin/me/permissions': permissions,
  })
  // Saved before the first render, so that the tree mounts with somebody already signed in.
  await saveTokens(accessToken('ann'))
  root = createRoot(document.body.appendChild(document.createElement('div')))
  act(() =>
    root.render(
      <QueryClientProvider client={queryClient}>
        <MemoryRouter initialEntries={[path]}>
          <AuthProvider>
            <Routes>
              <Route path="/admin" element={<AdminConsole />}>
                <Route path="*" element={<Content />} />
              </Route>
            </Routes>
          </AuthProvider>
        </MemoryRouter>
      </QueryClientProvider>,
    ),
  )
  await vi.waitFor(async () => {
    // An empty `act` lets React apply what has arrived since the last look, before the text is
    // read.
    await act(async () => undefined)
    expect(text()).toMatch(/内容|访问被拒绝|没有查看/)
  })
}
const Content = () => {
  // Read when the page renders, so a test must set `isTyped` before it calls `open`.
  useUnsavedChanges(isTyped)
  return <p>本页正文</p>
}
const text = () => document.body.textContent
const menu = () => [...document.querySelectorAll('nav a')].map((link) => link.textContent)
const holding =
  (...permissions: string[]) =>
  () =>
    json({ is_super_admin: false, permissions })

// An operator without any permission still gets the users and the guide. Each further permission
// adds its page at the menu's own place, not at the end, which is why whole lists are compared.
it.each([
  [
    'a super-administrator',
    true,
    () => json({ is_super_admin: true, permissions: [] }),
    ['申诉管理', '用户', '邮件中心', '权限管理', '使用指南'],
  ],
  ['an operator', false, holding(), ['用户', '使用指南']],
  ['an operator who manages roles', false, holding('roles:manage'), ['用户', '权限管理', '使用指南']],
  ['an operator who answers appeals', false, holding('appeals:manage'), ['申诉管理', '用户', '使用指南']],
])('offers %s the pages that there are', async (_, isSuperAdmin, permissions, offered) => {
  await open('/admin/guide', isSuperAdmin, permissions)
  expect(menu()).toEqual(offered)
  expect(text()).toContain('本页正文')
  // The served email is empty, so the footer shows a dash, and the text of the button follows it
  // directly.
  expect(text()).toContain('—返回主应用')
})

// The second address differs in case and has a slash at its end: the readers of a page must be
// found for it too.
it.each(['/admin/mail', '/admin/Mail/'])('refuses operators at %s inside the frame', async (path) => {
  await open(path, false, holding())
  expect(text()).toContain('访问被拒绝该页面仅限超级管理员访问。')
  expect(text()).not.toContain('本页正文')
  // The menu is still there, so the refusal took the place of the page alone.
  expect(menu()).toEqual(['用户', '使用指南'])
})

// `roles:manage` opens the users as well, while `tenants:read` counts for nothing here.
it.each([
  ['users:read', true],
  ['roles:manage', true],
  ['tenants:read', false],
])('shows the users to whoever may read them: %s', async (code, isShown) => {
  await open('/admin/users', false, holding(code))
  expect(text().includes('没有查看此页面的权限')).toBe(!isShown)
  expect(text().includes('本页正文')).toBe(isShown)
})

it('asks before it leaves a page with typed text', async () => {
  isTyped = true
  await open('/admin/users', true, () => json({ is_super_admin: true, permissions: [] }))
  // Looked up anew at each call, so the check after the click reads the link that is in the
  // document then.
  const link = () => [...document.querySelectorAll('nav a')].find(({ textContent }) => textContent === '权限管理')
  await act(async () => (link() as HTMLElement).click())
  expect(text()).toContain('如果不保存就离开，所有更改将丢失。')
  // `NavLink` sets `aria-current` on the link of the open page. Its absence shows that the click
  // has not navigated yet.
  expect(link()?.getAttribute('aria-current')).toBeNull()
})

it('refuses everybody else without showing a menu', async () => {
  // The guard stands around the layout, so a 403 leaves no menu to be drawn.
  await open('/admin/users', false, () => json({ code: 'FORBIDDEN', message: '没有权限' }, 403))
  expect(text()).toContain('如需权限，请联系系统管理员。')
  expect(menu()).toEqual([])
})

// Nothing is rendered here: `canOpen` follows the registry at the moment of the call.
it('has no entry in the app before there is a page', () => {
  expect(canOpen('/admin')).toBe(true)
  provideConsolePages({})
  expect(canOpen('/admin')).toBe(false)
})
