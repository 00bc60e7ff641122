/*
 * Checks when the leave dialog asks and what its two buttons answer. The confirm functions and the
 * mounted dialog meet in a shared store, so the dialog has to be rendered before a question is
 * put.
 */
import { render, screen } from '@testing-library/react'
import { userEvent } from '@testing-library/user-event'
import { beforeEach, expect, test } from 'vitest'
import { writeDraft } from '#client/core/kept-drafts.ts'
import LeaveWorkDialog, { confirmLeavingTabs, confirmSigningOut } from './leave-work.tsx'

// The hook returns unmount, which Vitest runs as the cleanup after each test.
beforeEach(() => render(<LeaveWorkDialog />).unmount)

test('a sign-out asks about drafts whose page has ended, another company leaves them where they are', async () => {
  expect(await confirmSigningOut()).toBe(true)
  writeDraft('person:company', '/journal-entries/new', { content: {}, key: 'key' })
  expect(await confirmLeavingTabs()).toBe(true)
  // Not awaited yet: the promise settles only after a button has been pressed.
  const answer = confirmSigningOut()
  expect(await screen.findByText(/「新建凭证」/)).toBeTruthy()
  await userEvent.click(screen.getByRole('button', { name: '继续编辑' }))
  expect(await answer).toBe(false)
})

test('a sign-out asks about what is typed in another window, which goes with it', async () => {
  const held = [{ name: 'zelm-unsaved-work' }]
  // Stands in for the Web Locks API, with a lock held as if by another window.
  Object.assign(navigator, { locks: { query: async () => ({ held }), request: async () => undefined } })
  const answer = confirmSigningOut()
  expect(await screen.findByText(/其他窗口/)).toBeTruthy()
  await userEvent.click(screen.getByRole('button', { name: '放弃更改' }))
  expect(await answer).toBe(true)
})
