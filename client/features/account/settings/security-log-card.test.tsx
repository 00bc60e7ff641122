/*
 * Checks that the security log marks a refused attempt and leaves a successful one unmarked.
 */
import { screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { SecurityLogCard } from './security-log-card.tsx'

test('an attempt that was refused isn’t told as done', async () => {
  // Shared by both events, so that they differ only in id and is_refused.
  const event = { created_at: '2026-12-24T01:00:00Z', action: 'change_password', ip_address: '10.0.0.1' }
  const events = [
    { ...event, id: 'e2', is_refused: false },
    { ...event, id: 'e1', is_refused: true },
  ]
  serve({ 'GET /api/auth/profile/security-events': () => json(events) })
  openScreen(<SecurityLogCard />)
  const rows = await screen.findAllByRole('row', { name: /修改密码/ })
  // The rows follow the order served: e2 went through, e1 was refused, hence false before true.
  expect(rows.map(({ textContent }) => textContent?.includes('已拒绝'))).toEqual([false, true])
})
