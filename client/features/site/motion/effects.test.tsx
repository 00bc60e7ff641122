/*
 * Tests the counter and the magnetic box on fake timers, which also drive the animation frames. A
 * stubbed `IntersectionObserver` hands its callback to `comeIntoSight`, so each test decides when
 * the element is seen.
 */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { AnimatedCounter } from './animated-counter.tsx'
import { MagneticHover } from './magnetic-hover.tsx'

let comeIntoSight = () => {}
beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(tell: (entries: { isIntersecting: boolean }[]) => void) {
        comeIntoSight = () => tell([{ isIntersecting: true }])
      }
      observe() {}
      disconnect() {}
    },
  )
})
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

const pass = (milliseconds: number) => act(() => vi.advanceTimersByTime(milliseconds))

// Each row holds the target, the text at the start, a pattern for one second, and the end. One
// second is half the count, where 0.875 of the figure is reached: 80 gives 70, and 5 gives 4.375,
// shown as 4.
it.each([
  ['80%', '0%', /^[67]\d%$/, '80%'],
  ['99.9%', '0%', /^[89]\d%$/, '99.9%'],
  ['5 分钟', '0 分钟', /^4 分钟$/, '5 分钟'],
  ['24/7', '24/7', /^24\/7$/, '24/7'],
  ['SAP', 'SAP', /^SAP$/, 'SAP'],
  ['1,200+', '0', /^1\d{3}$/, '1,200+'],
])('counts up to %s', (target, first, midway, last) => {
  const { container } = render(<AnimatedCounter target={target} />)
  expect(container.textContent).toBe('0')
  comeIntoSight()
  expect(container.textContent).toBe(first)
  pass(1000)
  expect(container.textContent).toMatch(midway)
  pass(1100)
  expect(container.textContent).toBe(last)
})

it('draws a button toward the pointer, and lets it go again', () => {
  render(
    <MagneticHover strength={0.2}>
      <button type="button">开始</button>
    </MagneticHover>,
  )
  const moved = screen.getByRole('button').parentElement
  const still = moved?.parentElement
  if (!moved || !still) throw new Error('the button stands in two boxes')
  // A fixed box with its centre at 50, 20. The pointer at 90, 10 is 40 and -10 away, which at
  // strength 0.2 gives the 8px and -2px below.
  still.getBoundingClientRect = () => new DOMRect(0, 0, 100, 40)
  const point = (type: string, pointerType: string) => {
    const event = new MouseEvent(type, { bubbles: true, clientX: 90, clientY: 10 })
    fireEvent(still, Object.assign(event, { pointerType }))
    // Long enough for the springs to come to rest, when they land exactly on their aim.
    pass(3000)
    return moved.style.translate
  }
  expect(point('pointermove', 'touch')).toBe('')
  expect(point('pointermove', 'mouse')).toBe('8px -2px')
  expect(point('pointerleave', 'mouse')).toBe('0px 0px')
})
