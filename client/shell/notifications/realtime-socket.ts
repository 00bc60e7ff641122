/*
 * Keeps one WebSocket per client, passes its messages and status to listeners, and reconnects
 * after a close. A close leads to scheduleRealtimeReconnect, then connectAgain, which finds a
 * token and calls connectRealtime again. Two counters steer this: one for the delay, one for
 * refusals in a row. As timers and renewals finish late, each step compares its socket with
 * current and stops if another has taken its place.
 */
import { authStore } from '#client/core/auth/session.ts'
import { appLogger } from '#client/core/logger.ts'
import { refreshSession } from '#client/core/request/refresh-session.ts'
import { getTokens, isTokenValidFor } from '#client/core/request/tokens.ts'
import { apiBaseUrl } from '#client/core/settings.ts'

const pingEvery = 30_000
const longestDelay = 16_000
/** The token is dead, or the person has no business in the company. */
const authCodes = [4401, 4402, 1008]
/**
 * The fourth refusal in a row exceeds this and ends the attempts.
 */
const mostAuthCloses = 3
/** A connection that has lasted so long shows that the token was good. */
const provenAfter = 45_000
const freshFor = 60_000

export interface RealtimeMessage {
  type: string
}
export type RealtimeStatus = 'connecting' | 'connected' | 'disconnected'
type Handler = (message: RealtimeMessage) => void

/** One socket for the whole client, whoever listens. */
let current: WebSocket | undefined
let pings: ReturnType<typeof setInterval> | undefined
let reconnect: ReturnType<typeof setTimeout> | undefined
let proof: ReturnType<typeof setTimeout> | undefined
let reconnectAttempts = 0
let authCloses = 0

const handlers = new Map<string, Set<Handler>>()
const statusListeners = new Set<(status: RealtimeStatus) => void>()

/**
 * Run on each close and before each new connection; clearing a timer that was never set does
 * nothing.
 */
function stopRealtimeTimers(): void {
  clearInterval(pings)
  clearTimeout(reconnect)
  clearTimeout(proof)
}

function resetCounters(): void {
  reconnectAttempts = 0
  authCloses = 0
}

function report(status: RealtimeStatus): void {
  for (const listener of statusListeners) listener(status)
}

/** Forgets the socket without hearing of its end, so that nothing is planned for it. */
function dropSocket(): void {
  if (!current) return
  // A browser reports the close later, when the timers may already belong to the next socket. The
  // handler would then stop those and report a disconnect that is not true.
  current.onclose = null
  current.onmessage = null
  current.close()
  current = undefined
}

/** For messages of one type, or of all with "*". */
export function onRealtimeMessage(type: string, handler: Handler): () => void {
  // Listeners of a type share a Set, so a handler added twice is called once, and the first
  // removal ends it.
  const listening = handlers.get(type) ?? new Set()
  handlers.set(type, listening.add(handler))
  return () => {
    listening.delete(handler)
  }
}

export function onRealtimeStatus(listener: (status: RealtimeStatus) => void): () => void {
  statusListeners.add(listener)
  return () => {
    statusListeners.delete(listener)
  }
}

function dispatchRealtimeMessage(frame: unknown): void {
  if (typeof frame !== 'string' || frame === 'pong') return
  let message: RealtimeMessage | null
  try {
    message = JSON.parse(frame)
  } catch {
    return
  }
  // JSON may also be null or a bare number; both end here.
  if (typeof message?.type !== 'string') return
  // Handlers of the exact type hear a message before those of "*".
  for (const type of [message.type, '*']) {
    for (const handler of handlers.get(type) ?? []) handler(message)
  }
}

/**
 * Replaces whatever connection there is. The old timers and socket go first, so that a planned
 * reconnect cannot compete with the new one.
 */
