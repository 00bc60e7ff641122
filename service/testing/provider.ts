import { once } from 'node:events'
import { createServer, type ServerResponse } from 'node:http'
import { text } from 'node:stream/consumers'
import { afterAll } from 'vitest'

interface Asked {
  path: string
  key: string | undefined
  // biome-ignore lint/suspicious/noExplicitAny: tests look into questions of every kind
  body: any
}

/** How a provider answers: with a status, a text, a whole object, or by a function of the test. */
export type Behaviour = number | string | object | ((response: ServerResponse) => void)

export const event = (data: object | string) => `data: ${typeof data === 'string' ? data : JSON.stringify(data)}\n\n`
export const word = (content: string) => event({ choices: [{ delta: { content } }] })

/** A provider of models on the line, who notes what he is asked and with which key. */
export async function openProvider(first: Behaviour = '好') {
  const asked: Asked[] = []
  const provider = { url: '', asked, behaviour: first }
  const server = createServer(async (request, response) => {
    const body = await text(request)
    const key = request.headers.authorization?.replace('Bearer ', '')
    asked.push({ path: request.url ?? '', key, body: body && JSON.parse(body) })
    const { behaviour } = provider
    if (typeof behaviour === 'number') return void response.writeHead(behaviour).end('the words of a stranger')
    if (typeof behaviour === 'function') return behaviour(response)
    if (typeof behaviour === 'object') {
      return void response.setHeader('content-type', 'application/json').end(JSON.stringify(behaviour))
    }
    response.setHeader('content-type', 'text/event-stream').end(word(behaviour) + event('[DONE]'))
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as { port: number }
  provider.url = `http://127.0.0.1:${port}/v1`
  afterAll(() => {
    server.closeAllConnections()
    server.close()
  })
  return provider
}
