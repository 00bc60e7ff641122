/*
 * Feeds `readAgentStream` with hand-made responses and checks what it hands over and how it fails.
 * `answer` builds the response from byte pieces, and `framesOf` cuts one text in two and collects
 * the frames that come out.
 */
import { expect, it } from 'vitest'
import type { AgentStreamEvent } from '#domain/agent/conversations/stream.ts'
import { readAgentStream } from './read-stream.ts'

function answer(pieces: Uint8Array[], isOpen = false): Response {
  // Left open, the stream neither delivers nor ends, so a read on it waits until something cancels
  // it.
  const body = new ReadableStream({
    start(stream) {
      for (const piece of pieces) stream.enqueue(piece)
      if (!isOpen) stream.close()
    },
  })
  return new Response(body, { headers: { 'content-type': 'text/event-stream; charset=utf-8' } })
}

async function framesOf(text: string, cut: number): Promise<AgentStreamEvent[]> {
  const bytes = new TextEncoder().encode(text)
  const frames: AgentStreamEvent[] = []
  await readAgentStream(answer([bytes.slice(0, cut), bytes.slice(cut)]), (frame) => frames.push(frame))
  return frames
}

const content = { type: 'content', content: '余额' }

it('reads frames whole, wherever the network has cut them, and stops when the answer is done', async () => {
  // Holds a comment, a frame, one spread over two data lines, and one after `done` that must not
  // come out. The cut counts bytes: at 49 it falls inside 额, after two of its three.
  const text = `: hello\n\ndata: ${JSON.stringify(content)}\n\ndata: {"type":\ndata: "done"}\n\ndata: {"type":"late"}\n\n`
  for (let cut = 0; cut < text.length; cut += 7) {
    expect(await framesOf(text, cut)).toEqual([content, { type: 'done' }])
  }
})

it('fails when nothing comes any more, when it is told to stop, and on any other answer', async () => {
  const reading = (options: object) => readAgentStream(answer([], true), () => {}, options)
  await expect(reading({ timeoutMs: 20 })).rejects.toThrow('Agent stream timed out')
  const stop = new AbortController()
  const stopped = reading({ signal: stop.signal })
  stop.abort()
  await expect(stopped).rejects.toMatchObject({ name: 'AbortError', message: 'The operation was aborted' })
  await expect(readAgentStream(Response.json({}), () => {})).rejects.toThrow('Agent stream request failed')
})
