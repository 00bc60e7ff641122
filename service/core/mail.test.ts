/*
 * Asks the mailbox routes, mounted before a catch-all page, from several hosts and addresses, and
 * checks which requests get an answer.
 */
import { Hono } from 'hono'
import { expect, it } from 'vitest'
import { openHouse } from '../testing/house.ts'
import { mailbox } from './mail.ts'
import type { Noted } from './serve.ts'

const { service } = await openHouse()
const product = new Hono<Noted>().route('/', mailbox(service)).get('*', (http) => http.text('page'))

it.each([
  ['/mailbox.json', 'localhost:8787', '127.0.0.1', 200],
  ['/mailbox.json', 'localhost:8787', '192.168.1.7', 404],
  ['/mailbox', 'books.example.com', '127.0.0.1', 404],
  ['/auth', 'books.example.com', '192.168.1.7', 200],
])('answers %s of %s to %s with %i', async (path, host, remoteAddress, status) => {
  // The third argument takes the place of the Node server's socket, from which the caller's
  // address is read.
  const answer = await product.request(path, { headers: { host } }, { incoming: { socket: { remoteAddress } } })
  expect(answer.status).toBe(status)
})
