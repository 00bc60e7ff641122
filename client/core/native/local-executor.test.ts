/*
 * Puts a scripted shell on `window` and checks what the executor sends to it and which replies it
 * accepts. Most tests answer by command through `shellAnswers`; the one for events writes its own
 * `invoke`, because it must call back before it answers. The executor remembers its connection for
 * the whole module, so a test that starts the agent also stops it.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { storeTokens } from '../request/tokens.ts'
import { accessToken } from '../testing/service.ts'
import * as executor from './local-executor.ts'

const id = '11111111-1111-4111-8111-111111111111'
const status = { phase: 'ready', port: 4096, pid: 7, restartCount: 0 }
/**
 * `persisted` is false here, which the last test relies on.
 */
const result = {
  status: 'completed',
  persisted: false,
  runId: id,
  sessionId: id,
  chatId: id,
  jurisdiction: 'CN',
  nativeSessionId: 's',
  nativeTurnId: 't',
} as const
const request = {
  requestId: id,
  userId: id,
  workspaceId: id,
  localSessionId: 'l',
  idempotencyKey: id,
  question: '你好',
  module: 'general',
  mode: 'ask',
} as const

const invoke = vi.fn()
/**
 * A command without a reply gets undefined.
 */
const shellAnswers = (replies: Record<string, unknown>) => {
  invoke.mockImplementation(async (command: string) => replies[command])
  window.zelmoraDesktop = { invoke }
}
beforeEach(() => {
  invoke.mockReset()
  delete window.zelmoraDesktop
  // Starting the agent and prompting it need a token.
  storeTokens(accessToken('ann'))
})

// The messages differ because picking a file asks for a desktop picker, not for a local agent.
it('asks nothing outside the desktop application', async () => {
  await expect(executor.getOpenCodeStatus()).rejects.toThrow('OpenCode 本地能力仅在Zelmora桌面端中可用')
  await expect(executor.pickLocalFile()).rejects.toThrow('当前平台不支持本地文件选择')
})

it('names the place of work only once the agent has been started there, and forgets it when it is stopped', async () => {
  shellAnswers({
    opencode_permissions: [],
    opencode_start: { status, workspaceId: id, workspaceDirectory: '/books' },
    opencode_stop: { ...status, phase: 'stopped' },
  })
  // Nothing has been started yet, so no place goes along; the same call below sends it.
  await executor.listOpenCodePermissions()
  await executor.startOpenCode(undefined, id, '/books')
  await executor.listOpenCodePermissions()
  await executor.stopOpenCode()
  expect(executor.currentOpenCodeConnection()).toBeNull()
  const place = { workspaceId: id, workspaceDirectory: '/books' }
  const token = { localAgentToken: expect.any(String) }
  expect(invoke.mock.calls).toEqual([
    ['opencode_permissions', {}],
    ['opencode_start', { ...place, ...token }],
    ['opencode_permissions', place],
    ['opencode_stop', {}],
  ])
})

it('refuses a reply that isn’t what the command promises', async () => {
  // The phase alone is not a whole status, so the schema refuses it.
  shellAnswers({ opencode_status: { phase: 'ready' } })
  await expect(executor.getOpenCodeStatus()).rejects.toThrow('请更新Zelmora桌面端')
})

it('hands on the admission, and no event that it doesn’t know', async () => {
  const admission = { type: 'admitted', runId: id, sessionId: id, chatId: id, jurisdiction: 'CN' }
  window.zelmoraDesktop = {
    invoke: async (_, details) => {
      // The error is thrown inside the shell's own call, so it has to be caught here for the run
      // to go on.
      expect(() => details?.onEvent?.({ type: 'finished' })).toThrow('OpenCode 返回了未知运行事件')
      details?.onEvent?.(admission)
      return result
    },
  }
  const admitted = vi.fn()
  expect(await executor.openCodePrompt(request, admitted)).toEqual(result)
  // One call only: the unknown event never got this far.
  expect(admitted.mock.calls).toEqual([[admission]])
})

// First a reply that is persisted but has another turn, then one with the right identity that
// isn't persisted. Both must fail, each with its own message.
it.each([
  [{ ...result, persisted: true, nativeTurnId: 'other' }, '不匹配的运行身份'],
  [result, '尚未得到持久化确认'],
])('takes a stored outcome only for the one it sent', async (reply, message) => {
  shellAnswers({ opencode_native_outcome_retry: reply })
  await expect(executor.retryNativeOutcome(id, id, result)).rejects.toThrow(message)
})
