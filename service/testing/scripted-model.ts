/*
 * Opens a local HTTP server that answers questions in the form of a chat completion. A test fills
 * `script` with the helpers for words and tool calls, gives `settings` to the program it tries,
 * and then reads in `asked` what was sent. The same deltas serve both ways of asking: written one
 * by one to a stream, or joined into one message.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import { text } from 'node:stream/consumers'
import { afterAll } from 'vitest'

interface Asked {
  messages: { role: string; content: string }[]
  tools?: { function: { name: string } }[]
  stream?: boolean
}

/**
 * Deltas of tool calls have no `content` and add nothing, so an answer that isn't streamed carries
 * words alone.
 */
const wordsIn = (deltas: object[]): string =>
  deltas.map((delta) => ('content' in delta ? String(delta.content) : '')).join('')

export const says = (...words: string[]): object[] => words.map((content) => ({ content }))

export const calls = (name: string, given: object, id = 'call-1'): object[] => [
  { tool_calls: [{ index: 0, id, function: { name, arguments: JSON.stringify(given) } }] },
]

/** The voucher that a model proposes for a payment from the bank. */
export const payment = (description = '支付办公费', amount = '300') => ({
  entryDate: '2026-12-23',
  description,
  attachmentCount: 0,
  lines: [
    { accountCode: '5602', debitAmount: amount, creditAmount: '0' },
    { accountCode: '1002', debitAmount: '0', creditAmount: amount },
  ],
})

type Answer = (asked: Asked) => object[] | undefined

/**
 * A model on the line that answers each question with the next of its script, a number being the status of a refusal;
 * else by `usual`; else it never answers.
 */
export async function scriptedModel(usual: Answer = () => undefined) {
  const script: (object[] | number | Promise<object[]>)[] = []
  const asked: Asked[] = []
  const server = createServer(async (request, response) => {
    const question: Asked = JSON.parse(await text(request))
    asked.push(question)
    // An entry of the script may be a promise, which holds the answer back until the test resolves
    // it. `usual` is asked only when the script has run out.
    const deltas = await (script.shift() ?? usual(question))
    if (!deltas) return
    if (typeof deltas === 'number') return void response.writeHead(deltas).end()
    if (!question.stream) {
      const whole = { choices: [{ message: { content: wordsIn(deltas) } }] }
      return void response.setHeader('content-type', 'application/json').end(JSON.stringify(whole))
    }
    response.setHeader('content-type', 'text/event-stream')
    for (const delta of deltas) response.write(`data: ${JSON.stringify({ choices: [{ delta }] })}\n\n`)
    const usage = { prompt_tokens: 100, completion_tokens: 20 }
    // The usage comes in a last chunk with no choices, so a reader of the stream must not count on
    // `choices[0]`.
    response.end(`data: ${JSON.stringify({ choices: [], usage })}\n\ndata: [DONE]\n\n`)
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  afterAll(() => {
    // Questions left without an answer still hold their connections, and `close` alone would wait
    // for them.
    server.closeAllConnections()
    server.close()
  })
  const { port } = server.address() as { port: number }
  const settings = { AI_URL: `http://127.0.0.1:${port}/v1`, AI_KEY: 'secret', AI_MODELS: 'm1' }
  return { script, asked, settings }
}
