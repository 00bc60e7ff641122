/*
 * Accepts WebSocket upgrades under `/ws/:channel` and hands each opened socket to the first kind
 * that answers to its channel. What that kind's `open` returns then hears the messages and the
 * close. Each connection keeps its own conversation in a closure.
 */
import { upgradeWebSocket } from '@hono/node-server'
import { Hono } from 'hono'
import type { WSContext } from 'hono/ws'
import { WebSocketServer } from 'ws'
import { newId } from '../ids.ts'
import { logError } from '../log.ts'
import type { Origin, Service } from '../service.ts'
import { originOf } from './request.ts'
import type { Noted } from './serve.ts'

export interface Visitor {
  /** The part of the address after `/ws/`. */
  channel: string
  query: (name: string) => string | undefined
  origin: Origin
  service: Service
  send: (message: object | string) => void
  close: (code: number, reason?: string) => void
}

interface Conversation {
  heard?: (text: string) => void
  closed?: () => void
}

/** One kind of socket. Every upgrade is accepted; who may not stay is sent away with a code that the page can read. */
export interface SocketKind {
  answers: (channel: string) => boolean
  open: (visitor: Visitor) => Conversation | Promise<Conversation>
}

/**
 * With `noServer` the HTTP server passes the upgrades on; a message above 64 KiB ends its
 * connection.
 */
export const socketServer = () => new WebSocketServer({ noServer: true, maxPayload: 64 * 1024 })

export function sockets(service: Service, kinds: SocketKind[]): Hono<Noted> {
  const app = new Hono<Noted>()
  app.get(
    '/ws/:channel',
    upgradeWebSocket((http) => {
      const channel = http.req.param('channel') ?? ''
      const origin = { ...originOf(http, service.settings), requestId: newId() }
      // Unset until the socket opens. `say` chains on this promise, so messages that arrive while
      // `open` is still at work wait for it and are then heard in order.
      let conversation: Promise<Conversation> | undefined
      const say = (act: (conversation: Conversation) => void) =>
        void conversation?.then(act).catch((error: unknown) => logError(error, { socket: true }))
      return {
        onOpen: (_, socket) => {
          conversation = converse({
            channel,
            query: (name) => http.req.query(name),
            origin,
            service,
            send: (message) => socket.send(typeof message === 'string' ? message : JSON.stringify(message)),
            close: (code, reason) => socket.close(code, reason),
          })
          // A failed `open` ends the socket with 1011, an internal error.
          conversation.catch((error: unknown) => leave(socket, error))
        },
        onMessage: ({ data }) => say(({ heard }) => heard?.(String(data))),
        onClose: () => say(({ closed }) => closed?.()),
      }
    }),
  )

  const converse = async (visitor: Visitor): Promise<Conversation> => {
    const kind = kinds.find(({ answers }) => answers(visitor.channel))
    if (kind) return kind.open(visitor)
    // 1008 means a breach of policy; the empty conversation lets later events pass without effect.
    visitor.close(1008)
    return {}
  }
  return app
}

function leave(socket: WSContext, error: unknown): void {
  logError(error, { socket: true })
  socket.close(1011)
}
