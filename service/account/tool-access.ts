/*
 * Lets a program on the user's machine act for them in one workspace, by OAuth's authorization
 * code flow with PKCE. Reading checks the request and shows which scopes would be granted.
 * Deciding checks everything again and stores a hashed code, bound to client, redirect address,
 * challenge, workspace and scopes. The exchange has no signed-in user: it learns all of that from
 * the stored row, spends the row and opens a session limited to that workspace and those scopes.
 */
import { and, eq, gt } from 'drizzle-orm'
import { type ToolRequest, toolAccessApi } from '#domain/account/tool-access.ts'
import { delegablePermissions } from '#domain/permissions.ts'
import { admit, type SignedIn } from '../core/access/access.ts'
import { openSession } from '../core/access/sessions.ts'
import { accessTokenMinutes } from '../core/access/tokens.ts'
import { type Db, within } from '../core/database/database.ts'
import { serve } from '../core/http/serve.ts'
import { isId } from '../core/ids.ts'
import { Refusal, refuse } from '../core/refusal.ts'
import { hashOf, newSecret } from '../core/secrets.ts'
import type { Origin } from '../core/service.ts'
import { listWorkspaces } from '../workspaces/index.ts'
import { lockUser } from './sign-in.ts'
import { oauthCodes } from './tables.ts'

const codeMinutes = 5

interface Client {
  name: string
  channel: 'user_cli' | 'local_connection'
  /** Besides the user's own machine, where every client may listen. */
  appAddress?: string
}

/**
 * A redirect address must equal the client's appAddress or be a loopback one. A client without an
 * appAddress has only the second way.
 */
const clients = new Map<string, Client>([
  ['zelmora-cli', { name: 'Zelmora CLI', channel: 'user_cli' }],
  ['zelmora-desktop', { name: 'Zelmora Desktop', channel: 'local_connection', appAddress: 'zelmora://oauth/callback' }],
  ['zelmora-ide', { name: 'Zelmora 开发环境', channel: 'local_connection' }],
])

/** Worded twice: for the tool by the standard's codes, for the person in Chinese. */
const refuseTool = (error: string, description: string): Refusal =>
  refuse(400, error.toUpperCase(), description, { error, error_description: description })

/**
 * Port and path are free, because a local tool listens wherever it finds room. URL keeps the
 * brackets around an IPv6 host, hence '[::1]' in the list. An address with a fragment is turned
 * down, as is https.
 */
const isLoopback = (address: string): boolean => {
  const url = URL.canParse(address) ? new URL(address) : undefined
  return url?.protocol === 'http:' && ['127.0.0.1', '[::1]', 'localhost'].includes(url.hostname) && url.hash === ''
}

interface Checked {
  client: Client
  clientId: string
  redirectUri: string
}

/**
 * Must come before anything is sent to the redirect address: returnTo itself checks nothing.
 */
function checkClient({ client_id: clientId = '', redirect_uri: redirectUri = '' }: ToolRequest): Checked {
  const client = clients.get(clientId)
  if (!client) throw refuseTool('invalid_client', '未知的本机工具，请更新工具后重试')
  if (redirectUri !== client.appAddress && !isLoopback(redirectUri)) {
    throw refuseTool('invalid_request', '回调地址无效：只能返回本机或已登记的应用')
  }
  return { client, clientId, redirectUri }
}

function checkRequest(asked: ToolRequest): Checked & { challenge: string; scopes: string[] } {
  const checked = checkClient(asked)
  if (asked.response_type !== 'code') throw refuseTool('unsupported_response_type', '授权请求无效，请更新工具后重试')
  const { code_challenge: challenge = '', scope = '' } = asked
  // A SHA-256 hash has 32 bytes, which make 43 characters of base64url without padding. The method
  // 'plain' would send the verifier itself, so it is refused.
  if (asked.code_challenge_method !== 'S256' || !/^[\w-]{43}$/.test(challenge)) {
    throw refuseTool('invalid_request', '授权请求缺少安全校验（PKCE），请更新工具后重试')
  }
  // Doubled spaces leave empty parts, which are dropped, and repeats count once: 'a  b a' becomes
  // a and b.
  const scopes = [...new Set(scope.split(' ').filter(Boolean))]
  if (scopes.length === 0) throw refuseTool('invalid_scope', '授权请求没有说明需要哪些权限，请更新工具后重试')
  return { ...checked, challenge, scopes }
}

interface Asking {
  db: Db
  user: SignedIn
  origin: Origin
  now: Date
}

