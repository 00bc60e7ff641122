/*
 * Takes each request from HTTP to its handler and back. `serve` pairs the endpoints of a contract
 * with their handlers, and `travel` leads every request through token, body and workspace, then
 * through admission, input checks and the handler. A plain handler works inside the request's
 * transaction, while one wrapped by `apart` runs after admission has been committed and opens its
 * own. Errors are thrown on, after an idle session has been ended or a failed write recorded in a
 * separate transaction.
 */
import type { Context } from 'hono'
import type { z } from 'zod'
import {
  type Access,
  type Contract,
  type Endpoint,
  needsNoWorkspace,
  type Params,
  type RawResponse,
  type Route,
  type upload,
} from '#domain/contract.ts'
import { admit, IDLE_TOO_LONG, type Member, type SignedIn, sessionEnded } from './access.ts'
import { type Act, type Actor, recordAct } from './audit.ts'
import type { Database, Db, Scope } from './database.ts'
import { once, type StoredAnswer } from './idempotency.ts'
import { isId } from './ids.ts'
import { readBody, readQuery } from './input.ts'
import { Refusal, refuse } from './refusal.ts'
import { endSession, markActive } from './sessions.ts'
import type { Settings } from './settings.ts'
import { readAccessToken } from './tokens.ts'

/** What every part of the service works with. */
export interface Service {
  settings: Settings
  database: Database
  now: () => Date
}

/** What the app notes on each request. */
export interface Noted {
  Variables: { requestId: string }
}
type Http = Context<Noted>

/** Where a request came from. */
export interface Origin {
  address: string
  device: string
  requestId: string
}

type Output<Schema> = Schema extends z.ZodType ? z.output<Schema> : Schema extends typeof upload ? FormData : undefined

/**
 * At run time this is whatever `admit` returns, spread into the handler's input, so the two have
 * to agree.
 */
type Caller<Allowed extends Access> = Allowed extends 'anyone'
  ? object
  : Allowed extends 'signed-in' | 'operator'
    ? { user: SignedIn }
    : { user: SignedIn; member: Member }

type Input<R extends Route, Query, Body> = {
  params: Params<R>
  query: Output<Query>
  body: Output<Body>
  now: Date
  origin: Origin
  service: Service
  http: Http
}

/** Inside the request's one transaction. */
type Inside = {
  db: Db
  /** Names the write in the audit log; without it the log holds the route. */
  record: (act: Act) => void
}
export type Transact = <T>(work: (db: Db) => Promise<T>) => Promise<T>
/** For work that must not hold a transaction open, such as hashing a password: it opens short ones itself. */
type Apart = { transact: Transact }

type Answering<Given, Answer> = (given: Given) => Answer | Promise<Answer>
export interface ApartHandler<Given, Answer> {
  apart: Answering<Given, Answer>
}

/**
 * The wrapping object is what `travel` tells the two kinds by; both are plain functions otherwise.
 */
export const apart = <Given, Answer>(work: Answering<Given, Answer>): ApartHandler<Given, Answer> => ({ apart: work })

type Sent<Answer> = Answer extends RawResponse ? Response : Answer

type HandlerOf<E> =
  E extends Endpoint<infer R, infer Query, infer Body, infer Answer, infer Allowed>
    ?
        | Answering<Input<R, Query, Body> & Caller<Allowed> & Inside, Sent<Answer>>
        | ApartHandler<Input<R, Query, Body> & Caller<Allowed> & Apart, Sent<Answer>>
    : never

export interface Served {
  endpoint: Endpoint
  answer: (service: Service, http: Http) => Promise<Response>
}

/** Binds each entry of a contract to its handler; all of them take the same road. */
export const serve = <C extends Contract>(contract: C, handlers: { [Name in keyof C]: HandlerOf<C[Name]> }): Served[] =>
  Object.entries(contract).map(([name, endpoint]) => ({
    endpoint,
    // `Object.entries` loses which handler belongs to which endpoint, hence the cast; `HandlerOf`
    // has checked the pairs already.
    answer: (service, http) => travel(service, http, endpoint, handlers[name] as unknown as AnyHandler),
  }))

