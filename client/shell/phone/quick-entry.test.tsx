import { act, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { MobileQuickEntry } from './quick-entry.tsx'

it.each(['gesture', 'key'])('folds up by %s, which would leave the page otherwise', async (way) => {
  const watching = new Set<EventTarget>()
  vi.stubGlobal(
    'CloseWatcher',
    class extends EventTarget {
      constructor() {
        super()
        watching.add(this)
      }
      destroy() {
        watching.delete(this)
      }
    },
  )
  const { user } = openScreen(<MobileQuickEntry />, ['entries:edit'])
  await user.click(screen.getByRole('button', { name: '快速记账' }))
  screen.getByRole('button', { name: '新建凭证' })
  if (way === 'key') await user.keyboard('{Escape}')
  else act(() => [...watching].map((watcher) => watcher.dispatchEvent(new Event('close'))))
  expect(screen.queryByRole('button', { name: '新建凭证' })).toBeNull()
  expect(watching.size).toBe(0)
})
