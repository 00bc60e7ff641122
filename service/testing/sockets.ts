/*
 * Serves the sockets of a house on a free local port and closes them after the tests.
 */
import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { serve } from '@hono/node-server'
import { afterAll } from 'vitest'
import { type SocketKind, socketServer, sockets } from '../core/http/sockets.ts'
import type { House } from './house.ts'

/** Lets sockets of these kinds connect to the house, at the address that this answers. */
export async function listenForSockets(house: House, kinds: SocketKind[]): Promise<string> {
  const websocket = { server: socketServer() }
  // Port 0 lets the system choose, so the address can be told only once the server listens.
  const server = serve({ fetch: sockets(house.service, kinds).fetch, hostname: '127.0.0.1', port: 0, websocket })
  await once(server, 'listening')
  afterAll(() => {
    // Closing the server doesn't end connections that have become sockets, so they are cut first.
    for (const socket of websocket.server.clients) socket.terminate()
    server.close()
  })
  return `ws://127.0.0.1:${(server.address() as AddressInfo).port}`
}
