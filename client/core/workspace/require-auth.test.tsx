/*
 * Mounts the guard inside the auth and workspace providers and checks, by the text of the whole
 * body, what a user would see. Tokens are saved and `serve` is called before `open`, because
 * mounting already starts the requests. The query client, the auth store and browser storage are
 * shared by the tests, and the setup puts storage and the auth store back before each one. Checks
 * that depend on answers go through `shows`, which polls, while a plain `expect(page())` looks at
 * one exact moment.
 */
import { QueryClientProvider, useQuery } from '@tanstack/react-query'
import { act, useState } from 'react'
import { createRoot, type Root } from 'react-dom/client'
import { BrowserRouter, Route, Routes, useLocation } from 'react-router'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CURRENT_TERMS_VERSION } from '#domain/account/terms.ts'
import { AuthProvider } from '../auth/auth-provider.tsx'
import { authStore, endSession, keepPageWhile } from '../auth/session.ts'
import { queryClient } from '../cache/client.ts'
import { apiFetch } from '../request/api-fetch.ts'
import { clearTokens, saveTokens } from '../request/tokens.ts'
import { accessToken, json, type SentRequest, serve } from '../testing/service.ts'
import { RequireAuth } from './require-auth.tsx'
import { useWorkspace, useWorkspaceId, WorkspaceProvider } from './workspace-provider.tsx'

// Tells React that updates are wrapped in `act`; without it React warns that the environment
// doesn't support `act`.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })

/**
 * Echoes the company named in the request header, so the page reveals for which company its data
 * was really asked: a request sent for `a` shows as `账户 a`.
 */
const companyOf = ({ headers }: SentRequest) => json(`账户 ${headers.get('x-workspace-id')}`)
const service = {
  'GET /api/auth/profile': () => json({ id: 'ann', terms_accepted_version: CURRENT_TERMS_VERSION }),
  'GET /api/auth/session': () => json({}, 401),
  'GET /api/auth/profile/preferences': () => json({ preferences: {} }),
  'PUT /api/auth/profile/preferences': () => json({}),
  'GET /api/workspaces': () => json([{ id: 'a' }, { id: 'b' }]),
  'GET /api/workspace-members/me': () => json({ role: 'owner' }),
  'GET /api/accounts': companyOf,
  'GET /api/notifications': companyOf,
}

/**
 * Joins the company id, two answers and some local state with `|`. Missing data joins as an empty
 * string, so `b|||` means company b with neither answer there and nothing typed.
 */
function Books() {
  const { switchWorkspace } = useWorkspace()
  const id = useWorkspaceId()
  const [typed, setTyped] = useState('')
  const accounts = useQuery({
    queryKey: ['accounts', id],
    queryFn: async () => (await apiFetch('/api/accounts')).json() as Promise<string>,
  })
  // The key names no company, unlike the one above. A switch therefore doesn't lead to a new cache
  // entry here, and the old answer has to be removed for the page to stop showing it.
  const news = useQuery({
    queryKey: ['notifications'],
    queryFn: async () => (await apiFetch('/api/notifications')).json() as Promise<string>,
  })
  return (
    <button type="button" onClick={() => switchWorkspace('b')} onDoubleClick={() => setTyped('摘要')}>
      {[id, accounts.data, news.data, typed].join('|')}
    </button>
  )
}

/**
 * Leaves the hash out: the one of the page that was left has to arrive encoded within `search`.
 */
const Address = () => {
  const { pathname, search } = useLocation()
  return pathname + search
}

let root: Root
const wait = () => act(() => new Promise((resolve) => setTimeout(resolve, 50)))

/**
 * The address is set before the router mounts, since `BrowserRouter` takes its first location from
 * the browser.
 */
async function open(path: string) {
  history.replaceState(null, '', path)
  root = createRoot(document.body)
  act(() =>
    root.render(
      <QueryClientProvider client={queryClient}>
        <BrowserRouter>
          <AuthProvider>
            <WorkspaceProvider>
              <Routes>
                <Route path="/auth" element={<Address />} />
                <Route
                  path="*"
                  element={
                    <RequireAuth>
                      <Books />
                    </RequireAuth>
                  }
                />
              </Routes>
            </WorkspaceProvider>
          </AuthProvider>
        </BrowserRouter>
      </QueryClientProvider>,
    ),
  )
  await wait()
}

