/*
 * Finds the OpenCode program, runs it as a child process and puts questions to it over HTTP on the
 * loopback address. `start()` spawns the process and waits until it prints its address. `answer()`
 * then offers the turn's tools on a socket, registers that socket with the program, resumes or
 * opens a session, sets its permissions and posts the message. Meanwhile `permissions()` lists
 * what waits for the person and `decide()` carries the reply back. `#child` is set from the spawn
 * on, `#running` only once the address is known, and requests need the latter.
 */
import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { randomBytes, randomUUID } from 'node:crypto'
import { existsSync, mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { request as send } from 'node:http'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { text } from 'node:stream/consumers'
import { z } from 'zod'
import { OpenCodePermissionRequest, type OpenCodeStatus } from '#domain/agent/local/desktop.ts'
import type { LocalCapability } from '#domain/agent/local/local-policy.ts'
import type { Answered, LocalAgent, Turn } from './agent.ts'
import { fileTools } from './file-tools.ts'
import { type LocalTool, offerTools, pipeTo } from './tool-socket.ts'

/**
 * The path in OPENCODE_PATH wins if it exists; otherwise the first folder of PATH that holds the
 * program decides. Undefined when there is none.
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
 * How many unexpected exits are answered with a new start. Only `stop()` sets the count back; a
 * successful start does not.
 */
const mostRestarts = 3

/**
 * OpenCode in a process of its own, which listens on this machine only and holds no token of the person's. It works in an
 * empty folder of ours: in that of a grant it would run the plugins and servers that its files name, without a question.
 */
export class OpenCode implements LocalAgent {
  readonly #password = randomBytes(24).toString('base64url')
  /** Writes that wait for the person's word. */
  readonly #writes = new Map<string, { path: string; settle: (isAllowed: boolean) => void }>()
  #child: ChildProcess | undefined
  #running: Running | undefined
  #starting: Promise<void> | undefined
  #phase = 'stopped'
  #restarts = 0
  #lastError: string | undefined

  constructor(
    readonly path: string,
    readonly folder: string,
  ) {}

  status(): OpenCodeStatus {
    const { url } = this.#running ?? {}
    return {
      phase: this.#phase,
      port: url ? Number(url.port) : null,
      pid: this.#child?.pid ?? null,
      restartCount: this.#restarts,
      ...(this.#lastError && { lastError: this.#lastError }),
    }
  }

  version = (): string => execFileSync(this.path, ['--version'], { encoding: 'utf8' }).trim()

  /** Whoever asks meanwhile waits for the same one. */
  start(): Promise<void> {
    // `#begin` runs up to its first wait at once, so a spawned child shows in `status()` as soon
    // as this returns. The promise is cleared when it settles, which lets a later call try again
    // after a failure.
    this.#starting ??= this.#begin().finally(() => {
      this.#starting = undefined
    })
    return this.#starting
  }

  async #begin(): Promise<void> {
    if (this.#running) return
    this.#phase = 'starting'
    try {
      mkdirSync(this.folder, { recursive: true, mode: 0o700 })
      this.#running = await this.#spawn()
      this.#phase = 'ready'
      this.#lastError = undefined
    } catch (error) {
      // A `stop()` during the start has already set 'stopped', and that has to stand.
      if (this.#phase === 'starting') this.#phase = 'degraded'
      this.#lastError = error instanceof Error ? error.message : String(error)
      throw error
    }
  }

  #spawn(): Promise<Running> {
    // Port 0 lets the system choose a free port, which is why the address has to be read from what
    // the program prints.
    const child = spawn(this.path, ['serve', '--port', '0', '--hostname', '127.0.0.1', '--pure'], {
      env: {
        ...process.env,
        OPENCODE_SERVER_PASSWORD: this.#password,
        OPENCODE_CONFIG_CONTENT: JSON.stringify(configuration),
      },
      stdio: ['ignore', 'pipe', 'ignore'],
    })
    this.#child = child
    return new Promise((done, failed) => {
      let said = ''
      const listen = (piece: Buffer) => {
        said += piece
        const [url] = /http:\S+(?=\s)/.exec(said) ?? []
        if (!url) return
        // The pipe is still drained after this, because a full one would block the child when it
        // writes.
        child.stdout.off('data', listen).resume()
        done({ child, url: new URL(url) })
      }
      child.stdout.on('data', listen)
      // Serves a failed start and a later exit alike. Before the address is known the rejection
      // ends the start; afterwards rejecting has no effect, and `#lost` takes over unless `stop()`
      // has cleared `#running`.
      const end = (error: Error) => {
        // A newer child may have been started while this one was ending, and its entry must stay.
        if (this.#child === child) this.#child = undefined
        failed(error)
        if (this.#running?.child === child) this.#lost()
      }
      child.once('error', end)
      child.once('exit', () => end(new Error('本地执行引擎未能启动')))
    })
  }

  /**
   * The fourth unexpected exit since the last `stop()` leaves the phase at 'degraded' until
   * somebody calls `start()`. A restart that itself fails is not repeated from here, since
   * `#running` was never set for it.
   */
  #lost(): void {
    this.#running = undefined
    this.#phase = 'degraded'
    this.#lastError = '本地执行引擎意外退出'
    if (this.#restarts >= mostRestarts) return
    this.#restarts += 1
    this.start().catch(() => undefined)
  }

  async stop(): Promise<void> {
    const child = this.#child
    // Cleared before the kill, so that the exit is not taken for a loss and answered with a
    // restart.
    this.#running = undefined
    this.#phase = 'stopped'
    this.#restarts = 0
    if (!child) return
    // Listening begins before the kill; the method returns only when the process is gone.
    const ended = new Promise((done) => child.once('exit', done))
    child.kill()
    await ended
  }

  async answer(turn: Turn): Promise<Answered> {
    const { request, grant, messages, signal } = turn
    const { root, capabilities } = grant
    // The local session id `1b4e28ba-2fa1-…` gives `zelmora_1b4e28ba`. The permission rule for our
    // tools and the disconnect at the end rely on the same name.
    const server = `zelmora_${request.localSessionId.replaceAll('-', '').slice(0, 8)}`
    const folder = mkdtempSync(join(tmpdir(), 'zelmora-'))
    const socket = join(folder, 'tools')
    const close = await offerTools(socket, this.#toolsFor(turn))
    try {
      await this.#ask('POST', '/mcp', { name: server, config: { type: 'local', command: pipeTo(socket) } })
      // An earlier session that cannot be found again is replaced by a new one. `known` also
      // decides how much of the conversation has to be told.
      const known = request.nativeSessionId && (await this.#sessionNamed(request.nativeSessionId))
      const sessionId = known || Session.parse(await this.#ask('POST', '/session', { title: 'Zelmora' })).id
      const path = `/session/${sessionId}`
      // Who looks at a picture of a stranger's page has nothing to run.
      const isChat = request.module === 'general'
      // Asking the person is possible only for a general question under a grant with that
      // capability. With `['read', 'execute']`, bash becomes 'ask' and webfetch 'deny'.
      const asked = (capability: LocalCapability) => (isChat && capabilities.includes(capability) ? 'ask' : 'deny')
      const permission = [
        { permission: `${server}_*`, pattern: '*', action: 'allow' },
        { permission: 'bash', pattern: '*', action: asked('execute') },
        { permission: 'external_directory', pattern: join(root, '*'), action: 'allow' },
        { permission: 'webfetch', pattern: '*', action: asked('network') },
      ]
      await this.#ask('PATCH', path, { permission })
      const abort = () => void this.#ask('POST', `${path}/abort`).catch(() => undefined)
      signal.addEventListener('abort', abort)
      // The message request does not carry the signal, so the listener sends an abort as a request
      // of its own. This check catches a signal that was aborted earlier, for which no event comes
      // any more.
      signal.throwIfAborted()
      // A resumed session is told only the system messages; a new one also gets the earlier
      // conversation, written out in the system text.
      const told = await this.#ask('POST', `${path}/message`, {
        system: [
          ...messages.filter(({ role }) => role === 'system' || !known).map(wordsOf),
          `用户的工作目录是 ${root}，执行命令时把 workdir 设为它。`,
        ].join('\n\n'),
        parts: partsOf(request.question),
      })
      // After an abort the request may still end with an ordinary reply, which must not pass for
      // an answer.
      signal.throwIfAborted()
      const { info, parts } = Reply.parse(told)
      if (info.error) throw new Error(`OpenCode 没有完成回答：${info.error.data.message ?? '请检查它的模型配置'}`)
      const text = parts.flatMap((part) => (part.type === 'text' && part.text ? [part.text] : [])).join('\n\n')
      return { text, nativeSessionId: sessionId, nativeTurnId: info.id }
    } finally {
      close()
      rmSync(folder, { recursive: true, force: true })
      await this.#ask('POST', `/mcp/${server}/disconnect`).catch(() => undefined)
    }
  }

  #toolsFor({ grant, tools, use, signal, request }: Turn): LocalTool[] {
    // Questions of other modules get no tools at all, neither for files nor from the service.
    if (request.module !== 'general') return []
    const inTheService = tools.map(({ name, ...told }) => ({
      ...told,
      name: name.replaceAll('.', '-'),
      // `name` is still the original one here: a tool `a.b` is offered as `a-b` but used as `a.b`.
      run: async (given: object) => JSON.stringify(await use(name, given)),
    }))
    return [...fileTools(grant, (path) => this.#mayWrite(path, signal)), ...inTheService]
  }

  /**
   * Parks a write under a fresh id until `decide()` settles it or the turn is aborted, which
   * counts as a refusal. The entry is removed either way.
   */
  #mayWrite(path: string, signal: AbortSignal): Promise<boolean> {
    const id = randomUUID()
    return new Promise((settle) => {
      this.#writes.set(id, { path, settle })
      signal.addEventListener('abort', () => settle(false))
    }).finally(() => this.#writes.delete(id)) as Promise<boolean>
  }

  /**
   * Undefined when the request fails for whatever reason or the reply has no id, so the caller
   * need not tell these apart.
   */
  async #sessionNamed(id: string): Promise<string | undefined> {
    const found = Session.safeParse(await this.#ask('GET', `/session/${encodeURIComponent(id)}`).catch(() => null))
    return found.data?.id
  }

  /**
   * Our waiting writes take the same shape as the program's own questions, so an id from either
   * can go to `decide()`.
   */
  async permissions(): Promise<OpenCodePermissionRequest[]> {
    const writes = [...this.#writes].map(([id, { path }]) => ({ id, permission: 'write', patterns: [path] }))
    return [...writes, ...Waiting.parse(await this.#ask('GET', '/permission'))]
  }

  async decide(requestId: string, reply: 'once' | 'reject', message: string): Promise<void> {
    const write = this.#writes.get(requestId)
    if (write) write.settle(reply === 'once')
    else await this.#ask('POST', `/permission/${encodeURIComponent(requestId)}/reply`, { reply, message })
  }

  /** Without a limit of time: an answer comes when it is complete. */
  #ask(method: string, path: string, body?: object): Promise<unknown> {
    const { url } = this.#running ?? {}
    if (!url) throw new Error('本地执行端不可用，请启动本地执行端后重试')
    // Each request names our own folder as the directory, never the root of the grant.
    const address = new URL(`${path}?directory=${encodeURIComponent(this.folder)}`, url)
    const headers = { 'content-type': 'application/json' }
    return new Promise((done, failed) => {
      const asked = send(address, { method, headers, auth: `opencode:${this.#password}` }, (response) => {
        // Any status but 200 is a failure, and its body is read but not passed on.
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

const names = { system: '', user: '用户：', assistant: '助手：' }
const wordsOf = ({ role, content }: Turn['messages'][number]): string => names[role] + content

/**
 * The global flag is required by `matchAll` and lets `replace` reach each picture.
 */
const picture = /data:([\w/+.-]+);base64,[\w+/=]+/g

/** Pictures stand in the text of a question as addresses; a model looks at them as files. */
function partsOf(question: string): object[] {
  // The whole match becomes `url` and its first group `mime`: `data:image/png;base64,AAAA` gives a
  // file of type `image/png`, while the text keeps a short note in its place.
  const files = [...question.matchAll(picture)].map(([url, mime]) => ({
    type: 'file',
    mime,
    url,
    filename: 'screenshot',
  }))
  return [{ type: 'text', text: question.replace(picture, '（见附图）') }, ...files]
}
