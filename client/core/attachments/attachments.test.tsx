/*
 * Tests how addresses of uploads are told apart, and how a link and a picture use the short-lived
 * address that the service returns. Each test starts with stored tokens, a workspace and a fresh
 * React root; `sent` holds the requests that the fake service received.
 */
import { act } from 'react'
import { createRoot, type Root } from 'react-dom/client'
import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest'
import { storeWorkspaceId } from '../company/current-id.ts'
import { saveTokens } from '../request/tokens.ts'
import { accessToken, json, type SentRequest, serve } from '../testing/service.ts'
import { isAvatarUploadUrl, isProtectedAttachmentUrl, resolveAttachmentUrl } from './address.ts'
import { AttachmentLink } from './attachment-link.tsx'
import { ProtectedImage } from './protected-image.tsx'

// React expects this flag wherever act() is used, and warns without it.
vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)

const opened = (name: string) => `https://api.example.com/uploads/${name}?signature=1`
let sent: SentRequest[]
let root: Root

beforeEach(() => {
  void saveTokens(accessToken('li'), 'refresh')
  storeWorkspaceId('acme')
  // Cuts off `/uploads/`, which is nine characters long: `/uploads/invoices/a.pdf` is answered
  // with the opened address of `invoices/a.pdf`.
  sent = serve({
    'POST /api/storage/access-url': ({ body }) => json({ url: opened((body as { url: string }).url.slice(9)) }),
  })
  root = createRoot(document.body)
})
afterEach(() => {
  act(() => root.unmount())
  vi.restoreAllMocks()
})

// The folder has to match as a whole: `documents` counts even with nothing behind it,
// `documents-old` doesn't. The same path on a foreign origin is neither kind, and so is an address
// that can't be parsed.
test.each([
  ['/uploads/invoices/a.pdf', 'protected'],
  [`${location.origin}/uploads/documents/a.pdf`, 'protected'],
  ['/uploads/documents', 'protected'],
  ['/uploads/documents-old/a.pdf', 'neither'],
  ['/uploads/avatars/a.webp', 'avatar'],
  ['https://elsewhere.example.com/uploads/invoices/a.pdf', 'neither'],
  ['/files/invoices/a.pdf', 'neither'],
  ['https://', 'neither'],
])('%s is %s', async (address, kind) => {
  expect([isProtectedAttachmentUrl(address), isAvatarUploadUrl(address)]).toEqual([
    kind === 'protected',
    kind === 'avatar',
  ])
  if (kind === 'avatar') expect(await resolveAttachmentUrl(address)).toBe(address)
  if (kind === 'neither') await expect(resolveAttachmentUrl(address)).rejects.toThrow('附件地址无效')
  // Avatars come back unchanged and foreign addresses are rejected before any call, so the service
  // hears of neither.
  if (kind !== 'protected') expect(sent).toEqual([])
})

describe('a link', () => {
  const click = () =>
    act(async () => {
      document.querySelector('a')?.click()
      await vi.waitFor(() => expect(sent).toHaveLength(1))
    })
  const show = () =>
    act(() =>
      root.render(
        <AttachmentLink href="/uploads/invoices/a.pdf" target="_blank">
          发票
        </AttachmentLink>,
      ),
    )

  it('leads a window that was opened by the click itself to the file', async () => {
    const replace = vi.fn()
    // The opener starts out as this window, so that the null expected below can only come from
    // openWindow.
    const tab = { opener: window, location: { replace }, close: vi.fn() }
    vi.spyOn(window, 'open').mockReturnValue(tab as unknown as Window)
    show()
    await click()
    await vi.waitFor(() => expect(replace).toHaveBeenCalledWith(opened('invoices/a.pdf')))
    expect(tab.opener).toBeNull()
  })

  it('closes the window again when the file may not be opened', async () => {
    const tab = { opener: window, close: vi.fn() }
    vi.spyOn(window, 'open').mockReturnValue(tab as unknown as Window)
    // `sent` has to be replaced along with the routes, since click() waits for a request in that
    // list.
    sent = serve({ 'POST /api/storage/access-url': () => json({ code: 'FORBIDDEN', message: '没有权限' }, 403) })
    show()
    await click()
    await vi.waitFor(() => expect(tab.close).toHaveBeenCalled())
  })
})

it('shows the picture that is wanted last, whichever answer comes first', async () => {
  // Holds each answer back until the test releases it by name, which lets the order of arrival be
  // chosen.
  const answers = new Map<string, () => void>()
  serve({
    'POST /api/storage/access-url': ({ body }) => {
      const name = (body as { url: string }).url.slice(9)
      return new Promise((resolve) => answers.set(name, () => resolve(json({ url: opened(name) }))))
    },
  })
  // Both pictures are drawn in the same root, so the second is a new `src` for the same component.
  // Waiting for each request makes sure that both are open at once.
  for (const name of ['invoices/1.png', 'invoices/2.png']) {
    act(() => root.render(<ProtectedImage src={`/uploads/${name}`} />))
    await vi.waitFor(() => expect(answers.has(name)).toBe(true))
  }
  const image = () => document.querySelector('img')?.src
  const arrive = (name: string) =>
    act(async () => {
      answers.get(name)?.()
      await new Promise((resolve) => setTimeout(resolve, 20))
    })
  await arrive('invoices/1.png')
  // The change of `src` has already marked the first request as unwanted, so its late answer draws
  // nothing.
  expect(image()).toBeUndefined()
  await arrive('invoices/2.png')
  expect(image()).toBe(opened('invoices/2.png'))
})