const page = () => document.body.textContent

/**
 * Looks up to 100 times, about 50 ms apart, and then lets `expect` fail with the text that is
 * really there.
 */
async function shows(text: string) {
  for (let tries = 0; tries < 100 && page() !== text; tries += 1) await wait()
  expect(page()).toBe(text)
}
const button = () => document.querySelector('button') as HTMLButtonElement

beforeEach(() => {
  vi.stubGlobal('matchMedia', () => ({ matches: false }))
  localStorage.clear()
  clearTokens()
  authStore.setState({ user: null, loading: true, isUnreachable: false, hasExpired: false })
})
afterEach(() => act(() => root.unmount()))

test('a visitor is led to sign in, and back to the whole address afterwards', async () => {
  serve(service)
  await open('/journal-entries?id=7#lines')
  await shows(`/auth?redirect=${encodeURIComponent('/journal-entries?id=7#lines')}`)
})

test('a switch shows the other company’s data everywhere, and asks for nothing twice', async () => {
  void saveTokens(accessToken('ann'), 'r1')
  const sent = serve(service)
  await open('/accounts')
  await shows('a|账户 a|账户 a|')
  // Forgets the requests of the start, so that only those caused by the switch are counted.
  sent.length = 0
  act(() => button().click())
  // Checked before any answer can arrive: the very first render after the switch must hold nothing
  // of company a.
  expect(page()).toBe('b|||')
  await shows('b|账户 b|账户 b|')
  expect(sent.filter(({ path }) => path === '/api/accounts')).toHaveLength(1)
})

test('an ended session leads to the sign-in page with reason and way back in one address', async () => {
  void saveTokens(accessToken('ann'), 'r1')
  serve(service)
  await open('/accounts?page=2')
  act(endSession)
  await shows(`/auth?reason=session-expired&redirect=${encodeURIComponent('/accounts?page=2')}`)
})

test('a page with unsaved work waits for its user to sign in again in another window, and for nobody else', async () => {
  void saveTokens(accessToken('ann'), 'r1')
  serve(service)
  await open('/accounts')
  // A lone `dblclick` event sets the typed text without the clicks that would switch the company.
  act(() => void button().dispatchEvent(new MouseEvent('dblclick', { bubbles: true })))
  keepPageWhile(() => true)
  // Browsers fire `storage` only in the other windows, not in the one that wrote, so the event is
  // dispatched by hand after both tokens are in place.
  const signInElsewhere = async (user: string) => {
    localStorage.setItem('zelm_refresh_token', 'r2')
    localStorage.setItem('zelm_access_token', accessToken(user, 2))
    await act(async () => void window.dispatchEvent(new Event('storage')))
    await wait()
  }
  act(endSession)
  await shows('a|账户 a|账户 a|摘要')
  await signInElsewhere('ann')
  await shows('a|账户 a|账户 a|摘要')
  expect(authStore.getState().isInterrupted).toBe(false)

  act(endSession)
  serve({
    ...service,
    'GET /api/auth/profile': () => json({ id: 'bob', terms_accepted_version: CURRENT_TERMS_VERSION }),
  })
  // The fourth field comes back empty: another user gets a fresh page, without the text that ann
  // typed.
  await signInElsewhere('bob')
  await shows('a|账户 a|账户 a|')
  keepPageWhile(() => false)
})

// Both ways must lead to the same retry: the button of the failure page, which is the only one
// shown then, and the browser's `online` event.
test.each([
  ['whoever presses', () => button().click()],
  ['the network', () => void window.dispatchEvent(new Event('online'))],
])('a service that is down keeps the user’s place until %s tries again', async (_, tryAgain) => {
  void saveTokens(accessToken('ann'), 'r1')
  serve({ ...service, 'GET /api/workspaces': () => json({}, 403) })
  await open('/accounts')
  await vi.waitFor(async () => {
    await wait()
    expect(page()).toContain('暂时无法连接服务')
  })
  serve(service)
  act(tryAgain)
  await shows('a|账户 a|账户 a|')
})
