/*
 * Checks the move from older storage keys to the present ones, and the fallback to page memory
 * when the browser refuses a write.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { migrateLegacyStorage, readStored, removeStored, writeStored } from './storage.ts'

beforeEach(() => {
  localStorage.clear()
})

const tokens = '{"access_token":"a","refresh_token":"r"}'

// In the second case the present access token `b` wins, and the old record's `r` is not paired
// with it.
test.each([
  {
    before: { workspace_id: 'w1', zelmora_auth_tokens: tokens },
    after: { zelm_workspace_id: 'w1', zelm_access_token: 'a', zelm_refresh_token: 'r' },
  },
  {
    before: {
      current_workspace_id: 'old',
      zelm_workspace_id: 'new',
      zelmora_auth_tokens: tokens,
      zelm_access_token: 'b',
    },
    after: { zelm_workspace_id: 'new', zelm_access_token: 'b' },
  },
  { before: { zelmora_auth_tokens: 'no JSON' }, after: {} },
])('older builds leave $after', ({ before, after }) => {
  for (const [key, value] of Object.entries(before)) localStorage.setItem(key, value)
  migrateLegacyStorage()
  // Comparing the whole storage also proves that the old keys are gone, even after unreadable
  // JSON.
  expect({ ...localStorage }).toEqual(after)
})

test('a full or forbidden storage keeps values for the page', () => {
  localStorage.setItem('key', 'old')
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  expect(writeStored('key', 'new')).toBe(false)
  expect(readStored('key')).toBe('new')
  full.mockRestore()
  removeStored('key')
  // Null shows that both copies went; dropping only the page's would bring `old` back.
  expect(readStored('key')).toBeNull()
})
