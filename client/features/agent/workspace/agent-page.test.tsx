/*
 * Shows the whole assistant page inside its runtime provider, with a stubbed service and a fixed
 * user. Each test opens it with a set of permissions, works through the sidebar and the message
 * box, and checks what is shown or which paths were requested. The conversation state lives
 * outside the components, so it has to be reset between tests.
 */
import { screen, waitFor, within } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import { setWorkspaceScope } from '#client/core/workspace/scope.ts'
import { startNewConversation } from '../conversations/chats.ts'
import { appendLocalTurn } from '../local/sessions.ts'
import { AgentRuntimeProvider } from '../runtime-provider.tsx'
import AgentPage from './agent-page.tsx'

vi.mock('#client/core/auth/auth-provider.tsx', () => ({ useAuth: () => ({ user: { id: 'u' } }) }))

// Unmounting the page doesn't clear the module-level store, so a conversation left open would
// greet the next test.
afterEach(startNewConversation)

const page = (...names: string[]) =>
  json({ items: names.map((id) => ({ id, sessionName: id })), pagination: { has_more: false, next_cursor: null } })
const folders = [
  { id: 'f1', name: '税务', sessionCount: 1 },
  { id: 'f2', name: '空', sessionCount: 0 },
]

/**
 * With areFoldersDown the folder request fails with 400, which leaves the sidebar without any
 * folder to sort by.
 */
function open(permissions: string[], areFoldersDown = false) {
  setWorkspaceScope('u:w1')
  const sent = serve({
    'GET /api/agent/preferences': () => json({ preferences: { streaming_enabled: true } }),
    'GET /api/agent/session-folders': () =>
      areFoldersDown ? json({ code: 'NO', message: '不可用' }, 400) : json({ folders, unfiled_count: 1 }),
    'GET /api/agent/sessions': ({ path }) => {
      // Only f1 and none are told apart; a request for f2 would get both conversations, which is
      // why the first test checks that none is sent.
      if (path.includes('folder_id=f1')) return page('年报')
      return path.includes('folder_id=none') ? page('散') : page('年报', '散')
    },
    'POST /api/agent/sessions': () => json({ session: { id: 's', chatId: 'c' } }),
    'GET /api/agent/sessions/s': () =>
      json({ session: { id: 's', chatId: 'c', chats: [], messagesHistory: [], pending_runs: [] } }),
  })
  const view = openScreen(
    <AgentRuntimeProvider>
      <AgentPage />
    </AgentRuntimeProvider>,
    permissions,
  )
  return { ...view, sent }
}
const inList = () => within(screen.getByRole('complementary', { name: 'AI 助手' }))

it('lets people who may only look see all conversations, and offers them nothing that would be refused', async () => {
  const { sent } = open(['ai:view', 'contracts:view'])
  await inList().findByRole('button', { name: '年报' })
  const buttons = inList().getAllByRole('button')
  // The order counts too. Folder buttons have no label of their own, so name and count run
  // together, as in '税务1'. Without ai:use there is no '新会话' among them.
  expect(buttons.map((button) => button.getAttribute('aria-label') ?? button.textContent)).toEqual([
    '折叠侧边栏',
    '搜索会话',
    '视图选项',
    '税务1',
    '年报',
    '空0',
    '未分类1',
    '散',
  ])
  // A sessionCount of 0 is enough to show the folder as empty without asking for its contents.
  expect(pathsOf(sent).filter((path) => path.includes('folder_id=f2'))).toEqual([])
  expect(screen.queryByRole('textbox')).toBeNull()
})

it('leads through all conversations by the arrows, and shows them all while the folders are unknown', async () => {
  const { user } = open(['ai:view', 'ai:use'], true)
  const first = await inList().findByRole('button', { name: '年报' })
  const unfiled = inList().getByRole('region', { name: '未分类' })
  const last = within(unfiled).getByRole('button', { name: '散' })
  // Focus starts on the first conversation, so ArrowUp has to wrap round to the last and ArrowDown
  // back again.
  first.focus()
  await user.keyboard('{ArrowUp}')
  expect(document.activeElement).toBe(last)
  await user.keyboard('{ArrowDown}')
  expect(document.activeElement).toBe(first)
})

it('opens a conversation of which only this machine knows', async () => {
  const scope = { userId: 'u', workspaceId: 'w1' }
  // Written before the page opens, and under the same user and workspace that the mock and open()
  // use; otherwise the list wouldn't find it.
  appendLocalTurn({ scope, localSessionId: 'l', question: '整理对账单', answer: '已整理。', module: 'general' })
  const { user, sent } = open(['ai:view', 'ai:use'])
  await user.click(await inList().findByRole('button', { name: /整理对账单/ }))
  await within(screen.getByRole('log')).findByText('已整理。')
  expect(pathsOf(sent).filter((path) => path.includes('local:'))).toEqual([])
})

it('takes what was written without a conversation into the one that is then made', async () => {
  const { user } = open(['ai:view', 'ai:use'])
  // Looks the box up anew on each call, since switching conversations may replace the element.
  const prompt = () => screen.getByRole<HTMLTextAreaElement>('textbox', { name: '输入消息' })
  await user.type(await screen.findByRole('textbox', { name: '输入消息' }), '支付房租')
  // Drafts are kept by conversation: the text stays behind under the place without ids, and '散'
  // shows an empty box.
  await user.click(inList().getByRole('button', { name: '散' }))
  await waitFor(() => expect(prompt().value).toBe(''))
  await user.click(inList().getByRole('button', { name: '新会话' }))
  await waitFor(() => expect(prompt().value).toBe('支付房租'))
})
