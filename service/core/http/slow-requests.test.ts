/*
 * Checks over real local sockets that an unfinished request to an ordinary path is cut off after
 * the limit while an upload outlives it.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import { type AddressInfo, connect } from 'node:net'
import { text } from 'node:stream/consumers'
import { expect, it } from 'vitest'
import { endSlowRequests } from './slow-requests.ts'

it('waits long for a large file alone', async () => {
  const server = createServer(async (request, response) => {
    response.end(`got ${await text(request).catch(() => 'nothing')}`)
  })
  endSlowRequests(server, 50)
  await once(server.listen(0, '127.0.0.1'), 'listening')
  const begin = (path: string) => {
    const socket = connect((server.address() as AddressInfo).port, '127.0.0.1')
    socket.write(`POST ${path} HTTP/1.1\r\nhost: x\r\nconnection: close\r\ncontent-length: 4\r\n\r\nab`)
    return socket
  }
  const file = begin('/api/storage/upload')
  // Both requests announce four bytes and send two. The empty answer comes after 50 ms, when the
  // older upload is already past the limit.
  expect(await text(begin('/api/accounts'))).toBe('')
  file.write('cd')
  expect(await text(file)).toContain('got abcd')
  server.close()
})
