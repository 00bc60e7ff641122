/*
 * Runs `OpenCode` against a small Node script that answers each HTTP request in the same form. The
 * tests look at real processes: they take the pid from `status()` and ask the system whether it
 * still lives. The script collects the `directory` of each request and returns the list as the
 * text of its answer, which shows a test where the agent was told to work.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, expect, it } from 'vitest'
import { temporaryFolder } from '#service/testing/temporary-folder.ts'
import { OpenCode } from './opencode.ts'

const folder = temporaryFolder('opencode')
afterAll(folder.remove)
const own = join(folder.path, 'own')

/** Listens like OpenCode. Its answer to everything names the folders in which it was to work. */
const program = join(folder.path, 'opencode')
const source = `#!${process.execPath}
const folders = new Set()
const server = require('node:http').createServer(({ url }, response) => {
  folders.add(new URL(url, 'http://here').searchParams.get('directory'))
  const parts = [{ type: 'text', text: [...folders].join() }]
  response.end(JSON.stringify({ id: '1', info: { id: '1' }, parts }))
})
server.listen(0, '127.0.0.1', () => console.log('listening on http://127.0.0.1:' + server.address().port))
`
// The execute bits matter, because the script is spawned directly and its first line names the
// Node that runs it.
writeFileSync(program, source, { mode: 0o755 })

const isAlive = (pid: number | null): boolean => {
  try {
    // Signal 0 delivers nothing; `kill` throws when there is no such process.
    return pid !== null && process.kill(pid, 0)
  } catch {
    return false
  }
}

it('starts one program, however many ask for it, and none survives a stop', async () => {
  const agent = new OpenCode(program, own)
  const first = agent.start()
  // The pid is known without waiting, since `start()` spawns before it first yields.
  const { pid } = agent.status()
  await Promise.all([first, agent.start()])
  expect(agent.status()).toMatchObject({ phase: 'ready', pid })
  await agent.stop()
  expect(isAlive(pid)).toBe(false)

  // The expectation is attached before the stop that causes the rejection, so that it is never
  // unhandled.
  const cutShort = expect(agent.start()).rejects.toThrow('本地执行引擎未能启动')
  const next = agent.status().pid
  expect(isAlive(next)).toBe(true)
  await agent.stop()
  await cutShort
  expect(isAlive(next)).toBe(false)
  expect(agent.status()).toMatchObject({ phase: 'stopped', pid: null })
})

it('never works in the folder of a grant, whose files could name programs to run', async () => {
  const agent = new OpenCode(program, own)
  await agent.start()
  const id = crypto.randomUUID()
  const request = { requestId: id, userId: id, workspaceId: id, localSessionId: id, idempotencyKey: id }
  const { text } = await agent.answer({
    request: { ...request, question: '你好', module: 'general', mode: 'agent' },
    grant: { root: folder.path, displayName: 'books', capabilities: ['read'] },
    messages: [],
    tools: [],
    use: async () => ({}),
    signal: new AbortController().signal,
  })
  expect(text).toBe(own)
  await agent.stop()
})
