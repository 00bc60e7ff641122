/*
 * Runs OpenCode as a child process and talks to its HTTP server to answer questions about a
 * granted folder. `start` must have succeeded first, since requests to the server throw without a
 * running child. Each answer offers its tools on a socket of its own, registers that with the
 * server, sets the session's permissions, sends the message and then clears up. Writes by our file
 * tools wait in a map until `decide` or an abort settles them.
 */
import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { randomBytes, randomUUID } from 'node:crypto'
import { existsSync, mkdtempSync, rmSync } from 'node:fs'
import { request as send } from 'node:http'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { text } from 'node:stream/consumers'
import { z } from 'zod'
import { OpenCodePermissionRequest, type OpenCodeStatus } from '#domain/agent/desktop.ts'
import type { LocalCapability } from '#domain/agent/local-policy.ts'
import type { Answered, LocalAgent, Turn } from './agent.ts'
import { fileTools } from './file-tools.ts'
import { type LocalTool, offerTools, pipeTo } from './tool-socket.ts'

/**
 * OPENCODE_PATH comes before the folders of PATH, which are tried in their order; a path where
 * nothing exists is passed over.
 */
export function findOpenCode(): string | undefined {
  const named = process.env.OPENCODE_PATH
  const folders = (process.env.PATH ?? '').split(delimiter)
  return [named, ...folders.map((folder) => join(folder, 'opencode'))].find((path) => path && existsSync(path))
}

/** Its own ways to files are closed: they follow links out of a grant. Ours stand in for them. */
const configuration = {
  share: 'disabled',
  autoupdate: false,
  permission: { '*': 'deny' },
}

const Session = z.object({ id: z.string() })
const Reply = z.object({
  info: z.object({ id: z.string(), error: z.object({ data: z.object({ message: z.string().optional() }) }).nullish() }),
  parts: z.array(z.object({ type: z.string(), text: z.string().optional() })),
})
const Waiting = z.array(OpenCodePermissionRequest)

interface Running {
  child: ChildProcess
  url: URL
}

/**
 * Counted since the last `stop`, as a successful start doesn't reset the count. After three
 * restarts that worked, a fourth unexpected exit leaves the phase at degraded.
 */
const mostRestarts = 3

/** OpenCode in a process of its own, which listens on this machine only and holds no token of the person's. */
export class OpenCode implements LocalAgent {
  readonly #password = randomBytes(24).toString('base64url')
  /** Writes that wait for the person's word. */
  readonly #writes = new Map<string, { path: string; settle: (isAllowed: boolean) => void }>()
  /**
   * Undefined until a child has printed its address, and again once it is lost or stopped.
   */
  #running: Running | undefined
  #phase = 'stopped'
  #restarts = 0
  #lastError: string | undefined

  constructor(readonly path: string) {}

