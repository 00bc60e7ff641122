import { MAINTENANCE } from '#domain/access-denials.ts'
import { type Endpoint, needsNoWorkspace } from '#domain/endpoint.ts'
import { MAYBE_DONE } from '#domain/failures.ts'
import { recordOf } from '#domain/records.ts'
import { admit, IDLE_TOO_LONG, type SignedIn, sessionEnded } from '../access/access.ts'
import { endSession, markActive } from '../access/sessions.ts'
import { type AccessClaims, readAccessToken } from '../access/tokens.ts'
import { type Act, hasLogged, logAct } from '../audit/audit.ts'
import type { Db } from '../database/database.ts'
import { tooMuchAtOnce } from '../fair-turns.ts'
import { heardAs } from '../halts.ts'
import { isId } from '../ids.ts'
import { Refusal, refuse, tooManyRows } from '../refusal.ts'
import type { Origin, Service } from '../service.ts'
import type { Settings } from '../settings.ts'
import { compressedAnswer } from './compress.ts'
import { once, type StoredAnswer } from './idempotency.ts'
import { readBody, readQuery } from './input.ts'
import type { Answering, ApartHandler, Http, Transact } from './serve.ts'

type Work = Answering<Record<string, unknown>, unknown>
/** A handler once its types have done their work. */
export type AnyHandler = Work | ApartHandler<Record<string, unknown>, unknown>

export const answerRequest = (
  service: Service,
  http: Http,
  endpoint: Endpoint,
  handler: AnyHandler,
): Promise<Response> => heardAs(endpoint.route, () => answerOf(service, http, endpoint, handler))

/** The one road of every request: who asks, may they, is their input fine, the work, its trace in the audit log. */
async function answerOf(service: Service, http: Http, endpoint: Endpoint, handler: AnyHandler): Promise<Response> {
  const request = await open(service, http, endpoint)
  try {
    const isApart = 'apart' in handler
    if (http.req.header('x-sent-before') && (isApart || !request.key)) throw maybeDone()
    const answer = await (isApart ? workApart(request, handler.apart) : workInside(request, handler))
    checkLength(endpoint, answer.body)
    return await respond(http, endpoint, answer)
  } catch (error) {
    await noteFailure(request, error)
    throw error
  } finally {
    await request.raw.discard?.()
  }
}

/** A list without end would take the memory of everybody, and one that was cut would be taken for the whole. */
function checkLength({ mostRows }: Endpoint, body: unknown): void {
  const lists = [body, ...Object.values(Array.isArray(body) ? {} : recordOf(body))].filter(Array.isArray)
  if (lists.every(({ length }) => length <= mostRows)) return
  throw tooManyRows(mostRows)
}

/** Its answer was lost, and only work inside one transaction is stored together with its key. */
const maybeDone = () => refuse(409, MAYBE_DONE, '无法确认刚才的操作是否已经生效，请核对后再重试')

/** Only for the beginning: work under way is never given up half done. */
const patience = 20_000

type Incoming = Awaited<ReturnType<typeof open>>

/** What the request says of itself, before anybody has looked whether its caller may say so. */
async function open(service: Service, http: Http, endpoint: Endpoint) {
  const now = service.now()
  const origin = originOf(http, service.settings)
  const claims = endpoint.access === 'anyone' ? undefined : await claimsOf(http, service.settings, now)
  if (!claims && endpoint.access !== 'anyone') throw sessionEnded()
  const raw = await readBody(http, endpoint, service)
  const { address, requestId } = origin
  const workspaceId = namedWorkspace(http, endpoint, raw.json)
  const scope = { userId: claims?.userId, workspaceId, now, address, requestId, cause: endpoint.route }
  const mayComeTwice = claims && endpoint.method !== 'GET' && endpoint.reply.kind === 'json'
  const key = mayComeTwice ? http.req.header('idempotency-key') : undefined
  return { service, http, endpoint, now, origin, claims, raw, scope, key }
}

/** For work that opens its own transactions: the caller is let in before it, in one of their own. */
async function workApart(request: Incoming, work: Work): Promise<StoredAnswer> {
  const transact: Transact = (inside) => request.service.database.transact(request.scope, inside)
  const caller = await request.service.database.transact({ ...request.scope, patience }, async (db) => {
    const admitted = await callerOf(request, db)
    await noteActivity(request, db, admitted)
    return admitted
  })
  return { status: 200, body: await work({ ...(await inputOf(request)), ...caller, transact }) }
}

const workInside = (request: Incoming, work: Work): Promise<StoredAnswer> =>
  request.service.database.transact({ ...request.scope, patience }, async (db) => {
    const caller = await callerOf(request, db)
    const input = await inputOf(request)
    return onceForItsKey(request, db, async () => {
      let told: Act | undefined
      const record = (act: Act) => {
        told = act
      }
      const body = await work({ ...input, ...caller, db, record })
      const act = told ?? unnamedAct(request, db)
      if (act) await logAct(db, act)
      await noteActivity(request, db, caller)
      return { status: 200, body }
    })
  })

const callerOf = async ({ endpoint, claims, scope, origin, now }: Incoming, db: Db) => {
  const [{ access, route, act }, { workspaceId }, { address }] = [endpoint, scope, origin]
  const caller = claims && (await admit(db, { access, route, claims, workspaceId, address, now }))
  // A tool may hold the person's rights, and read what strangers have written for it.
  if (caller?.user.isTool && act?.[0] === 'confirm')
    throw refuse(403, 'PERSON_REQUIRED', '该操作须由您本人确认，请登录 Zelmora 后确认')
  return caller
}

