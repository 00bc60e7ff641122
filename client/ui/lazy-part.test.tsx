// @vitest-environment jsdom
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

it('fetches anew after a failure', async () => {
  const load = vi.fn(async () => () => <p>明细</p>).mockRejectedValueOnce(new Error('offline'))
  const Part = lazyPart(load)
  const { rerender } = render(<Part />)
  await vi.waitFor(() => expect(load).toHaveBeenCalledOnce())
  await vi.waitFor(() => {
    rerender(<Part />)
    expect(screen.getByText('明细')).toBeTruthy()
  })
})
