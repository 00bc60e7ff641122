/*
 * Runs the tool server end to end: a real child process is spawned from the command that `pipeTo`
 * gives, and JSON-RPC lines travel through it to the socket and back. A helper sets up one agent
 * per grant, and the test ends each before starting the next. They share one temporary folder, so
 * the file that the last agent writes can be checked on disk.
 */
import { spawn } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { createInterface } from 'node:readline/promises'
import { afterAll, expect, it } from 'vitest'
import type { LocalCapability } from '#domain/agent/local/local-policy.ts'
import { temporaryFolder } from '#service/testing/temporary-folder.ts'
import { fileTools } from './file-tools.ts'
import { offerTools, pipeTo } from './tool-socket.ts'

const folder = temporaryFolder('tools')
afterAll(folder.remove)

/** Asks as an agent does: line by line, through the process that it has started. */
async function agentWith(capabilities: LocalCapability[], mayWrite: boolean) {
  // The order of the capabilities matters here: `read-write` and `write-read` are two sockets in
  // the same folder.
  const socket = join(folder.path, capabilities.join('-'))
  const grant = { root: folder.path, displayName: 'books', capabilities }
  const close = await offerTools(
    socket,
    fileTools(grant, async () => mayWrite),
  )
  const [program = '', ...options] = pipeTo(socket)
  const child = spawn(program, options, { stdio: ['pipe', 'pipe', 'inherit'] })
  const answers = createInterface(child.stdout)[Symbol.asyncIterator]()
  let id = 0
  const ask = async (method: string, params: object = {}) => {
    // Answers are taken in the order they arrive, not matched by `id`, so each `ask` must be
    // awaited before the next.
    child.stdin.write(`${JSON.stringify({ jsonrpc: '2.0', id: ++id, method, params })}\n`)
    return JSON.parse((await answers.next()).value).result
  }
  // This must get no answer, or the first `ask` would take that line for its own.
  child.stdin.write('no message\n')
  const use = async (name: string, given: object) => {
    const { content, isError } = await ask('tools/call', { name, arguments: given })
    return isError ? `refused: ${content[0].text}` : content[0].text
  }
  const end = () => {
    child.kill()
    close()
  }
  return { ask, use, end }
}

it('offers an agent the files of a grant, and writes only what the person allows', async () => {
  const reader = await agentWith(['read'], true)
  expect(await reader.ask('initialize', { protocolVersion: '2025-11-25' })).toMatchObject({
    protocolVersion: '2025-11-25',
  })
  const { tools } = await reader.ask('tools/list')
  expect(tools.map(({ name }: { name: string }) => name)).toEqual(['files_list', 'files_read', 'files_search'])
  const given = { path: 'notes.txt', content: '第一行\n合同金额 300 元' }
  expect(await reader.use('files_read', { path: '../../etc/hostname' })).toMatch(/^refused/)
  reader.end()

  const refused = await agentWith(['read', 'write'], false)
  expect(await refused.use('files_write', given)).toBe('refused: 用户拒绝了这次写入')
  refused.end()
  const writer = await agentWith(['write', 'read'], true)
  await writer.use('files_write', given)
  expect(readFileSync(join(folder.path, 'notes.txt'), 'utf8')).toBe(given.content)
  expect(await writer.use('files_search', { text: '合同' })).toBe('notes.txt：合同金额 300 元')
  writer.end()
})
