import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import type { Settings } from '../settings.ts'

/** What lies there by accident (`.env`, `notes~`, a folder's own data) is for nobody. */
const plainName = '[A-Za-z0-9][A-Za-z0-9._-]*'

/** The clients' packages as the operator has put them there, with their checksums. */
export function downloads({ DATA_DIR, DOWNLOADS_DIR = join(DATA_DIR, 'downloads') }: Settings): Hono {
  mkdirSync(DOWNLOADS_DIR, { recursive: true })
  const app = new Hono()
  app.get(
    `/downloads/:file{${plainName}}`,
    serveStatic({
      root: DOWNLOADS_DIR,
      rewriteRequestPath: (path) => path.replace('/downloads/', '/'),
      onFound: (_, http) => {
        http.header('content-disposition', 'attachment')
        // A package may change and keep its name.
        http.header('cache-control', 'no-cache')
      },
    }),
  )
  app.get('/downloads/*', (http) => http.text('404 Not Found', 404))
  return app
}
