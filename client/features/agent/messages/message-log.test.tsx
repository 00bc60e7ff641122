// @vitest-environment jsdom
import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'
import { expect, it, vi } from 'vitest'
import '#client/core/testing/browser.ts'
import type { AgentMessage } from '#domain/agent/conversations/records.ts'
import { Messages } from '../panel/messages.tsx'
import { setAgentState } from '../state/state.ts'

const messages = Array.from({ length: 100 }, (_, place): AgentMessage => {
  const role = place % 2 === 0 ? 'user' : 'assistant'
  return { role, content: `第${place}条`, module: 'general', timestamp: '', run_id: `${place >> 1}` }
})

it('shows the newest messages of a long conversation first, and all of them soon after', async () => {
  setAgentState({ messages })
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  flushSync(() => root.render(<Messages />))
  const shown = () => document.body.textContent?.match(/第\d+条/g) ?? []
  expect(shown().at(-1)).toBe('第99条')
  expect(shown().length).toBeLessThan(50)
  await vi.waitFor(() => expect(shown()).toHaveLength(100), 10_000)
  expect(shown()[0]).toBe('第0条')
  root.unmount()
})
