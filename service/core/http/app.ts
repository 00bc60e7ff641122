import { type Context, Hono, type MiddlewareHandler } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { cors } from 'hono/cors'
import type { Endpoint } from '#domain/endpoint.ts'
import { LARGEST_FILE, MEGABYTE, UPLOAD_LIMIT_RANGE } from '#domain/files.ts'
import { DatabaseGone } from '../database/database.ts'
import { databaseError } from '../database/database-error.ts'
import { hasSpace } from '../free-space.ts'
import { newId } from '../ids.ts'
import { logError } from '../log.ts'
import { Refusal, refuse } from '../refusal.ts'
import type { Service } from '../service.ts'
import { clientOrigins } from '../settings.ts'
import type { Noted, Served } from './serve.ts'

/** Sites and shells that load the client from elsewhere; exact origins, since credentials travel along. */
function crossOrigin({ settings }: Service): MiddlewareHandler {
  const allow = cors({
    origin: [...clientOrigins(settings, '')].filter(Boolean),
    credentials: true,
    allowHeaders: [
      'authorization',
      'content-type',
      'idempotency-key',
      'x-sent-before',
      'x-workspace-id',
      'x-zelm-channel',
    ],
    exposeHeaders: ['content-disposition', 'x-request-id'],
    maxAge: 86_400,
  })
  return async (http, next) => {
    if (http.req.header('origin')) return allow(http, next)
    // The page's own reads name no origin, and are spared the copy that `cors` makes of every answer.
    await next()
    http.res.headers.append('vary', 'Origin')
  }
}

/**
 * Any website can make a browser send a form here. The answer's cookie would then sign its visitor in as a stranger,
 * who reads whatever is entered from there on.
 */
const refuseForeignForms = ({ settings }: Service): MiddlewareHandler => {
  const known = clientOrigins(settings, '')
  return async ({ req }, next) => {
    const isForeign = ['cross-site', 'same-site'].includes(req.header('sec-fetch-site') ?? '')
    if (req.method === 'GET' || !isForeign || known.has(req.header('origin') ?? '')) return next()
    return answer(refuse(403, 'FOREIGN_ORIGIN', '请求来自其他网站，已被拒绝'))
  }
}

/** The HTTP side of the service: every endpoint under its address, and every failure as a coded answer. */
export function createApp(service: Service, served: Served[]): Hono<Noted> {
  const app = new Hono<Noted>()
  app.use('*', async (http, next) => {
    http.set('requestId', newId())
    await next()
    // `http.header` would copy the whole answer each time.
    const { headers } = http.res
    headers.set('x-request-id', http.get('requestId'))
    headers.set('x-content-type-options', 'nosniff')
    headers.set('referrer-policy', 'strict-origin-when-cross-origin')
    if (!headers.has('cache-control')) headers.set('cache-control', 'no-store')
  })
  for (const path of ['/api/*', '/uploads/*', '/downloads/*', '/health']) app.use(path, crossOrigin(service))
  app.use('*', refuseForeignForms(service))
  const tooLarge = () => answer(refuse(413, 'TOO_LARGE', '提交的内容过大，请减少内容后重试'))
  // Where the size isn't told before, it is counted as the file arrives. A form is a little larger than its file.
  const uploadOf =
    (largest: number): MiddlewareHandler =>
    async (http, next) =>
      Number(http.req.header('content-length') ?? 0) > largest + MEGABYTE ? tooLarge() : next()
  const unread: MiddlewareHandler = (_, next) => next()
  const limitOf = ({ body, largestBody, hasSetLimit }: Endpoint): MiddlewareHandler => {
    if (body === 'upload') return uploadOf(hasSetLimit ? UPLOAD_LIMIT_RANGE.max : LARGEST_FILE)
    return body ? bodyLimit({ maxSize: largestBody, onError: tooLarge }) : unread
  }

  app.get('/health', async (http) => {
    const isWell = (await hasSpace(service.settings.DATA_DIR)) && (await service.database.canWrite())
    return http.json({ status: isWell ? 'ok' : 'unavailable' }, isWell ? 200 : 503)
  })
  for (const { endpoint, answer: respond } of bySpecificity(served)) {
    app.on(endpoint.method, endpoint.path, limitOf(endpoint), (http, next) =>
      endpoint.access !== 'anyone' && isNavigation(http) ? next() : respond(service, http),
    )
  }
  app.all('/api/*', () => answer(refuse(404, 'NOT_FOUND', '请求的地址不存在，请刷新页面后重试')))
  app.onError((error, http) => {
    if (error instanceof Refusal) return answer(error)
    logError(error, { requestId: http.get('requestId'), route: `${http.req.method} ${http.req.routePath}` })
    return answer(refusalFor(error))
  })
  return app
}

/** A person opens an address without a token: if a page of the client has the same address, they mean the page. */
const isNavigation = ({ req }: Context): boolean =>
  req.method === 'GET' && !req.header('authorization') && !!req.header('accept')?.includes('text/html')

const answer = ({ status, body }: Refusal): Response => Response.json(body, { status })

function refusalFor(error: unknown): Refusal {
  if (error instanceof DatabaseGone) return refuse(503, 'UNAVAILABLE', '服务正在恢复，请稍后重试')
  const code = databaseError(error)?.code
  if (code === '23505') return refuse(409, 'CONFLICT', '已有相同的记录，请刷新后重试')
  if (code === '22021' || code === '22P05')
    return refuse(422, 'VALIDATION_ERROR', '内容包含无法保存的字符，请删除后重试')
  if (code === '22003') return refuse(422, 'VALIDATION_ERROR', '数字超出可以处理的范围，请核对后重试')
  if (code === '23503') return refuse(409, 'CONFLICT', '这条记录与其他记录相关联，请刷新后重试')
  return new Refusal(500, { code: 'INTERNAL_ERROR', message: '服务暂时出现问题，请稍后重试' })
}

/** Fixed segments before parameters, so that "/batch" is not taken for an id. In the order of code points, "~" is last. */
const bySpecificity = (served: Served[]): Served[] =>
  [...served].sort((one, other) => (rank(one.endpoint.path) < rank(other.endpoint.path) ? -1 : 1))

const rank = (path: string): string => path.replace(/:[^/]+/g, '~')
