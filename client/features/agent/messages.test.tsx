// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, it, vi } from 'vitest'
import '#client/core/testing/browser.ts'
import type { AgentMessage } from '#domain/agent/records.ts'
import { Messages } from './messages.tsx'
import { setAgentState } from './state.ts'

// React expects this flag on the global object wherever `act` is used, and warns without it.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true })

/**
 * Shifting the place right by one pairs each question with its answer: places 4 and 5 both get
 * run_id "2".
 */
const messages = Array.from({ length: 100 }, (_, place): AgentMessage => {
  const role = place % 2 === 0 ? 'user' : 'assistant'
  return { role, content: `第${place}条`, module: 'general', timestamp: '', run_id: `${place >> 1}` }
})

it('shows the newest messages of a long conversation first, and all of them soon after', async () => {
  setAgentState({ messages })
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  act(() => root.render(<Messages />))
  const shown = () => document.body.textContent?.match(/第\d+条/g) ?? []
  expect(shown().at(-1)).toBe('第99条')
  expect(shown().length).toBeLessThan(50)
  // Each attempt lets React finish pending work inside `act` before counting, so the older
  // messages can arrive between polls.
  await vi.waitFor(async () => {
    await act(async () => undefined)
    expect(shown()).toHaveLength(100)
  }, 10_000)
  // The oldest message must stand on top, so late arrivals may not be added at the end.
  expect(shown()[0]).toBe('第0条')
  act(() => root.unmount())
})
