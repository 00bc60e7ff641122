/*
 * Mounts the bell, the pinned announcement and a location readout on a stubbed service, then
 * checks the requests sent and the place reached. A test calls open first, which signs in, renders
 * and opens the panel; press then acts on buttons by their name. The variables root, sent and
 * announcements are shared by the tests, so announcements has to be filled before open, and the
 * cleanup after each test matters.
 */
import { QueryClientProvider } from '@tanstack/react-query'
import { act } from 'react'
import { createRoot, type Root } from 'react-dom/client'
import { MemoryRouter, useLocation } from 'react-router'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { AuthProvider } from '#client/core/auth/auth-provider.tsx'
import { queryClient } from '#client/core/cache/client.ts'
import { saveTokens } from '#client/core/request/tokens.ts'
import { accessToken, json, pathsOf, type SentRequest, serve } from '#client/core/testing/service.ts'
import { SidebarProvider } from '#client/ui/sidebar.tsx'
import type { AppNotification } from '#domain/notifications/notification.ts'
import { lazyPage } from '../lazy-page.ts'
import { providePages } from '../pages.ts'
import { NotificationBell } from './notification-bell.tsx'
import { PinnedAnnouncement } from './pinned-announcement.tsx'
import { timeAgoLabel } from './time-ago.ts'

// React warns about act calls unless this flag says that the environment supports them.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })
// The one page registered here. The tests for a missing screen rely on other paths having none.
providePages({ '/journal-entries': lazyPage(async () => ({ default: () => null })) })

/**
 * An unread entry whose metadata names its own id, so that a press can be traced to the state
 * openEntryId.
 */
const entry = (id: string, more: Partial<AppNotification> = {}): AppNotification => ({
  id,
  type: 'journal_entry_approved',
  title: `凭证 ${id}`,
  created_at: '2026-12-23T00:00:00Z',
  is_read: false,
  metadata: { entry_id: id },
  ...more,
})
/**
 * Members a and c are unread and b is read, which agrees with unread_count 2. Without metadata the
 * group names no record, so its route carries no state.
 */
const group = entry('group', {
  is_group: true,
  group_count: 3,
  unread_count: 2,
  details: [entry('a'), entry('b', { is_read: true }), entry('c')],
  notification_ids: ['a', 'b', 'c'],
  metadata: undefined,
})

/**
 * Prints path and state as one string: "/journal-entriesnull" means the page was reached with no
 * state.
 */
const Place = () => {
  const { pathname, state } = useLocation()
  return <output>{pathname + JSON.stringify(state)}</output>
}
let root: Root
/**
 * Read when the request is answered, not when the service is set up.
 */
let announcements: object[] = []
let sent: SentRequest[]
/**
 * Retries the check until it passes. The empty act before it lets React apply what pending
 * promises have brought, so the check sees the current screen.
 */
const soon = (check: () => void) =>
  vi.waitFor(async () => {
    await act(async () => undefined)
    check()
  })

/**
 * An undefined list makes the service answer 400, while an empty one is a good answer with nothing
 * in it. Of the stored closed ids, "long gone" matches no announcement used here.
 */
async function open(list: AppNotification[] | undefined, count: number) {
  sent = serve({
    'GET /api/auth/profile': () => json({ id: 'ann' }),
    'GET /api/auth/profile/preferences': () => json({ preferences: {} }),
    'GET /api/notifications': () => (list ? json({ notifications: list }) : json({ message: '不行' }, 400)),
    'GET /api/notifications/unread-count': () => json({ count }),
    'GET /api/announcements': () => json({ announcements }),
    'GET /api/auth/profile/settings': () => json({ ids: ['closed', 'long gone'] }),
    'POST /api/auth/profile/settings': () => json({}),
    ...Object.fromEntries(
      ['read-all', 'read-batch', 'a/read', 'x/read'].map((path) => [
        `PATCH /api/notifications/${path}`,
        () => json({}),
      ]),
    ),
  })
  await saveTokens(accessToken('ann'))
  root = createRoot(document.body.appendChild(document.createElement('div')))
  act(() =>
    root.render(
      <QueryClientProvider client={queryClient}>
        <MemoryRouter>
          <AuthProvider>
            <SidebarProvider>
              <NotificationBell />
              <PinnedAnnouncement />
              <Place />
            </SidebarProvider>
          </AuthProvider>
        </MemoryRouter>
      </QueryClientProvider>,
    ),
  )
  // The count query stays disabled until a user id is known, so this request shows that the
  // sign-in has reached the bell.
  await soon(() => expect(sent.some(({ path }) => path.startsWith('/api/notifications/unread'))).toBe(true))
  press(/^通知/)
  // Any of the three outcomes will do: entries, an empty panel or a failure. The tests then start
  // from a settled panel.
  await soon(() => expect(document.querySelector('[role=dialog]')?.textContent).toMatch(/凭证|暂无通知|失败/))
}

const buttons = () => [...document.querySelectorAll('button')]
/**
 * An aria-label wins over the text, as it does for a screen reader, so icon buttons can be found
 * too.
 */
const nameOf = (button: Element) => button.getAttribute('aria-label') ?? button.textContent ?? ''
/**
 * Takes the first match in document order. A miss throws with the names present, which tells more
 * than a click on undefined.
 */
