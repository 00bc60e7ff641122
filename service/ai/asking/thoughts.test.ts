/*
 * Feeds answers in pieces to withThoughtsApart and joins what comes out by kind.
 */
import { expect, it } from 'vitest'
import { withThoughtsApart } from './thoughts.ts'

// The marks may be torn between pieces, a mark after the answer has begun is plain text, and
// thoughts that never close stay thoughts.
it.each([
  [['<th', 'ink>先看', '余额</thi', 'nk>\n\n余额', '为 3 元'], '先看余额', '余额为 3 元'],
  [['\n<think>\n</think>', '好的'], '\n', '好的'],
  [['余额为 3 元，', '写作 <think>'], '', '余额为 3 元，写作 <think>'],
  [['<t'], '', '<t'],
  [['<think>还没想', '完'], '还没想完', ''],
])('of %j the person reads only the answer', async (texts, thoughts, answer) => {
  const told = { reasoning: '', text: '' }
  const pieces = (async function* () {
    for (const text of texts) yield { text }
  })()
  for await (const piece of withThoughtsApart(pieces)) {
    if ('text' in piece) told.text += piece.text
    if ('reasoning' in piece) told.reasoning += piece.reasoning
  }
  expect(told).toEqual({ reasoning: thoughts, text: answer })
})
