/*
 * Tests the list of conversations, which joins what the service knows with what is stored on this
 * machine, and the archiving and deleting that must act on both. A small List component puts the
 * hooks on screen: the names appear in one line of text, so a single lookup checks content and
 * order together. Local conversations are written to localStorage with turn() before rendering,
 * and serve() answers for the service and records what was sent.
 */
import { screen, waitFor } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import { appendLocalTurn, listLocalSessions } from '../local/sessions.ts'
import { agentState, changeDraft } from '../state/state.ts'
import { useBatchAgentSessions, useDeleteAgentSession } from './changes.ts'
import { useAgentSessions } from './list.ts'

// The signed-in user has the same id as `scope` below, under which the local conversations are
// written.
vi.mock('#client/core/auth/auth-provider.tsx', () => ({ useAuth: () => ({ user: { id: 'u' } }) }))

const scope = { userId: 'u', workspaceId: 'w1' }
/**
 * Given a cloudSessionId, the local conversation is a copy of one in the service; without it, only
 * this machine knows it.
 */
const turn = (localSessionId: string, question: string, cloudSessionId?: string) =>
  appendLocalTurn({ scope, localSessionId, question, answer: '好', module: 'general', cloudSessionId })
/**
 * has_more follows from the cursor, so the two can't contradict each other; without a cursor it is
 * the last page.
 */
const page = (ids: string[], next_cursor: string | null = null) =>
  json({
    items: ids.map((id) => ({ id, sessionName: id })),
    pagination: { has_more: next_cursor !== null, next_cursor },
  })

beforeEach(() => localStorage.clear())

type Filters = Parameters<typeof useAgentSessions>[1]

function List({ filters }: { filters?: Filters }) {
  const { data, error, refetch, fetchNextPage, hasNextPage } = useAgentSessions('active', filters)
  const batch = useBatchAgentSessions()
  const removal = useDeleteAgentSession()
  // Holds local ids beside those of the service, so archiving everything has to sort them out
  // itself.
  const ids = data?.map(({ id }) => id) ?? []
  return (
    <>
      <p>{data ? `有：${data.map(({ sessionName }) => sessionName).join(' ')}` : '加载中'}</p>
      {error && (
        <button type="button" onClick={() => void refetch()}>
          重新加载
        </button>
      )}
      {hasNextPage && (
        <button type="button" onClick={() => void fetchNextPage()}>
          更早
        </button>
      )}
      <button type="button" onClick={() => batch.mutate({ action: 'archive', sessionIds: ids })}>
        全部归档
      </button>
      <button type="button" onClick={() => removal.mutate('a')}>
        删除 a
      </button>
      <Toaster />
    </>
  )
}

it('lists what the service knows page by page, each once, and what only this machine knows', async () => {
  turn('l1', '本机 Excel')
  turn('l2', '已删除的副本', 'gone')
  const sent = serve({
    'GET /api/agent/sessions': ({ path }) =>
      path.includes('cursor') ? page(['b', 'c']) : page(['a', 'b'], 'true x y'),
  })
  // Spaces around the search are trimmed before it is sent, and the local title 'Excel' matches
  // regardless of case.
  const { user } = openScreen(<List filters={{ search: ' EXCEL ' }} />)
  await screen.findByText('有：a b 本机 Excel')
  await user.click(screen.getByRole('button', { name: '更早' }))
  await screen.findByText('有：a b 本机 Excel c')
  expect(sent.map(({ path }) => path)).toEqual([
    '/api/agent/sessions?state=active&page_size=50&search=EXCEL&sort=activity&direction=desc',
    '/api/agent/sessions?state=active&page_size=50&search=EXCEL&sort=activity&direction=desc&cursor=true+x+y',
  ])
})

// The service's 'a' is there in each case because the reply below ignores the filters; what
// changes is whether the local conversation is let through.
it.each<[Filters, string]>([
  [{ source: 'cloud' }, '有：a'],
  [{ source: 'local' }, '有：a 本机'],
  [{ runState: 'active' }, '有：a'],
  [{ search: '别的' }, '有：a'],
])('with %j shows “%s”', async (filters, shown) => {
  turn('l1', '本机')
  serve({ 'GET /api/agent/sessions': () => page(['a']) })
  openScreen(<List filters={filters} />)
  await screen.findByText(shown)
})

it('says that the service fails, shows what this machine knows, and tries again', async () => {
  turn('l1', '本机')
  // A copy of 'a': it is listed under its own name while the service can't be reached, and gives
  // way once 'a' itself comes.
  turn('l2', '有副本', 'a')
  let isDown = true
  serve({ 'GET /api/agent/sessions': () => (isDown ? json({ code: 'NO', message: '不可用' }, 400) : page(['a'])) })
  const { user } = openScreen(<List />)
  const again = await screen.findByRole('button', { name: '重新加载' })
  // Looked up without waiting, so the local names must be there as soon as the button is.
  screen.getByText('有：有副本 本机')
  isDown = false
  await user.click(again)
  await screen.findByText('有：a 本机')
  expect(screen.queryByRole('button', { name: '重新加载' })).toBeNull()
})

it('changes several at once, here and in the service, or none', async () => {
  turn('l1', '本机')
  const sent = serve({
    'GET /api/agent/sessions': () => page(['a', 'b']),
    'POST /api/agent/sessions/batch': () => json({ affected_session_ids: ['b'] }),
  })
  const { user } = openScreen(<List />)
  await screen.findByText('有：a b 本机')
  const button = screen.getByRole('button', { name: '全部归档' })
  const kept = { ...localStorage }
  // With the local conversation gone from storage, the local half of the change fails, and nothing
  // may be sent to the service.
  localStorage.clear()
  await user.click(button)
  await screen.findByText('本地会话不存在')
  // The one request is the loading of the list; the batch was never posted.
  expect(pathsOf(sent)).toHaveLength(1)
  Object.assign(localStorage, kept)
  await user.click(button)
  // The reply for the list stays the same, so 'a' and 'b' remain, and only the local one leaves
  // the active list.
  await screen.findByText('有：a b')
  const batch = sent.find(({ method }) => method === 'POST')
  // The local id is kept out of the request; that conversation is archived on this machine, as the
  // next line shows.
  expect(batch?.body).toEqual({ action: 'archive', session_ids: ['a', 'b'] })
  expect(listLocalSessions(scope, 'archived')).toHaveLength(1)
})

it('deletes the copy on this machine and what was not sent with the conversation itself', async () => {
  turn('l1', '有副本', 'a')
  // One draft for the conversation to be deleted and one for another, to show that the clearing
  // goes by session.
  for (const sessionId of ['a', 'b']) changeDraft({ text: sessionId }, { sessionId, chatId: 'c' })
  const sent = serve({
    'GET /api/agent/sessions': () => page([]),
    'DELETE /api/agent/sessions/a': () => json({ success: true, session_id: 'a', status: 'deleted' }),
  })
  const { user } = openScreen(<List />)
  await user.click(await screen.findByRole('button', { name: '删除 a' }))
  await waitFor(() => expect(listLocalSessions(scope)).toEqual([]))
  expect(pathsOf(sent)).toContain('DELETE /api/agent/sessions/a')
  // The draft of 'a' went with its conversation, and that of 'b' is untouched.
  expect(Object.values(agentState().drafts).map(({ text }) => text)).toEqual(['b'])
})
