/*
 * Drives the whole review tab through its three main paths: adjusting and confirming levels,
 * submitting a file, and deleting a review. The open helper sets up the answers, a real tab in the
 * store and the screen, and hands back the requests made, so that tests can check both what is
 * shown and what was sent.
 */
import { screen, waitFor, within } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { TabContextProvider } from '#client/shell/tabs/tab-context.ts'
import { useTabStore } from '#client/shell/tabs/tab-store.ts'
import type { ContractReview } from '#domain/legal/review/records.ts'
import { ContractReviewTab } from './contract-review-tab.tsx'

/**
 * Two clauses share the type "penalty", so a changed level can be told apart by its place in the
 * list and not by its type.
 */
const review: ContractReview = {
  id: 'r1',
  status: 'done',
  file_name: '采购合同.pdf',
  created_at: '2026-12-24T01:42:00Z',
  perspective: 'party_a',
  risk_count: 2,
  confirmed_at: null,
  can_decide: true,
  risk_items: [
    { clause_type: 'penalty', level: 'red', content: '每日1%', reason: '过高', suggestion: '下调', place: '第五条' },
    {
      clause_type: 'penalty',
      level: 'yellow',
      content: '一次性20%',
      reason: '偏高',
      suggestion: '删去',
      place: '第六条',
    },
    { clause_type: 'delivery', level: 'green', content: '按期交付。', reason: '', suggestion: '' },
  ],
  missing_clauses: [],
  suggestions: [],
  conversation_history: [],
}

/**
 * Answers passed in are spread last and so replace the usual ones of the same route. The tab is
 * opened in the store before the screen is drawn, since the component is given its id.
 */
const open = (answers: Parameters<typeof serve>[0] = {}) => {
  const sent = serve({
    'GET /api/contract-reviews': () => json({ reviews: [review], total: 1 }),
    'GET /api/contract-reviews/r1': () => json(review),
    'GET /api/contract-reviews/playbooks': () => json({ playbooks: [{ id: 'buying', name: '采购要点' }] }),
    ...answers,
  })
  const tabId = useTabStore.getState().openTab({ title: '合同审查', type: 'contract-review', path: '/legal' })
  const tab = (
    <TabContextProvider value={{ tabId }}>
      <ContractReviewTab />
    </TabContextProvider>
  )
  return { ...openScreen(tab, ['contracts:review']), sent, tabId }
}

it('sends the levels that people have changed, each for its own clause', async () => {
  const { user, sent } = open({ 'POST /api/contract-reviews/r1/confirm': () => json(review) })
  await user.click(await screen.findByRole('button', { name: /^采购合同.pdf/ }))
  // Looks the boxes up afresh for each choice, and the index counts the boxes of penalty clauses
  // alone.
  const choose = async (index: number, level: string) => {
    await user.click((await screen.findAllByRole('combobox', { name: '违约金的风险等级' }))[index] as HTMLElement)
    await user.click(await screen.findByRole('option', { name: level }))
  }
  // Two changes count as 2. Setting the first back to its original red takes it out again, so the
  // request carries just index 1, from yellow to green.
  await choose(1, '正常')
  await choose(0, '注意')
  expect(screen.getByText('已调整 2 项风险等级')).toBeTruthy()
  await choose(0, '高风险')
  await user.click(screen.getByRole('button', { name: '确认审查' }))
  await waitFor(() =>
    expect(sent.find(({ method }) => method === 'POST')?.body).toEqual({
      overrides: [{ index: 1, clause_type: 'penalty', original_level: 'yellow', new_level: 'green' }],
    }),
  )
})

it('submits a contract as it was wished, and shows its review', async () => {
  const { user, sent, tabId } = open({
    'POST /api/storage/upload': () => json({ url: '/uploads/documents/a.pdf' }),
    'POST /api/agent/chat': () => json({ answer: '', review_id: 'r1' }),
  })
  const chooser = screen.getByLabelText('选择合同文件')
  await user.click(screen.getByRole('radio', { name: '乙方立场' }))
  // Blanks alone are no wish: the expected body has no field for them, and a string of spaces
  // would make the comparison fail.
  await user.type(screen.getByRole('textbox', { name: '自定义关注点' }), '  ')
  // The upper-case ending checks that the file type is recognised whatever its case.
  await user.upload(chooser, new File(['x'], '合同.PDF'))
  const result = await screen.findByText('审查结果')
  // The heading bears the name from the review record and not that of the uploaded file.
  expect(within(result.closest('[data-ui=card]') as HTMLElement).getByText('— 采购合同.pdf')).toBeTruthy()
  expect(sent.find(({ path }) => path === '/api/agent/chat')?.body).toEqual({
    question: '请审查这份合同',
    module: 'contract_review',
    attachment_urls: ['/uploads/documents/a.pdf'],
    review_perspective: 'party_b',
    idempotency_key: expect.any(String),
  })
  await waitFor(() =>
    expect(useTabStore.getState().getTabById(tabId)?.state).toMatchObject({ opened: [{ reviewId: 'r1' }] }),
  )
})

it('closes a review with its deletion', async () => {
  const { user } = open({ 'DELETE /api/contract-reviews/r1': () => json({ success: true }) })
  await user.click(await screen.findByRole('button', { name: /^采购合同.pdf/ }))
  await screen.findByText('审查结果')
  await user.click(screen.getByRole('button', { name: /^删除采购合同/ }))
  await user.click(within(await screen.findByRole('alertdialog')).getByRole('button', { name: '删除' }))
  // The report has to leave the screen as well, not just its row in the history.
  await waitFor(() => expect(screen.queryByText('审查结果')).toBeNull())
})
