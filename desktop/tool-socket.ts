/*
 * Serves a list of tools over a local socket, one JSON-RPC message per line. An agent starts the
 * small process from `pipeTo`, which joins its standard input and output to that socket. Each line
 * is parsed, answered from the tool list and written back under the id it came with. The server
 * must be listening before the agent's process connects, so `offerTools` resolves only then, with
 * the function that shuts everything down.
 */
import { rmSync } from 'node:fs'
import { createServer, type Socket } from 'node:net'
import { createInterface } from 'node:readline'
import { isRecord, recordOf } from '#domain/records.ts'

export interface LocalTool {
  name: string
  description: string
  /** As a JSON schema. */
  parameters: object
  run: (given: Record<string, unknown>) => Promise<string>
}

/** Carries what an agent says to the socket, and back. Runs in a process that the agent starts. */
const pipe = `const socket = require('node:net').connect(process.argv[1]); process.stdin.pipe(socket).pipe(process.stdout)`
/**
 * With `-e` there is no script path, so the socket's path is `process.argv[1]`.
 */
export const pipeTo = (path: string): string[] => [process.execPath, '-e', pipe, path]

/** Offers tools to an agent by the Model Context Protocol, through a file that only this person can open. */
export function offerTools(path: string, tools: readonly LocalTool[]): Promise<() => void> {
  // A socket file left behind by an earlier run would make `listen` fail.
  rmSync(path, { force: true })
  // `server.close()` only stops new connections, so the open ones are kept here to be destroyed.
  const sockets = new Set<Socket>()
  const server = createServer((socket) => {
    sockets.add(socket)
    socket.on('close', () => sockets.delete(socket))
    // An `error` event without a listener would be thrown and end the process.
    socket.on('error', () => socket.destroy())
    createInterface(socket).on('line', async (line) => {
      const message = messageIn(line)
      // A message without an id is a notification, which JSON-RPC leaves unanswered.
      if (!isRecord(message) || message.id === undefined) return
      const result = await answerTo(message, tools)
      socket.write(`${JSON.stringify({ jsonrpc: '2.0', id: message.id, ...result })}\n`)
    })
  })
  return new Promise((done, failed) => {
    server.once('error', failed)
    server.listen(path, () =>
      done(() => {
        server.close()
        for (const socket of sockets) socket.destroy()
      }),
    )
  })
}

/** A line that is none must not end the application. */
function messageIn(line: string): unknown {
  try {
    return JSON.parse(line)
  } catch {
    return undefined
  }
}

async function answerTo({ method, params }: Record<string, unknown>, tools: readonly LocalTool[]): Promise<object> {
  const { protocolVersion, name, arguments: given } = recordOf(params)
  if (method === 'initialize') {
    const serverInfo = { name: 'zelmora', version: '1' }
    return { result: { protocolVersion, capabilities: { tools: {} }, serverInfo } }
  }
  if (method === 'ping') return { result: {} }
  if (method === 'tools/list') {
    const listed = tools.map(({ parameters: inputSchema, run: _, ...tool }) => ({ ...tool, inputSchema }))
    return { result: { tools: listed } }
  }
  const tool = method === 'tools/call' && tools.find((one) => one.name === name)
  if (!tool) return { error: { code: -32601, message: 'unknown' } }
  // A failing tool is still a result, marked `isError`, so that the agent can read why. Only an
  // unknown method or tool name becomes a JSON-RPC error.
  const told = await tool.run(recordOf(given)).then(
    (text) => ({ text, isError: false }),
    (error: unknown) => ({ text: error instanceof Error ? error.message : String(error), isError: true }),
  )
  return { result: { content: [{ type: 'text', text: told.text }], isError: told.isError } }
}
