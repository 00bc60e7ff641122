/*
 * Tests search by meaning against a small HTTP server that plays the embedding model, and the
 * renewal of index rows that were read in another way. The server must listen before the house
 * opens, as its port goes into the settings. Both tests share one house, and the second works on
 * rows that the first has indexed.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import { text } from 'node:stream/consumers'
import { afterAll, expect, it } from 'vitest'
import { runJobsDue } from '../../core/jobs/jobs.ts'
import { openHouse } from '../../testing/house.ts'
import { indexKnowledge } from './indexing.ts'

/**
 * Kept across requests, so a meaning keeps its place and vectors made at different times can be
 * compared.
 */
const meanings: string[] = []

/** To this model all texts are half alike, and unlawful dismissal is the same as its slang. */
function vectorOf(said: string): number[] {
  const meaning = /卷铺盖|违法解除/.test(said) ? '辞退' : said
  if (!meanings.includes(meaning)) meanings.push(meaning)
  // Place 0 is common to all texts, the other is the meaning's own. Two different meanings thus
  // have a likeness of 1 / (√2 · √2) = 0.5, equal ones 1. With 200 places there is room for 199
  // meanings.
  return Array.from({ length: 200 }, (_, place) => (place === 0 || place === 1 + meanings.indexOf(meaning) ? 1 : 0))
}

const model = createServer(async (request, response) => {
  const { input } = JSON.parse(await text(request))
  const data = input.map((said: string, index: number) => ({ index, embedding: vectorOf(said) }))
  response.setHeader('content-type', 'application/json').end(JSON.stringify({ data }))
}).listen(0, '127.0.0.1')
await once(model, 'listening')
afterAll(() => model.close())
const { port } = model.address() as { port: number }
const house = await openHouse({ AI_URL: `http://127.0.0.1:${port}/v1`, AI_EMBEDDING_MODEL: 'embed-1' })

it('finds by its meaning what no word leads to', async () => {
  const owner = await house.owner()
  const ask = async (question: string) =>
    (await house.request('POST /api/agent/chat', owner, { question, module: 'compliance_qa' })).body.sources
  // Asked before the job has run, so the entry has no vector to compare yet.
  expect(await ask('让人卷铺盖会怎样')).toEqual([])
  await runJobsDue(house.service, [indexKnowledge])
  expect(await ask('让人卷铺盖会怎样')).toMatchObject([
    { title: '违法解除劳动合同要赔多少？', matched_channels: ['semantic'] },
  ])
  // This is 0.5 like each entry, which is also the average, so every entry stands out by 0 and
  // misses the 0.35 that is needed.
  expect(await ask('如何注册商标')).toEqual([])
})

it('makes anew what an earlier release has read otherwise', async () => {
  const readOtherwise = () =>
    house.superuser.query(`select count(*)::int as times from knowledge_index where read_by = 'earlier'`)
  await house.superuser.query(`update knowledge_index set read_by = 'earlier', words = ''`)
  // The job returns every ten minutes, so the clock has to move that far before it is due again.
  house.later(10 * 60_000)
  await runJobsDue(house.service, [indexKnowledge])
  expect((await readOtherwise()).rows).toEqual([{ times: 0 }])
})