/** What was asked for, is held in that workspace now, and may be handed on. */
async function grant({ db, user, origin, now }: Asking, workspaceId: string, scopes: string[]) {
  const claims = { userId: user.id, sessionId: user.sessionId }
  // Also catches the empty string that deciding passes on when no workspace was chosen.
  if (!isId(workspaceId)) throw refuseTool('invalid_request', '找不到这个工作区，请重新选择')
  const { address } = origin
  // Membership and permissions are looked up at this moment, so a role changed since the consent
  // page was shown already counts.
  const { member } = await within(db, workspaceId, () =>
    admit(db, { access: 'member', claims, workspaceId, address, now }),
  ).catch((error: unknown) => {
    // Only a refusal becomes access_denied. A failing database stays an error and is not passed
    // off as a decision about the user.
    throw error instanceof Refusal ? refuseTool('access_denied', error.message) : error
  })
  const delegable: string[] = delegablePermissions(member?.permissions ?? [])
  return {
    granted: scopes.filter((scope) => delegable.includes(scope)),
    denied: scopes.filter((scope) => !delegable.includes(scope)),
  }
}

/**
 * Adds to the address's own query: '/done?from=cli' with an error becomes
 * '/done?from=cli&error=access_denied'. A parameter of the same name is replaced, and an undefined
 * one, such as a state the tool never sent, is left out.
 */
function returnTo(address: string, parameters: Record<string, string | undefined>): { redirect_uri: string } {
  const url = new URL(address)
  for (const [name, value] of Object.entries(parameters)) {
    if (value !== undefined) url.searchParams.set(name, value)
  }
  return { redirect_uri: url.href }
}

export const toolRoutes = serve(toolAccessApi, {
  read: async ({ query, db, user, origin, now }) => {
    const { client, scopes } = checkRequest(query)
    const workspaces = await listWorkspaces(db, user.id)
    // An empty workspace_id counts as none chosen yet: the page then gets the list of workspaces
    // and two empty scope lists.
    const workspaceId = query.workspace_id || null
    const { granted, denied } = workspaceId
      ? await grant({ db, user, origin, now }, workspaceId, scopes)
      : { granted: [], denied: [] }
    return {
      client: { name: client.name },
      authorization_channel: client.channel,
      workspace_id: workspaceId,
      workspace_name: workspaces.find(({ id }) => id === workspaceId)?.name ?? null,
      workspaces: workspaces.map(({ id, name, legal_name, industry }) => ({ id, name, legal_name, industry })),
      granted_scopes: granted,
      denied_scopes: denied,
    }
  },

  decide: async ({ body, db, user, origin, now, record }) => {
    const { state } = body
    // A denial needs only a known client and a valid address, so it reaches the tool even if the
    // challenge or the scopes are faulty.
    if (body.decision === 'deny') return returnTo(checkClient(body).redirectUri, { error: 'access_denied', state })
    const { clientId, redirectUri, challenge, scopes } = checkRequest(body)
    const workspaceId = body.workspace_id ?? ''
    const { granted } = await grant({ db, user, origin, now }, workspaceId, scopes)
    // Part of what was asked is enough: with two of three scopes granted the code is made for
    // those two.
    if (granted.length === 0) throw refuseTool('invalid_scope', '您在此工作区没有可授予的权限')
    const code = newSecret()
    // Only the hash is kept; the code itself travels in the redirect address. It runs out 5 ×
    // 60,000 ms, or five minutes, after now.
    await db.insert(oauthCodes).values({
      codeHash: hashOf(code),
      clientId,
      redirectUri,
      challenge,
      userId: user.id,
      toolWorkspaceId: workspaceId,
      scopes: granted,
      expiresAt: new Date(now.getTime() + codeMinutes * 60_000),
    })
    record({ action: 'authorize_tool', entityType: 'user', entityId: user.id, newValues: { clientId, workspaceId } })
    return returnTo(redirectUri, { code, state })
  },

  exchange: async ({ body, db, origin, now, service }) => {
    if (body.grant_type !== 'authorization_code') throw refuseTool('unsupported_grant_type', '不支持这种授权方式')
    const live = and(eq(oauthCodes.codeHash, hashOf(body.code ?? '')), gt(oauthCodes.expiresAt, now))
    // This first read only tells whose code it is, so that the user's row can be locked before the
    // code is taken. setPassword goes in the same order, first the user and then the codes. If it
    // is ahead, lockUser waits for it, and the delete below finds the code already gone.
    const [found] = await db.select().from(oauthCodes).where(live)
    const user = found && (await lockUser(db, found.userId))
    // The delete is what spends the code: of two calls at once, one gets the row back and the
    // other gets nothing.
    const [code] = await db.delete(oauthCodes).where(live).returning()
    const isTheirs =
      code?.clientId === body.client_id &&
      code?.redirectUri === body.redirect_uri &&
      code?.challenge === hashOf(body.code_verifier ?? '')
    // One message covers every cause, so the caller does not learn which check failed. The ban is
    // read from the locked row.
    if (!code || !isTheirs || !user || user.bannedAt)
      throw refuseTool('invalid_grant', '授权码无效或已过期，请重新授权')
    const { toolWorkspaceId: workspaceId, scopes } = code
    const opened = await openSession(db, user.id, origin, service.settings, now, { workspaceId, scopes })
    return {
      access_token: opened.accessToken,
      refresh_token: opened.refreshToken,
      token_type: 'Bearer',
      expires_in: accessTokenMinutes * 60,
      scope: scopes.join(' '),
      workspace_id: workspaceId,
    }
  },
})
