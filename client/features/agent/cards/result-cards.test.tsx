// @vitest-environment jsdom
import { screen, within } from '@testing-library/react'
import { beforeEach, expect, it } from 'vitest'
import { storeWorkspaceId } from '#client/core/company/current-id.ts'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { serve } from '#client/core/testing/service.ts'
import { providePages } from '#client/shell/pages.ts'
import type { AgentMessage } from '#domain/agent/conversations/records.ts'
import { applyDraftFromReply } from '../state/drafts.ts'
import { openFor, setAgentState, useAgentState } from '../state/state.ts'
import { ResultCards } from './result-cards.tsx'

const answer = (more: Partial<AgentMessage> = {}): AgentMessage => ({
  role: 'assistant',
  content: '请补充：原始凭证张数。',
  module: 'bookkeeping',
  timestamp: '',
  run_id: 'r1',
  ...more,
})

const lines = [
  { account_code: '5602', account_name: '管理费用', debit_amount: 0.1, credit_amount: 0 },
  { account_code: '5601', account_name: '销售费用', debit_amount: 0.2, credit_amount: 0 },
  { account_code: '1001', account_name: '库存现金', debit_amount: 0, credit_amount: 0.3 },
]

const draft = (more: Partial<AgentMessage> = {}): AgentMessage =>
  answer({
    draft_session_id: 'd',
    draft_entry_id: 'a',
    voucher: { entryDate: '2026-12-24', description: '购买办公用品' },
    entries: lines,
    pending_slots: ['attachment_count'],
    ...more,
  })

/** As the page shows them: each message of the conversation with its cards. */
const Conversation = () =>
  useAgentState((state) => state.messages).map((message) => (
    <ResultCards key={`${message.run_id} ${message.role}`} message={message} />
  ))

function open(...messages: AgentMessage[]) {
  setAgentState({ messages })
  for (const { run_id } of messages) applyDraftFromReply(run_id ?? '')
  return openScreen(<Conversation />, ['ai:use', 'invoices:create'])
}

beforeEach(() => {
  sessionStorage.clear()
  storeWorkspaceId('w1')
  openFor({ person: 'u:w1', workspaceId: 'w1', siteKey: 'cn' })
  const page = { Page: () => null, load: async () => undefined }
  providePages({ '/journal-entries': page, '/invoices/new': page })
})

/** The answer is a long time coming. */
const asked = () => serve({ 'POST /api/agent/chat/stream': () => new Promise<Response>(() => undefined) })

it('asks for what a draft lacks, once', async () => {
  const sent = asked()
  const { user } = open(draft())
  const card = screen.getByRole('group', { name: '凭证草稿' })
  for (const text of ['3 条分录，借贷平衡', '另有 1 条分录', '保存前请补充：原始凭证张数']) {
    expect(card.textContent).toContain(text)
  }
  expect(screen.queryByRole('form', { name: '补充记账信息' })).toBeNull()
  await user.type(within(card).getByRole('textbox', { name: '原始凭证张数' }), '0')
  await user.dblClick(within(card).getByRole('button', { name: '重新校验' }))
  const questions = sent.flatMap(({ body }) => (body as { question?: string })?.question ?? [])
  expect(questions).toEqual([
    '请基于上一份凭证草稿补全并重新生成可确认方案。凭证日期：2026-12-24；业务摘要：购买办公用品；原始凭证张数：0。未提供的信息请继续明确追问，不要使用默认值。',
  ])
})
