import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { lazyPart } from './lazy-part.tsx'

afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

it('draws what was fetched while nobody waited without a pause', async () => {
  vi.useFakeTimers()
  const load = vi.fn(async () => () => <p>明细</p>)
  const Part = lazyPart(load)
  await vi.advanceTimersByTimeAsync(5000)
  render(<Part />)
  expect(screen.getByText('明细')).toBeTruthy()
  expect(load).toHaveBeenCalledOnce()
})

const Details = (_: { open: boolean; onOpenChange: (isOpen: boolean) => void }) => <p>明细</p>

it('closes what could not be fetched, and tries anew when it is opened again', async () => {
  const load = vi.fn(async () => Details).mockRejectedValueOnce(new Error('offline'))
  const Part = lazyPart(load)
  const change = vi.fn()
  const { rerender } = render(<Part open onOpenChange={change} />)
  await vi.waitFor(() => expect(change).toHaveBeenCalledExactlyOnceWith(false))
  rerender(<Part open={false} onOpenChange={change} />)
  expect(load).toHaveBeenCalledOnce()
  rerender(<Part open onOpenChange={change} />)
  expect(await screen.findByText('明细')).toBeTruthy()
})
