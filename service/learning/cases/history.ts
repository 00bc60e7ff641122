/*
 * Tells the assistant how the company has booked similar business before. A description becomes
 * one line with its names anonymised; these words look up one habit and then search the posted
 * cases, first by shared pairs, then by the vector of the best match. What is found passes through
 * the hiding of names before it is put into text and data. While learning is off, none of this is
 * looked up.
 */
import { and, desc, eq, isNotNull, sql } from 'drizzle-orm'
import { z } from 'zod'
import { beginningOf, oneLine, pairsOf } from '#domain/text.ts'
import { type AgentTool, tool } from '../../agent/index.ts'
import type { Db } from '../../core/database/database.ts'
import { isLearning } from '../consent.ts'
import { habitFor } from '../habits/habits.ts'
import { anonymise } from '../names/anonymise.ts'
import { hideNames, namesIn } from '../names/known-names.ts'
import { learningCases } from '../tables.ts'

const mostCompared = 500
const mostMeasured = 200
const mostTold = 5

/** How much of what is asked stands in a text, from 0 to 1. */
function likeness(asked: ReadonlySet<string>, text: string): number {
  // Measures only how much of the question is covered, so a long text loses nothing by its other
  // words: 2 of 4 pairs found give 0.5. With nothing asked the divisor is 1 and the result 0, not
  // NaN.
  const pairs = pairsOf(text)
  return [...asked].filter((pair) => pairs.has(pair)).length / Math.max(asked.size, 1)
}

const isPostedCase = and(
  eq(learningCases.lifecycleState, 'active'),
  eq(learningCases.sourceAction, 'journal_posted'),
  isNotNull(learningCases.learnedAt),
)

/** Cases in the same words; and, by the vector of the nearest of them, those that mean the same in others. */
async function casesLike(db: Db, words: string): Promise<string[]> {
  const asked = pairsOf(words)
  const newest = await db
    .select({ id: learningCases.id, summary: learningCases.summary })
    .from(learningCases)
    .where(isPostedCase)
    .orderBy(desc(learningCases.id))
    .limit(mostCompared)
  // Only the part of a summary before ；借： is compared, so words in the entry lines do not count as
  // a match. At least half of the asked pairs must be there; equal scores keep the newest first,
  // since sorting is stable.
  const alike = newest
    .map((one) => ({ ...one, like: likeness(asked, one.summary.split('；借：')[0] ?? '') }))
    .filter(({ like }) => like >= 0.5)
    .sort((one, other) => other.like - one.like)
  const [nearest] = alike
  const summaries = alike.map(({ summary }) => summary)
  // Without a match in words there is no starting point, and no vector is consulted. Neighbours
  // come after the word matches, so they fill only what is left of the five places.
  if (nearest) summaries.push(...(await neighboursOf(db, nearest.id)))
  return [...new Set(summaries)].slice(0, mostTold)
}

/**
 * Gives the cases whose vectors point the same way as that of the given case, by cosine. A case
 * without a vector leaves `nearest` empty and yields no rows. Only vectors of the same model are
 * compared, as others share no scale. A vector of zeros makes the divisor null, and a null
 * likeness does not pass the 0.8.
 */
async function neighboursOf(db: Db, id: string): Promise<string[]> {
  const { rows } = await db.execute<{ summary: string }>(sql`
    with nearest as (select embedding, embedding_model from learning_cases where id = ${id} and embedding is not null),
    measured as (
      select one.summary, (
        select sum(mine * theirs) / nullif(sqrt(sum(mine * mine) * sum(theirs * theirs)), 0)
        from unnest(one.embedding, nearest.embedding) as side (mine, theirs)
      ) as likeness
      from nearest, lateral (
        select summary, embedding from learning_cases other
        where lifecycle_state = 'active' and source_action = 'journal_posted' and other.id <> ${id}
          and other.embedding_model = nearest.embedding_model
        order by other.id desc limit ${mostMeasured}
      ) one
    )
    select summary from measured where likeness > 0.8 order by likeness desc, summary limit ${mostTold}`)
  return rows.map(({ summary }) => summary)
}

const queryHistory = tool({
  name: 'posting_history.query',
  title: '查询记账习惯',
  description:
    '查询本公司以往怎样记同类业务。拿不准费用记入哪个科目时，先用它查询，再准备凭证方案。结果不含金额和名称。',
  permission: 'entries:view',
  risk: 'read',
  isBasic: true,
  isMemory: true,
  input: z.object({
    description: z.string().trim().min(1, '请说明业务内容').max(500).describe('业务摘要，如“支付快递费”'),
  }),
  // Both patterns must match: one for habit, one for the account. 快递费以前记在哪个科目？ has 以前 and 记在哪个科目,
  // so it is answered by this tool.
  asked: ({ sentence }) => {
    if (
      !sentence.has(/以前|以往|通常|平时|一般|习惯/) ||
      !sentence.has(/怎么记账?|怎样记账?|如何记账?|记(?:在|入|到)(?:哪个|什么)科目/)
    )
      return undefined
    const description = sentence.name()
    return description ? { input: { description } } : undefined
  },
  read: async ({ db, member, input }) => {
    if (!(await isLearning(db)))
      return { text: '本工作区没有开启记账学习，没有可参考的习惯。', data: { habit: null, cases: [] } }
    const description = oneLine(input.description)
    const words = anonymise(description, await namesIn(db, description))
    const habit = await habitFor(db, member.workspaceId, words)
    // The description goes in first and is taken off again by position, so its names are hidden in
    // the same call as those of the cases.
    const [asked = '', ...cases] = await hideNames(db, [description, ...(await casesLike(db, words))])
    const told = [
      habit && `“${beginningOf(asked, 50)}”通常记入 ${habit.code} ${habit.name}（${habit.count} 次一致确认）。`,
      cases.length > 0 && ['相近的业务：', ...cases.map((summary) => `- ${summary}`)].join('\n'),
    ].filter(Boolean)
    return {
      text: told.join('\n') || '以往没有记过相近的业务。',
      data: { habit: habit ?? null, cases },
    }
  },
})

export const learningTools: AgentTool[] = [queryHistory]
