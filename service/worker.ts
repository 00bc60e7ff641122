/*
 * Starts one server process: reads the settings, opens the database, assembles the HTTP app with
 * its websockets, and listens. Once the port is bound, `comeToWork` is handed `takeDuty`, through
 * which this process can take on jobs and mails. What runs in the background leaves its ending
 * function in `background`; `stop` calls these first, then closes the server and last the
 * database. The flags `isOnDuty` and `stopping` keep the duty from starting twice or during
 * shutdown.
 */
import type { Server, ServerResponse } from 'node:http'
import { resolve } from 'node:path'
import { serve } from '@hono/node-server'
import { UPLOAD_LIMIT_RANGE } from '#domain/files.ts'
import { qrSocket } from './account/index.ts'
import { keepRunsGoing, takeOver } from './agent/index.ts'
import { familiesFor } from './changes.ts'
import { openDatabase } from './core/database/database.ts'
import { watchHalts } from './core/halts.ts'
import { createApp } from './core/http/app.ts'
import { clientFiles } from './core/http/client-files.ts'
import { downloads } from './core/http/downloads.ts'
import { giveUp, tellObstacle } from './core/http/obstacle.ts'
import { arrivalTime, clearAbandonedFiles } from './core/http/receive-form.ts'
import { endSlowRequests } from './core/http/slow-requests.ts'
import { socketServer, sockets } from './core/http/sockets.ts'
import { releaseJobs, startJobs } from './core/jobs/jobs.ts'
import { repeat } from './core/jobs/repeat.ts'
import { logError } from './core/log.ts'
import { deliverMails, postmanOf } from './core/news/mail-delivery.ts'
import { mailbox } from './core/news/mailbox.ts'
import { comeToWork, ownDatabase } from './core/processes/at-work.ts'
import { readSettings } from './core/settings.ts'
import { helpCentre } from './help/index.ts'
import { jobs } from './jobs.ts'
import { workspaceSocket } from './notifications/index.ts'
import { routes, toolbox } from './routes.ts'

const settings = readSettings(process.env)
const database = await ownDatabase().then(openDatabase).catch(giveUp)
const service = { settings, database, now: () => new Date() }

const app = createApp(service, routes)
app.route('/', sockets(service, [qrSocket, workspaceSocket(familiesFor)]))
const post = postmanOf(settings)
if (!post) app.route('/', mailbox(service))
app.route('/', downloads(settings))
const builtClient = new URL('../.build/client', import.meta.url).pathname
const files = clientFiles(settings.CLIENT_DIR ? resolve(settings.CLIENT_DIR) : builtClient, settings)
app.route('/', helpCentre(service, files))
// Hono runs matching handlers in the order they were added, so the routes above come before the
// client's files.
app.route('/', files)

void clearAbandonedFiles(settings)
watchHalts()
const background = [keepRunsGoing(service, toolbox)]
let isOnDuty = false
/** One process of the house looks for its jobs and mails, and goes on with the work of those that have ended. */
function takeDuty(left: string[]): void {
  // Runs even when this process is already on duty, since others may end later. A failure is
  // logged and doesn't reach the caller.
  if (left.length > 0) {
    void Promise.all([releaseJobs(service, left), takeOver(service, toolbox, left)]).catch((error: unknown) =>
      logError(error, { left }),
    )
  }
  if (isOnDuty || stopping) return
  isOnDuty = true
  background.push(startJobs(service, jobs))
  if (post) background.push(repeat('mail', 2, () => deliverMails(service, post)))
}

const websocket = { server: socketServer() }
const serverOptions = { requestTimeout: arrivalTime(UPLOAD_LIMIT_RANGE.max) }
const address = { hostname: settings.HOST, port: settings.PORT }
const server = serve({ fetch: app.fetch, ...address, serverOptions, websocket }, ({ port }) =>
  comeToWork(port, takeDuty),
)
endSlowRequests(server as Server)
// Whoever comes to work first takes all connections of a moment; the next ones are for whoever has less to do.
;(server as Server).maxRequestsPerSocket = 10
server.on('error', (error) => {
  tellObstacle(error, settings.PORT)
  // Set before `stop`, whose `process.exit()` has no argument and so ends with this code.
  process.exitCode = 1
  void stop()
})

let stopping = false
// A busy client would otherwise keep its connection, and with it the process.
server.prependListener('request', (_, response: ServerResponse) => {
  if (stopping) response.setHeader('connection', 'close')
})
/** Requests under way are answered before the process ends. */
async function stop(): Promise<void> {
  if (stopping) return
  stopping = true
  // Open sockets would hold back the closing of the server; 1001 tells a client that this end is
  // going away.
  for (const socket of websocket.server.clients) socket.close(1001)
  await Promise.all(background.map((end) => end()))
  // Waits until the connections have ended, but no longer than 20 seconds. `unref` keeps the timer
  // itself from holding the process.
  await new Promise((closed) => {
    server.close(closed)
    if ('closeIdleConnections' in server) server.closeIdleConnections()
    setTimeout(closed, 20_000).unref()
  })
  // Comes after the server, because requests under way may still query it.
  await database.close()
  process.exit()
}
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => void stop())
// With this listener Node logs an unhandled rejection and goes on; without it the process would
// end.
process.on('unhandledRejection', (error) => logError(error, { unhandled: true }))
