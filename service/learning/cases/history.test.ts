/*
 * Tries the history query from both ends: whether the model is offered it, and what it finds. The
 * scripted model answers every question with 好的 and keeps what it was sent, so the tool list is
 * read from the latest request. The search test posts vouchers, lets the learning job run and
 * invokes the tool itself. Both tests share one company, so memory is still switched off in the
 * second.
 */
import { expect, it } from 'vitest'
import { runJobsDue } from '../../core/jobs/jobs.ts'
import { assistantOf } from '../../testing/assistant.ts'
import { bookkeeperOf } from '../../testing/books.ts'
import { openHouse, voucherOf } from '../../testing/house.ts'
import { says, scriptedModel } from '../../testing/scripted-model.ts'
import { learnFromBooks } from '../job.ts'

const { asked, settings } = await scriptedModel(() => says('好的'))
const house = await openHouse(settings)
const company = await house.owner()

it('is offered to the model, unless the person has switched its memory off', async () => {
  const isOffered = async () => {
    await house.request('POST /api/agent/chat', company, { question: '快递费记哪里？' })
    return asked.at(-1)?.tools?.some((one) => one.function.name === 'posting_history-query')
  }
  expect(await isOffered()).toBe(true)
  await house.request('PATCH /api/agent/preferences', company, { memory_enabled: false })
  expect(await isOffered()).toBe(false)
  const off = await house.request('PATCH /api/agent/preferences', company, { confirm_business_actions: false })
  expect(off).toMatchObject({ status: 422, body: { message: expect.stringContaining('始终开启') } })
})

it('finds what was said in the same words, and by its vector what means the same', async () => {
  for (const description of ['支付快递费', '顺丰寄件', '购买电脑']) {
    const voucher = await voucherOf(house, company, [
      ['5601', '30', ''],
      ['1002', '', '30'],
    ])
    const { body } = await house.request('POST /api/journal-entries', company, { ...voucher, description })
    await bookkeeperOf(house).postDraft(company, body.id)
  }
  house.later(60_000)
  await runJobsDue(house.service, [learnFromBooks])
  const find = async () => {
    const answer = await assistantOf(house).invoke(company, 'posting_history.query', { description: '付快递费 20 元' })
    return ['快递', '寄件', '电脑'].filter((word) => JSON.stringify(answer).includes(word))
  }
  expect(await find()).toEqual(['快递'])
  // Writes vectors by hand, as no embedding model runs here. 快递 and 寄件 get the same one, likeness
  // 1; against 电脑 it is 0.1 / √1.01, about 0.1, far under the 0.8 needed.
  await house.superuser.query(
    `update learning_cases set embedding_model = 'e', embedding = case when summary like '%电脑%' then '{0,1}' else '{1,0.1}' end::real[]`,
  )
  expect(await find()).toEqual(['快递', '寄件'])
})
