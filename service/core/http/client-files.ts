import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { extname, join } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'
import { Hono } from 'hono'
import type { Settings } from '../settings.ts'

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.webmanifest': 'application/manifest+json; charset=utf-8',
  '.md': 'text/markdown; charset=utf-8',
  '.txt': 'text/plain; charset=utf-8',
  '.xml': 'application/xml; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
}

/** The page may also reach the service under its public address, from which it is given pictures. */
function policyFor({ API_URL, PUBLIC_URL }: Settings): string {
  const service = [API_URL, PUBLIC_URL].flatMap((address) => (address ? [new URL(address).origin] : []))
  // An address in `https` doesn't cover sockets to the same host.
  const sockets = service.map((origin) => origin.replace(/^http/, 'ws'))
  const pictures = ["img-src 'self' data: blob:", ...service].join(' ')
  const connections = ["connect-src 'self'", ...service, ...sockets].join(' ')
  return [...basicPolicy, pictures, connections].join('; ')
}

const basicPolicy = [
  "default-src 'self'",
  "script-src 'self'",
  // Large workbooks are packed and unpacked by workers that their library makes itself.
  "worker-src 'self' blob:",
  // Floating panels are placed by style attributes.
  "style-src 'self' 'unsafe-inline'",
  "font-src 'self'",
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'self'",
  "frame-ancestors 'none'",
]

const packings = {
  br: (body: Buffer) => promisify(brotliCompress)(body, { params: { [constants.BROTLI_PARAM_QUALITY]: 10 } }),
  gzip: (body: Buffer) => promisify(gzip)(body),
}
type Packing = keyof typeof packings

interface File {
  body: Buffer
  type: string
  /** What the build has not packed is, when it is first asked for. */
  packed: Partial<Record<Packing, Promise<Buffer>>>
}

const beside = ['/help.css', '/favicon.ico', '/zelmora.png']

/**
 * What the help centre's own host answers with. The client isn't there: its first page would send readers on to the help
 * centre, and so back to itself.
 */
function helpFile(path: string): string {
  if (path === '/') return '/guides/index.html'
  if (extname(path) === '') return `${path.replace(/\/$/, '')}/index.html`
  return (extname(path) === '.html' && path !== '/index.html') || beside.includes(path) ? path : ''
}

/** The names of built assets change with their content; everything else may change under its name. */
function keepingOf(path: string): string {
  if (path.startsWith('/assets/')) return 'public, max-age=31536000, immutable'
  // Asked to learn whether what was kept is out of date.
  return path === '/version.json' ? 'no-store' : 'no-cache'
}

/** Serves the built client: files under their own names, its page for every other address that a person opens. */
export function clientFiles(folder: string, settings: Settings): Hono {
  const policy = policyFor(settings)
  const files = existsSync(folder) ? load(folder) : new Map<string, File>()
  const app = new Hono()
  app.get('*', async (http) => {
    const path = readable(http.req.path)
    const isPage = extname(path) === ''
    const { hostname } = new URL(http.req.url)
    const isHelp = hostname === settings.HELP_HOST
    const name = path === '/' ? '/index' : path.replace(/\/$/, '')
    const page = () => files.get(`/public-pages/${hostname}${name}.html`) ?? files.get(`/public-pages${name}.html`)
    const file = isHelp ? files.get(helpFile(path)) : isPage ? (page() ?? files.get('/index.html')) : files.get(path)
    if (!file)
      return http.text(isPage && !isHelp ? 'The client has not been built: run "npm start".' : '404 Not Found', 404)
    const accepted = http.req.header('accept-encoding') ?? ''
    const packing = (['br', 'gzip'] as const).find((name) => accepted.includes(name) && isPackable(file))
    const headers = new Headers({
      'content-type': file.type,
      'cache-control': keepingOf(path),
      vary: 'accept-encoding',
    })
    if (packing) headers.set('content-encoding', packing)
    if (file.type.startsWith('text/html')) {
      headers.set('content-security-policy', policy)
      headers.set('x-frame-options', 'DENY')
      headers.set('permissions-policy', 'camera=(self), microphone=(), geolocation=()')
    }
    return new Response(new Uint8Array(packing ? await packed(file, packing) : file.body), { headers })
  })
  return app
}

function readable(path: string): string {
  try {
    return decodeURI(path)
  } catch {
    return path
  }
}

/** What the build has packed stands beside each file. */
const packedEnding = '.br'

function load(folder: string): Map<string, File> {
  const entries = readdirSync(folder, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile())
  const paths = new Set(entries.map(({ parentPath, name }) => join(parentPath, name)))
  const files = [...paths].filter((path) => !path.endsWith(packedEnding))
  return new Map(
    files.map((path) => {
      const type = types[extname(path)] ?? 'application/octet-stream'
      const packed = paths.has(path + packedEnding) ? { br: Promise.resolve(readFileSync(path + packedEnding)) } : {}
      return [path.slice(folder.length).replaceAll('\\', '/'), { body: readFileSync(path), type, packed }]
    }),
  )
}

const isPackable = ({ body, type }: File): boolean =>
  body.length >= 1000 && !/image\/(png|webp|x-icon)|font|octet/.test(type)

function packed(file: File, packing: Packing): Promise<Buffer> {
  file.packed[packing] ??= packings[packing](file.body)
  return file.packed[packing]
}