export function connectRealtime(workspaceId: string, accessToken: string): void {
  stopRealtimeTimers()
  dropSocket()
  report('connecting')
  let socket: WebSocket
  try {
    // Swapping the leading http for ws also turns https into wss.
    socket = new WebSocket(`${apiBaseUrl.replace(/^http/, 'ws')}/ws/${workspaceId}?token=${accessToken}`)
  } catch (error) {
    // The constructor itself threw, so there is no close event to follow and no reconnect is
    // planned.
    report('disconnected')
    const reason = error instanceof Error ? error.message : 'Unknown error'
    appLogger.warn(`[WS] Connection initialization blocked: ${reason}`)
    return
  }
  current = socket
  socket.onopen = () => {
    // Opening clears the delay but not the refusals, since the service can accept a socket and
    // then close it over its token. Those are forgiven after 45 seconds.
    reconnectAttempts = 0
    proof = setTimeout(() => {
      authCloses = 0
    }, provenAfter)
    pings = setInterval(() => {
      // While a socket is closing its interval still runs until onclose, so the state is checked
      // before each ping.
      if (socket.readyState === WebSocket.OPEN) socket.send('ping')
    }, pingEvery)
    report('connected')
  }
  socket.onmessage = ({ data }) => dispatchRealtimeMessage(data)
  socket.onclose = ({ code }) => {
    stopRealtimeTimers()
    report('disconnected')
    const isAuthClose = authCodes.includes(code)
    // Any other close sets the count to 0: after 4401, 4401, 1006 the next refusal is the first
    // again.
    authCloses = isAuthClose ? authCloses + 1 : 0
    if (authCloses > mostAuthCloses) giveUp('[WS] Auth failed or max retries reached, stopping reconnect')
    else scheduleRealtimeReconnect(socket, workspaceId, isAuthClose)
  }
}

/**
 * Plans nothing more. The counters go back to zero so that a later connectRealtime starts afresh.
 */
function giveUp(reason: string): void {
  appLogger.warn(reason)
  resetCounters()
}

function scheduleRealtimeReconnect(socket: WebSocket, workspaceId: string, isAuthClose: boolean): void {
  if (socket !== current) return
  // Refusals 1, 2 and 3 wait 1, 2 and 4 seconds. Other closes count attempts from 0, giving 1, 2,
  // 4, 8 and 16 seconds, where the cap holds.
  const exponent = isAuthClose ? Math.max(authCloses - 1, 0) : reconnectAttempts
  reconnectAttempts += 1
  reconnect = setTimeout(
    () => {
      // Asked again when the time is up, as the socket may have been replaced during the wait.
      if (socket === current) void connectAgain(socket, workspaceId, isAuthClose)
    },
    Math.min(1000 * 2 ** exponent, longestDelay),
  )
}

async function connectAgain(socket: WebSocket, workspaceId: string, isAuthClose: boolean): Promise<void> {
  const { access } = getTokens()
  try {
    // After a refusal the stored token is not used again, however long it still has to run, and a
    // new one is fetched.
    const token = !isAuthClose && isTokenValidFor(access, freshFor) ? access : await refreshSession()
    // The renewal takes time, in which a sign-out or a change of company may have dropped this
    // socket.
    if (socket !== current) return
    if (token) connectRealtime(workspaceId, token)
    else giveUp('[WS] Session expired, stopping reconnect')
  } catch {
    // A renewal that throws has not settled whether the session is over, so it is tried again; an
    // empty token has, and gives up above.
    scheduleRealtimeReconnect(socket, workspaceId, isAuthClose)
  }
}

export function disconnectRealtime(): void {
  stopRealtimeTimers()
  resetCounters()
  dropSocket()
  report('disconnected')
}

export const hasRealtimeSocket = (): boolean => current !== undefined

/** Also when the shell that asked for the connection is no longer on the screen. */
authStore.subscribe(({ user }, { user: previous }) => {
  // Reacts to the change from a user to none, not to other updates of the store made while signed
  // out.
  if (previous && !user) disconnectRealtime()
})
