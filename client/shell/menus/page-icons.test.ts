/*
 * Checks that an address gets the icon of the menu entry whose query it meets, and otherwise the
 * one of its page.
 */
import { expect, test } from 'vitest'
import { iconOfAddress } from './page-icons.ts'

test.each([
  ['/reconciliation', 'bank'],
  ['/reconciliation?context=hk', 'currency-circle-dollar'],
  ['/related-party-compliance?section=partners&context=cross-border', 'handshake'],
  ['/invoices/123', 'invoice'],
  ['/trial-balance', 'percent'],
  ['/settings/workspace/members', 'gear'],
  ['/nowhere', 'file-text'],
])('%s has the icon %s', (path, icon) => expect(iconOfAddress(path)).toBe(icon))