/** Read after the caller was let in: only people with the right learn what is wrong with their input. */
const inputOf = async ({ service, http, endpoint, now, origin, raw, scope }: Incoming) => ({
  now,
  origin,
  service,
  http,
  params: http.req.param(),
  query: readQuery(http, endpoint),
  body: await raw.checked(scope),
})

/** Last in its transaction, so that the session's row is locked for a moment only. */
async function noteActivity(
  { endpoint, now }: Incoming,
  db: Db,
  caller: { user: SignedIn } | undefined,
): Promise<void> {
  if (caller && !endpoint.isBackground) await markActive(db, caller.user, now)
}

function onceForItsKey(
  { service: { settings }, http, endpoint, claims, scope, raw, key }: Incoming,
  db: Db,
  work: () => Promise<StoredAnswer>,
): Promise<StoredAnswer> {
  if (!key || !claims) return work()
  const route = `${endpoint.method} ${http.req.path}`
  return once(
    db,
    { userId: claims.userId, workspaceId: scope.workspaceId },
    { key, route, body: raw.text, settings },
    work,
  )
}

/** A write as its endpoint names it; its handler may know more. */
function actOf({ endpoint, http }: Pick<Incoming, 'endpoint' | 'http'>): Act | undefined {
  if (!endpoint.act) return undefined
  const [action, entityType] = endpoint.act
  return { action, entityType, entityId: Object.values(http.req.param()).findLast(isId) }
}

/** What the contract says of a write that has told the log nothing itself. */
function unnamedAct(request: Incoming, db: Db): Act | undefined {
  const act = actOf(request)
  return act && !hasLogged(db, act.entityType) ? act : undefined
}

async function respond(http: Http, endpoint: Endpoint, { status, body }: StoredAnswer): Promise<Response> {
  if (body instanceof Response) return body
  if (body === undefined) return http.body(null, 204)
  // As a text it would be gone through twice more, for its length and on its way out.
  const bytes = new TextEncoder().encode(JSON.stringify(body))
  const packed = await compressedAnswer(endpoint, http.req.header('accept-encoding'), bytes)
  const headers = {
    'content-type': 'application/json',
    ...(packed && { 'content-encoding': 'gzip', vary: 'accept-encoding' }),
  }
  return http.body(packed ?? bytes, status as 200, headers)
}

async function noteFailure(request: Incoming, error: unknown): Promise<void> {
  const { service, claims, scope, now } = request
  if (!claims) return
  const { transact } = service.database
  if (error instanceof Refusal && error.body.code === IDLE_TOO_LONG) {
    await transact(scope, (db) => endSession(db, claims.sessionId, now))
  }
  if (error instanceof Refusal && error.lasting) await transact(scope, error.lasting)
  const act = actOf(request)
  if (!act || isStranger(error) || wasNeverBegun(error)) return
  const errorMessage = error instanceof Refusal ? `${error.body.code}: ${error.message}` : 'INTERNAL_ERROR'
  await transact(scope, (db) => logAct(db, act, { status: 'failed', errorMessage })).catch(() => {})
}

/** A refused write leaves its trace too, unless the caller had no business in the workspace at all. */
const isStranger = (error: unknown): boolean =>
  error instanceof Refusal && (error.status === 401 || !!error.body.reason_code?.startsWith('MEMBERSHIP'))

/** Its trace would have to wait where the request did, or tells nothing of the record. */
const wasNeverBegun = (error: unknown): boolean =>
  error instanceof Refusal && [tooMuchAtOnce, MAINTENANCE, MAYBE_DONE].includes(error.body.code)

async function claimsOf(http: Http, settings: Settings, now: Date): Promise<AccessClaims | undefined> {
  const [, token] = /^Bearer (.+)$/.exec(http.req.header('authorization') ?? '') ?? []
  return token ? readAccessToken(token, settings.TOKEN_SECRET, now) : undefined
}

/** The header says where the caller works; whatever else names a workspace must agree with it. */
function namedWorkspace(http: Http, endpoint: Endpoint, json: unknown): string | undefined {
  if (needsNoWorkspace(endpoint.access)) return undefined
  const body = recordOf(json)
  const named = [
    http.req.header('x-workspace-id'),
    http.req.param('workspace_id'),
    http.req.query('workspace_id'),
    body.workspace_id,
    body.p_workspace_id,
  ].filter((id) => typeof id === 'string' && id !== '')
  const [first] = named
  if (named.some((id) => id !== first || !isId(String(id)))) {
    throw refuse(403, 'FORBIDDEN', '这条记录不属于当前工作区。', { reason_code: 'RESOURCE_SCOPE_MISMATCH' })
  }
  return first as string | undefined
}

export function originOf(http: Http, settings: Settings): Origin {
  const socket = (http.env as { incoming?: { socket: { remoteAddress?: string } } } | undefined)?.incoming?.socket
  const forwarded = settings.TRUST_PROXY ? http.req.header('x-forwarded-for')?.split(',').at(-1)?.trim() : undefined
  return {
    address: (forwarded || socket?.remoteAddress || 'unknown').replace(/^::ffff:/, ''),
    device: (http.req.header('user-agent') ?? '').slice(0, 300),
    requestId: http.get('requestId'),
  }
}
