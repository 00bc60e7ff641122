/*
 * Tests the runtime hooks through small components against a stubbed service: that they need their
 * provider, that a stored conversation is reopened, and that a changed preference reaches the
 * screen through the cache.
 */
import { render, screen, waitFor } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { setWorkspaceScope } from '#client/core/workspace/scope.ts'
import { useAgentPreferences, useUpdateAgentPreferences } from './preferences.ts'
import { useAgentRuntime } from './runtime.ts'
import { AgentRuntimeProvider } from './runtime-provider.tsx'

const preferences = (streaming_enabled: boolean) => json({ preferences: { streaming_enabled } })

function Conversation() {
  const { history, messages, metadata, setComposerDraft, composerDraft } = useAgentRuntime()
  return (
    <>
      <p>{`${history} ${messages.length} ${metadata.site_key}`}</p>
      <button type="button" onClick={() => setComposerDraft((text) => `${text}+`)}>
        草稿{composerDraft}
      </button>
    </>
  )
}

it('belongs inside its provider', () => {
  // React logs errors thrown while rendering; this keeps the expected one out of the test output.
  vi.spyOn(console, 'error').mockReturnValue()
  expect(() => render(<Conversation />)).toThrow('useAgentRuntime must be used inside AgentRuntimeProvider')
})

it('opens the conversation where it was left', async () => {
  const session = {
    id: 's',
    chatId: 'c',
    chats: [],
    messagesHistory: [{ role: 'user', content: '', run_id: 'r' }],
    pending_runs: [],
  }
  const sent = serve({
    'GET /api/agent/preferences': () => preferences(true),
    'GET /api/agent/sessions/s': () => json({ session }),
  })
  // The key is made of the person `u:w1` and the site `hk`; the value is the session id and the
  // chat id with a space between. Both must match what `runtime.ts` reads and be in place before
  // the screen opens.
  localStorage.setItem('ai-dock-preferences:u:w1:hk:session', 's c')
  setWorkspaceScope('u:w1')
  // This jurisdiction leads to the site key `hk`, which the stored key above and the text awaited
  // below depend on.
  const company = { jurisdiction_profile: { jurisdiction: 'HK' } }
  const { user } = openScreen(
    <AgentRuntimeProvider>
      <Conversation />
    </AgentRuntimeProvider>,
    [],
    { company },
  )
  await screen.findByText('ready 1 hk')
  // The chat id from storage has to go along as well, not only the session.
  expect(sent.map(({ path }) => path)).toContain('/api/agent/sessions/s?chat=c')
  // Each click passes a function to `setComposerDraft`, so the second has to build on the first:
  // empty, then `+`, then `++`.
  await user.click(screen.getByRole('button', { name: '草稿' }))
  await user.click(screen.getByRole('button', { name: '草稿+' }))
  await screen.findByRole('button', { name: '草稿++' })
})

function Streaming() {
  const { data } = useAgentPreferences()
  const update = useUpdateAgentPreferences()
  return (
    <button type="button" onClick={() => update.mutate({ body: { streaming_enabled: false } })}>
      {String(data?.streaming_enabled)}
    </button>
  )
}

it('shows a changed preference without reading it again', async () => {
  const sent = serve({
    'GET /api/agent/preferences': () => preferences(true),
    'PATCH /api/agent/preferences': () => preferences(false),
  })
  const { user } = openScreen(<Streaming />)
  await user.click(await screen.findByRole('button', { name: 'true' }))
  await waitFor(() => screen.getByRole('button', { name: 'false' }))
  // Exactly one GET: the answer to the PATCH is put into the cache. Another read would add a third
  // pair, and its stub would still say `true`.
  expect(sent.map(({ method, body }) => [method, body])).toEqual([
    ['GET', undefined],
    ['PATCH', { streaming_enabled: false }],
  ])
})
