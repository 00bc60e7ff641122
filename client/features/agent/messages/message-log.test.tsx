/*
 * Renders the conversation from the shared agent state and looks at what reaches the document. One
 * test follows a long conversation from its first partial render to the whole; the other checks
 * that an answer shows its legal basis and links to its result.
 */
import { screen } from '@testing-library/react'
import { flushSync } from 'react-dom'
import { createRoot } from 'react-dom/client'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { providePages } from '#client/shell/pages.ts'
import type { AgentMessage } from '#domain/agent/conversations/records.ts'
import { Messages } from '../panel/messages.tsx'
import { setAgentState } from '../state/state.ts'

/**
 * Even places are questions and odd ones answers, and each pair shares a run_id: 98 and 99 both
 * get "49".
 */
const messages = Array.from({ length: 100 }, (_, place): AgentMessage => {
  const role = place % 2 === 0 ? 'user' : 'assistant'
  return { role, content: `第${place}条`, module: 'general', timestamp: '', run_id: `${place >> 1}` }
})

it('shows the newest messages of a long conversation first, and all of them soon after', async () => {
  setAgentState({ messages })
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  // flushSync puts the first render into the document before the next lines read it, while the
  // older messages are still to come.
  flushSync(() => root.render(<Messages />))
  const shown = () => document.body.textContent?.match(/第\d+条/g) ?? []
  expect(shown().at(-1)).toBe('第99条')
  // A bound rather than an exact number, so the test doesn't depend on the size of the first
  // batch.
  expect(shown().length).toBeLessThan(50)
  await vi.waitFor(() => expect(shown()).toHaveLength(100), 10_000)
  expect(shown()[0]).toBe('第0条')
  // Takes the hundred messages out of the document before the next test looks at the screen.
  root.unmount()
})

it('shows on what an answer rests and where it leads, also beside a page', async () => {
  providePages({ '/agent': { Page: () => null, load: async () => undefined } })
  const sources = [{ id: 'k', title: '试用期', question: '试用期', legal_basis: '《劳动合同法》第十九条' }]
  const card = {
    kind: 'query_result' as const,
    id: 't',
    title: '2025 年度报税更正',
    summary: '载入底稿',
    href: '/agent?task=t',
  }
  const answer = { role: 'assistant' as const, content: '六个月', module: 'compliance_qa', timestamp: '', run_id: 'r' }
  setAgentState({ messages: [{ ...answer, sources, result_cards: [card] }] })
  openScreen(<Messages />)
  await screen.findByText('《劳动合同法》第十九条')
  // The whole href is compared, so the link must keep the query that names the task.
  expect(screen.getByRole('link', { name: '查看全部' }).getAttribute('href')).toBe(card.href)
})
