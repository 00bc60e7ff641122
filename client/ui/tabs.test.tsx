import { act, cleanup, render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { afterEach, expect, it, vi } from 'vitest'
import { Tabs, TabsList, TabsTrigger } from './tabs.tsx'

afterEach(cleanup)

it('opens a tab by a press or a key, not because the focus comes back to it', async () => {
  const open = vi.fn()
  render(
    <Tabs value="a" onValueChange={open}>
      <TabsList>
        <TabsTrigger value="a">甲</TabsTrigger>
        <TabsTrigger value="b">乙</TabsTrigger>
      </TabsList>
    </Tabs>,
  )
  const user = userEvent.setup()
  const tab = screen.getByRole('tab', { name: '乙' })
  act(() => tab.focus())
  expect(open).not.toHaveBeenCalled()
  await user.keyboard('{Enter}')
  await user.click(tab)
  expect(open.mock.calls).toEqual([['b'], ['b']])
})
