// @vitest-environment jsdom
import { render, screen } from '@testing-library/react'
import { userEvent } from '@testing-library/user-event'
import { expect, test } from 'vitest'
import { writeDraft } from '#client/core/kept-drafts.ts'
import LeaveWorkDialog, { confirmLeavingTabs, confirmSigningOut } from './leave-work.tsx'

test('a sign-out asks about drafts whose page has ended, another company leaves them where they are', async () => {
  render(<LeaveWorkDialog />)
  expect(await confirmSigningOut()).toBe(true)
  writeDraft('person:company', '/journal-entries/new', { content: {}, key: 'key' })
  expect(await confirmLeavingTabs()).toBe(true)
  const answer = confirmSigningOut()
  expect(await screen.findByText(/「新建凭证」/)).toBeTruthy()
  await userEvent.click(screen.getByRole('button', { name: '继续编辑' }))
  expect(await answer).toBe(false)
})