  status(): OpenCodeStatus {
    const { child, url } = this.#running ?? {}
    return {
      phase: this.#phase,
      port: url ? Number(url.port) : null,
      pid: child?.pid ?? null,
      restartCount: this.#restarts,
      ...(this.#lastError && { lastError: this.#lastError }),
    }
  }

  version = (): string => execFileSync(this.path, ['--version'], { encoding: 'utf8' }).trim()

  async start(): Promise<void> {
    if (this.#running) return
    this.#phase = 'starting'
    try {
      this.#running = await this.#spawn()
      this.#phase = 'ready'
      this.#lastError = undefined
    } catch (error) {
      this.#phase = 'degraded'
      this.#lastError = error instanceof Error ? error.message : String(error)
      throw error
    }
  }

  #spawn(): Promise<Running> {
    // Port 0 lets the system choose a free port, so the address has to be read from what the child
    // prints.
    const child = spawn(this.path, ['serve', '--port', '0', '--hostname', '127.0.0.1', '--pure'], {
      env: {
        ...process.env,
        OPENCODE_SERVER_PASSWORD: this.#password,
        OPENCODE_CONFIG_CONTENT: JSON.stringify(configuration),
      },
      stdio: ['ignore', 'pipe', 'ignore'],
    })
    return new Promise((done, failed) => {
      let said = ''
      child.stdout.on('data', (piece) => {
        said += piece
        const [url] = /http:\S+(?=\s)/.exec(said) ?? []
        if (url) done({ child, url: new URL(url) })
      })
      child.once('error', failed)
      // Before the address is known, an exit rejects the start. Later that rejection has no
      // effect, and the exit is a loss only if this child is still the current one.
      child.once('exit', () => {
        failed(new Error('本地执行引擎未能启动'))
        if (this.#running?.child === child) this.#lost()
      })
    })
  }

  #lost(): void {
    this.#running = undefined
    this.#phase = 'degraded'
    this.#lastError = '本地执行引擎意外退出'
    if (this.#restarts >= mostRestarts) return
    this.#restarts += 1
    // `start` has already recorded the failure for `status`, so the rejection is dropped. A failed
    // restart isn't followed by another, as only the loss of the current child leads here.
    this.start().catch(() => undefined)
  }

  async stop(): Promise<void> {
    const { child } = this.#running ?? {}
    // Cleared before the kill, so that the exit handler finds no current child and doesn't restart
    // it.
    this.#running = undefined
    this.#phase = 'stopped'
    this.#restarts = 0
    if (!child || child.exitCode !== null) return
    // Listens before the kill, so that the exit can't be missed.
    const ended = new Promise((done) => child.once('exit', done))
    child.kill()
    await ended
  }

  async answer(turn: Turn): Promise<Answered> {
    const { request, grant, messages, signal } = turn
    const { root, capabilities } = grant
    // Takes the first eight characters of the id without hyphens: `ab12-cd34-ef` gives
    // `zelmora_ab12cd34`. The permission rule below finds this turn's tools by the same name.
    const server = `zelmora_${request.localSessionId.replaceAll('-', '').slice(0, 8)}`
    const folder = mkdtempSync(join(tmpdir(), 'zelmora-'))
    const socket = join(folder, 'tools')
    const close = await offerTools(socket, this.#toolsFor(turn))
    try {
      await this.#ask(root, 'POST', '/mcp', { name: server, config: { type: 'local', command: pipeTo(socket) } })
      // Continues the earlier session if the server still knows it; otherwise `known` is empty and
      // a new one is created.
      const known = request.nativeSessionId && (await this.#sessionNamed(root, request.nativeSessionId))
      const sessionId = known || Session.parse(await this.#ask(root, 'POST', '/session', { title: 'Zelmora' })).id
      const path = `/session/${sessionId}`
      const asked = (capability: LocalCapability) => (capabilities.includes(capability) ? 'ask' : 'deny')
      // The configuration denies everything. These rules open this turn's own tools, and let shell
      // and network ask only where the grant has the capability.
      const permission = [
        { permission: `${server}_*`, pattern: '*', action: 'allow' },
        { permission: 'bash', pattern: '*', action: asked('execute') },
        { permission: 'webfetch', pattern: '*', action: asked('network') },
      ]
      await this.#ask(root, 'PATCH', path, { permission })
      const abort = () => void this.#ask(root, 'POST', `${path}/abort`).catch(() => undefined)
      signal.addEventListener('abort', abort)
      // A signal that was aborted before the listener was added fires no event, so it is checked
      // here.
      signal.throwIfAborted()
      // A continued session holds the earlier messages already, so only the system's go along. A
      // new one gets them all, joined into one text.
      const told = await this.#ask(root, 'POST', `${path}/message`, {
        system: messages
          .filter(({ role }) => role === 'system' || !known)
          .map(wordsOf)
          .join('\n\n'),
        parts: partsOf(request.question),
      })
      signal.throwIfAborted()
      const { info, parts } = Reply.parse(told)
      if (info.error) throw new Error(`OpenCode 没有完成回答：${info.error.data.message ?? '请检查它的模型配置'}`)
      const text = parts.flatMap((part) => (part.type === 'text' && part.text ? [part.text] : [])).join('\n\n')
      return { text, nativeSessionId: sessionId, nativeTurnId: info.id }
    } finally {
      close()
      rmSync(folder, { recursive: true, force: true })
      // Runs after failures too; its own failure is swallowed, so that it hides neither the answer
      // nor the first error.
      await this.#ask(root, 'POST', `/mcp/${server}/disconnect`).catch(() => undefined)
    }
  }

  #toolsFor({ grant, tools, use, signal, request }: Turn): LocalTool[] {
    // Other modules get an empty list, though the socket is still offered.
    if (request.module !== 'general') return []
    const inTheService = tools.map(({ name, ...told }) => ({
      ...told,
      name: name.replaceAll('.', '-'),
      // The service is called by the name it gave: `ledger.read` is offered as `ledger-read` but
      // used as `ledger.read`.
      run: async (given: object) => JSON.stringify(await use(name, given)),
    }))
    return [...fileTools(grant, (path) => this.#mayWrite(path, signal)), ...inTheService]
  }

  /**
   * Resolves to true only when `decide` is called with 'once'; an abort counts as a refusal. The
   * first of the two to come wins, and the entry then leaves the map, so `permissions` no longer
   * lists it.
   */
  #mayWrite(path: string, signal: AbortSignal): Promise<boolean> {
    const id = randomUUID()
    return new Promise((settle) => {
      this.#writes.set(id, { path, settle })
      signal.addEventListener('abort', () => settle(false))
    }).finally(() => this.#writes.delete(id)) as Promise<boolean>
  }

  /**
   * A failed request becomes null, which the schema refuses, so a session that can't be found
   * gives undefined instead of an error.
   */
  async #sessionNamed(root: string, id: string): Promise<string | undefined> {
    const found = Session.safeParse(
      await this.#ask(root, 'GET', `/session/${encodeURIComponent(id)}`).catch(() => null),
    )
    return found.data?.id
  }

  /**
   * Our waiting writes take the same form as OpenCode's own requests, so a caller needn't tell
   * them apart; `decide` does so by looking for the id in the map.
   */
  async permissions(root: string): Promise<OpenCodePermissionRequest[]> {
    const writes = [...this.#writes].map(([id, { path }]) => ({ id, permission: 'write', patterns: [path] }))
    return [...writes, ...Waiting.parse(await this.#ask(root, 'GET', '/permission'))]
  }

  async decide(root: string, requestId: string, reply: 'once' | 'reject', message: string): Promise<void> {
    const write = this.#writes.get(requestId)
    if (write) write.settle(reply === 'once')
    else await this.#ask(root, 'POST', `/permission/${encodeURIComponent(requestId)}/reply`, { reply, message })
  }

  /** Without a limit of time: an answer comes when it is complete. */
  #ask(directory: string, method: string, path: string, body?: object): Promise<unknown> {
    const { url } = this.#running ?? {}
    if (!url) throw new Error('本地执行端不可用，请启动本地执行端后重试')
    const address = new URL(`${path}?directory=${encodeURIComponent(directory)}`, url)
    const headers = { 'content-type': 'application/json' }
    return new Promise((done, failed) => {
      const asked = send(address, { method, headers, auth: `opencode:${this.#password}` }, (response) => {
        const isFine = response.statusCode === 200
        text(response).then(
          (answer) => (isFine ? done(JSON.parse(answer)) : failed(new Error('OpenCode 未能处理请求'))),
          failed,
        )
      })
      asked.once('error', () => failed(new Error('本地执行引擎没有回应，请重新启动')))
      asked.end(body && JSON.stringify(body))
    })
  }
}

/**
 * The history travels as one text, so each message except the system's begins with who said it.
 */
const names = { system: '', user: '用户：', assistant: '助手：' }
const wordsOf = ({ role, content }: Turn['messages'][number]): string => names[role] + content

/**
 * The group is the media type: `data:image/png;base64,AAAA` gives image/png.
 */
const picture = /data:([\w/+.-]+);base64,[\w+/=]+/g

/** Pictures stand in the text of a question as addresses; a model looks at them as files. */
function partsOf(question: string): object[] {
  const files = [...question.matchAll(picture)].map(([url, mime]) => ({
    type: 'file',
    mime,
    url,
    filename: 'screenshot',
  }))
  return [{ type: 'text', text: question.replace(picture, '（见附图）') }, ...files]
}