type Given = Record<string, unknown>
type AnyHandler = Answering<Given, unknown> | ApartHandler<Given, unknown>

async function travel(service: Service, http: Http, endpoint: Endpoint, handler: AnyHandler): Promise<Response> {
  // Read once, so that admission, activity and audit entries of one request agree on the time.
  const now = service.now()
  const origin = originOf(http, service.settings)
  // Where anyone may call, a token isn't even looked at, so a stale one does no harm.
  const claims = endpoint.access === 'anyone' ? undefined : await claimsOf(http, service.settings, now)
  if (!claims && endpoint.access !== 'anyone') throw sessionEnded()

  // Read before any transaction opens, so that a slow upload holds none. What is thrown up to the
  // `try` leaves no failed entry in the audit log.
  const raw = await readBody(http, endpoint)
  const workspaceId = namedWorkspace(http, endpoint, raw.json)
  const scope: Scope = { userId: claims?.userId, workspaceId }
  const actor: Actor = { ...origin, userId: claims?.userId, workspaceId }
  const { access, route } = endpoint
  const admitted = async (db: Db) =>
    claims && (await admit(db, { access, route, claims, workspaceId, address: origin.address, now }))
  /** Last in its transaction, so that the session's row is locked for a moment only. */
  const noteActivity = async (db: Db, caller: { user: SignedIn } | undefined) => {
    // Background requests don't count as activity.
    if (caller && !endpoint.isBackground) await markActive(db, caller.user, now)
  }
  /** Only people with the right learn what is wrong with their input. */
  const input = () => ({ params: http.req.param(), query: readQuery(http, endpoint), body: raw.checked() })
  const common = { now, origin, service, http }

  try {
    if ('apart' in handler) {
      // Committed before the handler starts, so the activity stays noted even if the handler
      // fails.
      const caller = await service.database.transact(scope, async (db) => {
        const caller = await admitted(db)
        await noteActivity(db, caller)
        return caller
      })
      const transact: Transact = (work) => service.database.transact(scope, work)
      // `input()` is called only here, after admission, and throws before the handler has done
      // anything.
      const answer = await handler.apart({ ...common, ...input(), ...caller, transact })
      return respond(http, { status: 200, body: answer })
    }
    const answer = await service.database.transact(scope, async (db) => {
      const caller = await admitted(db)
      const given = { ...common, ...input(), ...caller, db }
      if (endpoint.method === 'GET') {
        const body = await handler({ ...given, record: () => {} })
        await noteActivity(db, caller)
        return { status: 200, body }
      }
      const work = async (): Promise<StoredAnswer> => {
        // Stands unless the handler calls `record`; if it does so several times, the last call
        // counts.
        let act: Act = { action: verbs[endpoint.method], entityType: endpoint.path }
        const record = (told: Act) => {
          act = told
        }
        const body = await handler({ ...given, record })
        // In the same transaction as the write, so that neither is kept without the other.
        if (endpoint.isLogged) await recordAct(db, actor, act, now)
        await noteActivity(db, caller)
        return { status: 200, body }
      }
      const key = http.req.header('idempotency-key')
      // Without a key or a signed-in user, or where the reply isn't JSON, the work simply runs on
      // each request.
      if (!key || !claims || endpoint.reply.kind !== 'json') return work()
      // The path as requested, with its ids, so that one key used on two records makes two
      // different routes.
      const route = `${endpoint.method} ${http.req.path}`
      return once(db, { userId: claims.userId, workspaceId }, { key, route, body: raw.text }, work)
    })
    return respond(http, answer)
  } catch (error) {
    // The refusal has undone the request's transaction, and the end of the session would have been
    // undone with it.
    if (claims && error instanceof Refusal && error.body.code === IDLE_TOO_LONG) {
      await service.database.transact(scope, (db) => endSession(db, claims.sessionId, now))
    }
    if (endpoint.method !== 'GET' && endpoint.isLogged && claims)
      await recordFailure(service, scope, actor, endpoint, error, now)
    throw error
  }
}