function press(name: RegExp) {
  const button = buttons().find((one) => name.test(nameOf(one)))
  if (!button) throw new Error(`no button ${name} among ${buttons().map(nameOf).join()}`)
  act(() => button.click())
}
/**
 * Marking as read is the one thing sent by PATCH in these tests, so the method is enough to pick
 * it out.
 */
const marks = () => sent.filter(({ method }) => method === 'PATCH')

beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => undefined))
// The tree is unmounted before the cache is cleared, so no mounted query is left watching it. The
// query client is shared, and without the clearing one test's answers would show up in the next.
afterEach(() => {
  announcements = []
  act(() => root.unmount())
  queryClient.clear()
  document.body.replaceChildren()
})

// The list is empty in all three cases, so the badge and the button that marks everything must
// follow the separate count. Up to 99 the number is shown as it is; 100 becomes 99+.
it.each([
  [0, null],
  [99, '99'],
  [100, '99+'],
])('with %i unread the badge says %s', async (count, text) => {
  await open([], count)
  await soon(() => expect(document.querySelector('[data-sidebar=menu-badge]')?.textContent ?? null).toBe(text))
  expect(buttons().some((button) => nameOf(button) === '全部已读')).toBe(count > 0)
  expect(document.body.textContent).toContain('暂无通知')
})

it('marks what is unread in a group, and opens the screen', async () => {
  await open([group], 2)
  press(/凭证 group/)
  // One batch request carries a and c; b is left out because it was already read.
  await soon(() =>
    expect(marks()[0]).toMatchObject({ path: '/api/notifications/read-batch', body: { ids: ['a', 'c'] } }),
  )
  expect(document.querySelector('output')?.textContent).toBe('/journal-entriesnull')
})

it('opens a group, and one of its members with the record that it names', async () => {
  await open([group], 2)
  press(/展开明细/)
  // The pattern cannot hit the group's own row, whose title is 凭证 group, so this presses the
  // member that the unfolding has just revealed.
  press(/凭证 a/)
  await soon(() => expect(pathsOf(marks())).toEqual(['PATCH /api/notifications/a/read']))
  expect(document.querySelector('output')?.textContent).toBe('/journal-entries{"openEntryId":"a"}')
})

// No page is registered for this type's route. The entry is still marked as read, but the location
// stays at the root.
it('leads nowhere when the screen does not exist', async () => {
  await open([entry('x', { type: 'period_closed' })], 1)
  press(/凭证 x/)
  await soon(() => expect(pathsOf(marks())).toEqual(['PATCH /api/notifications/x/read']))
  expect(document.querySelector('output')?.textContent).toBe('/null')
})

// The row pressed is x, but the dialog must show the texts of its members a and b, in that order,
// without leaving the page.
it('opens the whole text of an announcement, or of all that came together', async () => {
  const news = (id: string) => entry(id, { type: 'announcement', content: `全文 ${id}`, metadata: {} })
  const details = [news('a'), news('b')]
  await open([{ ...news('x'), is_group: true, group_count: 2, details, notification_ids: ['a', 'b'] }], 1)
  press(/凭证 x/)
  await soon(() => expect(document.querySelector('[role=dialog]')?.textContent).toMatch(/全文 a.*全文 b/))
  expect(document.querySelector('output')?.textContent).toBe('/null')
})

it('keeps a pinned announcement above the pages until its reader closes it', async () => {
  const pinned = (id: string) => ({
    id,
    title: `公告 ${id}`,
    content: '全文',
    is_pinned: true,
    created_at: '2026-12-23',
  })
  // One of three qualifies: "closed" is among the stored ids and "plain" is not pinned, which
  // leaves "new".
  announcements = [pinned('closed'), pinned('new'), { ...pinned('plain'), is_pinned: false }]
  await open([], 0)
  const line = () => document.querySelector('aside')?.textContent
  await soon(() => expect(line()).toBe('公告 new全文'))
  press(/^关闭公告$/)
  await soon(() => expect(line()).toBeUndefined())
  // The saved list is the old one plus "new", without "long gone", so ids whose announcement no
  // longer exists do not pile up.
  expect(sent.find(({ method }) => method === 'POST')?.body).toEqual({
    type: 'closed_announcements',
    settings: { ids: ['closed', 'new'] },
  })
})

it('offers another try instead of calling a failure empty', async () => {
  await open(undefined, 1)
  expect(document.body.textContent).toContain('通知加载失败')
  // From here the list request succeeds, so the press on 重试 can bring the entry in.
  serve({ 'GET /api/notifications': () => json({ notifications: [entry('x')] }) })
  press(/重试/)
  await soon(() => expect(document.body.textContent).toContain('凭证 x'))
})

it.each([
  [-30, '不到1分钟前'],
  [-5 * 60, '5分钟前'],
  [-26 * 3600, '1天前'],
  [3 * 3600, '3小时后'],
  [Number.NaN, ''],
])('words %i seconds as %s', (seconds, text) => {
  // NaN stands for a timestamp that cannot be parsed and becomes the text "never", because
  // toISOString would throw on an invalid date.
  const moment = Number.isNaN(seconds) ? 'never' : new Date(seconds * 1000).toISOString()
  // With now set to 0 the seconds are plain offsets from the epoch, so no clock has to be faked.
  expect(timeAgoLabel(moment, 0)).toBe(text)
})
