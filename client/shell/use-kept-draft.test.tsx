/*
 * Checks how long a draft lives: a form opened later finds it under the same scope, and it goes
 * when dropped or when its tab is closed by someone signed in. Each `open` adds a tab to the real
 * store and mounts the hook inside it.
 */
import { renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { beforeEach, expect, it } from 'vitest'
import { authStore } from '#client/core/auth/session.ts'
import { draftAddresses, forgetDrafts } from '#client/core/kept-drafts.ts'
import { setWorkspaceScope } from '#client/core/workspace/scope.ts'
import { TabContextProvider } from './tabs/tab-context.ts'
import { useTabStore } from './tabs/tab-store.ts'
import { useKeptDraft } from './use-kept-draft.ts'

const address = '/journal-entries/new'
const read = (content: unknown) => (typeof content === 'string' ? content : undefined)

beforeEach(() => {
  forgetDrafts()
  // With `user` null, a closed tab would count as an ended session and its draft would stay.
  authStore.setState({ user: { id: 'ann', email: 'ann@example.com' } as never })
  setWorkspaceScope('ann:w1')
})

function open() {
  const tabId = useTabStore.getState().openTab({ title: '新建凭证', type: 'vouchers', path: address })
  const wrapper = ({ children }: { children: ReactNode }) => (
    <TabContextProvider value={{ tabId }}>{children}</TabContextProvider>
  )
  return { tabId, ...renderHook(() => useKeptDraft({ address, read }), { wrapper }) }
}

it('finds a draft with its key after the page has ended, for its own person and company alone', () => {
  const first = open()
  first.result.current.keep('车票')
  expect(open().result.current).toMatchObject({ found: '车票', key: first.result.current.key })
  // The hook reads its scope once, on mounting: only forms opened from here on belong to `ann:w2`.
  setWorkspaceScope('ann:w2')
  expect(open().result.current.found).toBeUndefined()
  setWorkspaceScope('ann:w1')
  open().result.current.drop()
  expect(open().result.current.found).toBeUndefined()
})

it.each([
  ['a closed tab', false, () => undefined],
  ['an ended session', true, () => authStore.setState({ user: null })],
])('after %s the draft is there: %s', (_, isKept, end) => {
  const { tabId, result, unmount } = open()
  result.current.keep('车票')
  end()
  // Closed before unmounting, because the hook's cleanup looks for the tab in the store to decide
  // about the draft.
  useTabStore.getState().closeTab(tabId)
  unmount()
  expect(draftAddresses('ann:w1')).toEqual(isKept ? [address] : [])
  forgetDrafts()
  expect(draftAddresses('ann:w1')).toEqual([])
})
