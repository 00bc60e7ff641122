/*
 * Checks which entry a question finds and with how much confidence, and how the company's taxpayer
 * type and founding date change that. Questions go to `usableHits` inside a transaction of one
 * workspace, and the result is compared as one string. The tests share that workspace, so each
 * sets the company's data before it asks.
 */
import { expect, it } from 'vitest'
import { runJobsDue } from '../../core/jobs/jobs.ts'
import { openHouse } from '../../testing/house.ts'
import { indexKnowledge } from './indexing.ts'
import { likely, open, sure } from './samples.ts'
import { usableHits } from './search.ts'

const house = await openHouse()
const owner = await house.owner()
const { workspaceId, id: userId } = owner
// Entries are found through the index, so the job has to fill it before the first question.
await runJobsDue(house.service, [indexKnowledge])

/**
 * What a case leaves out is written as null, so nothing stays from the case before.
 */
const set = (company: { taxpayer_type?: string; established_date?: string; tax_location?: object }) =>
  house.superuser.query(
    'update workspaces set taxpayer_type = $2, established_date = $3, tax_location = $4 where id = $1',
    [workspaceId, company.taxpayer_type ?? null, company.established_date ?? null, company.tax_location ?? null],
  )
/**
 * Gives the best entry's question together with its level, or undefined where nothing was found.
 */
const told = (question: string) =>
  house.database.transact({ workspaceId, userId }, async (db) => {
    const [best] = await usableHits(db, house.clock.now, question)
    return best && `${best.item.question} ${best.isSure ? '高' : '中等'}可信度`
  })
const tellEach = async (questions: readonly string[]) => {
  const answers: [string, string | undefined][] = []
  for (const question of questions) answers.push([question, await told(question)])
  return answers
}

it.each([
  ['sure', '高', sure],
  ['likely', '中等', likely],
] as const)('answers each question by its entry, where that is %s', async (_, level, samples) => {
  await set({})
  for (const [entry, questions] of Object.entries(samples))
    expect(await tellEach(questions)).toEqual(questions.map((question) => [question, `${entry} ${level}可信度`]))
})

it('answers no question by an entry that is only near it', async () => {
  await set({})
  // Keeping the question beside its answer lets a failure show which one was wrongly answered.
  expect((await tellEach(open)).filter(([, answer]) => answer)).toEqual([])
})

it.each(['违约金写合同金额的30%高不高', '担保期限最长多久', '合作协议到期不续签要补偿吗'])(
  'isn’t sure to answer “%s” by what holds for employees, or where nothing was agreed',
  async (question) => {
    await set({})
    // A hit of medium confidence passes here; it is the high one that is ruled out.
    expect(await told(question)).not.toMatch(/高可信度/)
  },
)

const [small, general] = ['小规模纳税人的增值税征收率是多少？', '一般纳税人的增值税税率有哪几档？']
const [since, before] = ['注册资本多久要缴足？', '2024 年 7 月以前成立的公司，出资期限要调整吗？']
// In the third and sixth rows, what the question says wins over the company's own data. The last
// has no founding date: it gets the same entry as a company of 2025, but with medium confidence.
it.each([
  [{ taxpayer_type: 'general' }, '增值税税率是多少', `${general} 高`],
  [{ taxpayer_type: 'small_scale' }, '增值税税率是多少', `${small} 高`],
  [{ taxpayer_type: 'general' }, '小规模纳税人增值税税率是多少', `${small} 高`],
  [{ established_date: '2023-05-01' }, '注册资本多久要缴足', `${before} 高`],
  [{ established_date: '2025-05-01' }, '注册资本多久要缴足', `${since} 高`],
  [{ established_date: '2025-05-01' }, '2023年成立的公司注册资本多久要缴足', `${before} 高`],
  [{}, '注册资本多久要缴足', `${since} 中等`],
])('tells a company of %j that asks “%s” what holds for it', async (company, question, answer) => {
  await set(company)
  expect(await told(question)).toBe(`${answer}可信度`)
})

it('lists entries for other kinds of taxpayers only to whoever searches for them', async () => {
  await set({ taxpayer_type: 'general' })
  const listed = async (text: string) =>
    (await house.request(`GET /api/compliance-qa/items?category=tax&q=${text}`, owner)).body.items.map(
      ({ question }: { question: string }) => question,
    )
  // Without a search text, the entry for small-scale taxpayers is left out of a general taxpayer's
  // list; naming them brings it back.
  expect(await listed('')).toEqual([general])
  expect(await listed('小规模纳税人')).toContain(small)
})
