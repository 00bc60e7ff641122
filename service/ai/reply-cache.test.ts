/*
 * Checks through askModel that replies are kept for an hour, per company and sealed, and that
 * switching the cache off removes them. The length of `asked` shows whether a question reached the
 * model or was answered from a row. Both tests share one house, so they open companies of their
 * own.
 */
import { beforeEach, expect, it } from 'vitest'
import type { Db } from '../core/database/database.ts'
import { runJobsDue } from '../core/jobs/jobs.ts'
import type { Company } from '../testing/books.ts'
import { openHouse } from '../testing/house.ts'
import { says, scriptedModel } from '../testing/scripted-model.ts'
import { askModel } from './model.ts'
import { forgetOldReplies } from './reply-cache.ts'

const { asked, settings } = await scriptedModel(() => says(`回答 ${asked.length}`))
const house = await openHouse(settings)

/**
 * The model goes in through the settings because it is part of what a reply is kept under: 'm2'
 * with an equal text must miss the row of 'm1'.
 */
const ask = (company: Company, text = '工资 8,000.00 元', model = 'm1') => {
  const transact = <T>(work: (db: Db) => Promise<T>) =>
    house.database.transact({ userId: company.id, workspaceId: company.workspaceId, now: house.clock.now }, work)
  const settings = { ...house.service.settings, AI_MODELS: [model] }
  return askModel(settings, transact, { task: 'bookkeeping', instructions: '解释', text })
}
const change = async (company: Company, wanted: object) =>
  expect((await house.request('PATCH /api/workspace-learning/settings', company, wanted)).status).toBe(200)
const rowsOf = async (table: string, { workspaceId }: Company) =>
  (await house.superuser.query(`select * from ${table} where workspace_id = $1`, [workspaceId])).rows

beforeEach(() => {
  // Emptied in place, since the scripted model numbers its answers by this same array.
  asked.length = 0
})

it('answers the same request of the same company again within the hour, and tells nobody else', async () => {
  const [company, neighbour] = [await house.owner(), await house.owner()]
  for (const one of [company, neighbour]) await change(one, { response_cache_enabled: true })
  const first = await ask(company)
  expect(await ask(company)).toBe(first)
  expect(asked).toHaveLength(1)
  // The second row is the kept reply: counted as answered, with no tokens spent.
  expect(await rowsOf('ai_calls', company)).toMatchObject([
    { outcome: 'answered', user_id: company.id },
    { outcome: 'answered', input_tokens: 0 },
  ])
  const [row] = await rowsOf('ai_reply_cache', company)
  for (const field of ['key', 'reply']) expect(Buffer.from(row[field], 'base64').toString()).not.toContain('回答')

  await ask(neighbour)
  await ask(company, '工资 9,000.00 元')
  await ask(company, undefined, 'm2')
  // One for the first question, then one each for the neighbour, the other sum and the other
  // model.
  expect(asked).toHaveLength(4)
  house.later(3_600_000)
  expect(await ask(company)).not.toBe(first)
  await runJobsDue(house.service, [forgetOldReplies])
  // Of three rows, the job drops those for 9,000.00 and 'm2'; the one just asked again has a new
  // hour.
  expect(await rowsOf('ai_reply_cache', company)).toHaveLength(1)
  house.later(3_600_000)
  await runJobsDue(house.service, [forgetOldReplies])
  expect(await rowsOf('ai_reply_cache', company)).toEqual([])
})

// Either switch alone is enough to stop it, so all three questions reach the model.
it.each([{ response_cache_enabled: false }, { enabled: false }])('keeps nothing with %o', async (off) => {
  const company = await house.owner()
  await ask(company)
  expect(await rowsOf('ai_reply_cache', company)).toEqual([])
  await change(company, { response_cache_enabled: true })
  await ask(company)
  expect(await rowsOf('ai_reply_cache', company)).toHaveLength(1)
  await change(company, off)
  expect(await rowsOf('ai_reply_cache', company)).toEqual([])
  await ask(company)
  expect(asked).toHaveLength(3)
})