const verbs = { GET: 'view', POST: 'create', PUT: 'update', PATCH: 'update', DELETE: 'delete' } as const

function respond(http: Http, { status, body }: StoredAnswer): Response {
  // A finished `Response` goes out as it is, and `status` is ignored.
  if (body instanceof Response) return body
  // A handler that returns nothing gives 204, whatever `status` says.
  return body === undefined ? http.body(null, 204) : http.json(body as object, status as 200)
}

/** A refused write leaves its trace too, unless the caller had no business in the workspace at all. */
async function recordFailure(
  service: Service,
  scope: Scope,
  actor: Actor,
  endpoint: Endpoint,
  error: unknown,
  now: Date,
): Promise<void> {
  if (error instanceof Refusal && (error.status === 401 || error.body.reason_code?.startsWith('MEMBERSHIP'))) return
  const act: Act = { action: verbs[endpoint.method], entityType: endpoint.path }
  // Of an unexpected error the audit log learns only that there was one, not its text.
  const errorMessage = error instanceof Refusal ? `${error.body.code}: ${error.message}` : 'INTERNAL_ERROR'
  // If even this entry can't be written, the caller still gets the original error.
  await service.database
    .transact(scope, (db) => recordAct(db, actor, act, now, { status: 'failed', errorMessage }))
    .catch(() => {})
}

async function claimsOf(http: Http, settings: Settings, now: Date) {
  // "Bearer abc" gives "abc"; a missing header or another scheme gives `undefined`.
  const [, token] = /^Bearer (.+)$/.exec(http.req.header('authorization') ?? '') ?? []
  return token ? readAccessToken(token, settings.TOKEN_SECRET, now) : undefined
}

/** The header says where the caller works; whatever else names a workspace must agree with it. */
function namedWorkspace(http: Http, endpoint: Endpoint, json: unknown): string | undefined {
  if (needsNoWorkspace(endpoint.access)) return undefined
  const body = typeof json === 'object' && json !== null ? (json as Given) : {}
  const named = [
    http.req.header('x-workspace-id'),
    http.req.param('workspace_id'),
    http.req.query('workspace_id'),
    body.workspace_id,
    body.p_workspace_id,
  ].filter((id) => typeof id === 'string' && id !== '')
  const [first] = named
  // Two different ids are refused, and so is a single one that is no id. If nothing names a
  // workspace, the list is empty and the result is `undefined`.
  if (named.some((id) => id !== first || !isId(String(id)))) {
    throw refuse(403, 'FORBIDDEN', '这条记录不属于当前工作空间。', { reason_code: 'RESOURCE_SCOPE_MISMATCH' })
  }
  return first as string | undefined
}

export function originOf(http: Http, settings: Settings): Origin {
  const socket = (http.env as { incoming?: { socket: { remoteAddress?: string } } } | undefined)?.incoming?.socket
  // Each proxy appends the address it was called from, so the last entry comes from the nearest
  // one: "a, b" gives "b". Earlier entries may be the caller's own invention.
  const forwarded = settings.TRUST_PROXY ? http.req.header('x-forwarded-for')?.split(',').at(-1)?.trim() : undefined
  // An IPv4 address that arrives in IPv6 form loses its prefix, so that one caller has one
  // address. Without a socket it is "unknown".
  return {
    address: (forwarded || socket?.remoteAddress || 'unknown').replace(/^::ffff:/, ''),
    device: (http.req.header('user-agent') ?? '').slice(0, 300),
    requestId: http.get('requestId'),
  }
}
