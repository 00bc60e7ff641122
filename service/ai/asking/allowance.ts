/*
 * Counts one question against the asker's limits for a day and an hour and then against the limit
 * that new accounts share. The first limit that is used up ends it with a 429 that says how long
 * to wait.
 */
import { countUse } from '../../core/access/attempts.ts'
import { countForNewcomers } from '../../core/access/newcomers.ts'
import { type Db, standingOf } from '../../core/database/database.ts'
import { refuse } from '../../core/refusal.ts'
import type { Settings } from '../../core/settings.ts'

/** Each question costs the platform money. It counts for the person, or for the company where a job asks. */
export async function countQuestion(db: Db, settings: Settings): Promise<void> {
  const { AI_CALLS_PER_HOUR, AI_CALLS_PER_DAY, NEWCOMERS_AI_CALLS_PER_DAY: most } = settings
  const { userId, workspaceId, now = new Date() } = standingOf(db)
  // The person comes first, so their count is the same in whichever company they ask.
  const asker = userId ?? workspaceId
  const limits = [
    { most: AI_CALLS_PER_DAY, minutes: 1440, period: '今天' },
    { most: AI_CALLS_PER_HOUR, minutes: 60, period: '这一小时' },
  ]
  for (const { period, ...limit } of limits) {
    // The minutes in the key keep the two counts of one asker apart: "ai 1440 …" and "ai 60 …".
    const wait = await countUse(db, `ai ${limit.minutes} ${asker}`, limit, now)
    if (wait)
      throw refuse(429, 'AI_LIMIT_REACHED', `您${period}使用 AI 的次数已达上限，请在 ${wait}后继续，或先手工处理`)
  }
  const wait = await countForNewcomers(db, { what: 'ai', userId, most }, now)
  if (wait)
    throw refuse(
      429,
      'AI_LIMIT_REACHED',
      `注册未满 7 天的账号今天共用的 AI 次数已用完，请在 ${wait}后继续，或先手工处理`,
    )
}
