import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { accountingDay } from '#domain/dates.ts'

interface Message {
  role: string
  content: string
}

/** An answer as a model streams it, now or later; without one the question stays open. */
type Answer = object | undefined | Promise<object>

/** A model that is told the last message and how many it was asked before; `asked` keeps the last words of each. */
export async function openModel(answer: (last: Message, place: number) => Answer) {
  const asked: string[] = []
  const server = createServer(async (request, response) => {
    const { messages }: { messages: Message[] } = JSON.parse(await text(request))
    const last = messages.at(-1) ?? { role: 'user', content: '' }
    const delta = await answer(last, asked.push(last.content) - 1)
    if (!delta) return
    response.setHeader('content-type', 'text/event-stream')
    const usage = { prompt_tokens: 100, completion_tokens: 20 }
    for (const event of [{ choices: [{ delta }] }, { choices: [], usage }]) {
      response.write(`data: ${JSON.stringify(event)}\n\n`)
    }
    response.end('data: [DONE]\n\n')
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  const close = () => {
    server.closeAllConnections()
    server.close()
  }
  return { asked, close, settings: { AI_URL: `http://127.0.0.1:${port}/v1`, AI_MODELS: 'm1' } }
}

/** An answer that the model keeps to itself until the test lets it speak. */
export function heldBack(answer: object) {
  let speak = () => {}
  const thought = new Promise<object>((done) => {
    speak = () => done(answer)
  })
  return { thought, speak }
}

/** Proposes a voucher of today: 300 yuan for the office. */
export function officeCost(): object {
  const entry = {
    entryDate: accountingDay(new Date()),
    description: '支付办公费',
    attachmentCount: 0,
    lines: [
      { accountCode: '5602', debitAmount: '300', creditAmount: '0' },
      { accountCode: '1002', debitAmount: '0', creditAmount: '300' },
    ],
  }
  const proposal = { name: 'propose_journal_entry', arguments: JSON.stringify(entry) }
  return { tool_calls: [{ index: 0, id: 'a', function: proposal }] }
}
