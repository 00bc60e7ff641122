/*
 * Moves the newest version of a rule from draft through review and approval to publication, and
 * can retire the rule as a whole. `takeStep` checks that the caller saw the newest version and
 * that it stands at the step's starting status, then runs the step's own work, writes the new
 * status and logs the act. Approval is where samples and wording are tested; publication also
 * resets up to when the sibling versions are chosen.
 */
import { and, eq, isNull } from 'drizzle-orm'
import { addDays } from '#domain/dates.ts'
import { toDecimal } from '#domain/money.ts'
import { figurePattern, replacedFigures } from '#domain/tax/rule-versions/figures.ts'
import { TaxRuleStatusLabels } from '#domain/tax/rule-versions/labels.ts'
import { handOver, type TaxRuleStatus, testSample } from '#domain/tax/rules.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { changedMeanwhile, refuse } from '../../core/refusal.ts'
import { taxRules, taxRuleVersions } from '../tables.ts'
import { lockRule } from './drafts.ts'
import { statusOf } from './records.ts'

type Rule = Awaited<ReturnType<typeof lockRule>>
type Version = Rule['versions'][number]

interface Decision {
  userId: string
  now: Date
}

/**
 * `take` does what is special to a step and returns further columns, which `takeStep` writes
 * together with the new status. If it throws, the status isn't written.
 */
interface Step {
  from: TaxRuleStatus
  to: TaxRuleStatus
  name: string
  act: 'submit_review' | 'approve' | 'publish'
  take: (db: Db, rule: Rule, version: Version, decision: Decision) => Promise<Partial<Version>>
}

/** A version is as good as what it computes for its samples, by the very code that will tax companies by it. */
function runSamples({ conditions, calculation, fixtures }: Version): void {
  const refusal = (text: string) =>
    refuse(422, 'TAX_RULE_SAMPLE_FAILED', `${text}，不能批准。请修改规则或样例后重新保存`)
  // A version without samples passes, since there is nothing to loop over.
  for (const sample of fixtures) {
    try {
      const { computed, isAsExpected } = testSample({ conditions, calculation }, sample)
      // No computed amount means that the sample's facts don't meet the version's conditions,
      // which is told apart from a wrong amount.
      if (computed === undefined) throw refusal(`样例“${sample.name}”不符合规则自己的匹配条件`)
      if (isAsExpected) continue
      const [is, should] = [toDecimal(computed), sample.expected_amount]
      throw refusal(`样例“${sample.name}”计算结果为 ${is} 元，预期 ${should} 元`)
    } catch (error) {
      // The refusals thrown above land here too and go on unchanged; only a RangeError from the
      // calculation is reworded, so that it names the sample.
      throw error instanceof RangeError ? refusal(`样例“${sample.name}”无法计算：${error.message}`) : error
    }
  }
}

/** Companies read name and description beside the figures: they can't tell of the law as it was. */
function checkWords(version: Version, before: Version | undefined): void {
  // A missing description joins as empty text, not as the word "null".
  const text = [version.name, version.description].join(' ')
  const old = replacedFigures(version, { before, behind: [] }).filter((figure) =>
    RegExp(figurePattern(figure)).test(text),
  )
  if (old.length === 0) return
  const message = `名称或说明仍写着以前的 ${old.join('、')}，与本版本不符，不能批准。请修改后重新保存`
  throw refuse(422, 'TAX_RULE_TEXT_OUTDATED', message)
}

/** Works out anew up to when each version is chosen, and notes from whom this one takes over. */
async function takeOver(db: Db, { versions }: Rule, published: Version, { userId, now }: Decision): Promise<void> {
  // The version being published still has the status `approved` here, so it is let in by identity.
  // It must therefore be the same object as in `versions`, not a copy.
  const chosen = versions.filter((version) => version.status === 'published' || version === published)
  const evening = addDays(published.effectiveFrom, -1)
  for (const [version, selectionEndDate] of handOver(chosen)) {
    // Versions whose last day stays the same are skipped, which keeps the time and actor of an
    // earlier takeover.
    if (selectionEndDate === version.selectionEndDate) continue
    // For a version published from 1 July, `evening` is 30 June: a version now ending that day was
    // cut short by it. The published version itself may also get an end, where another takes over
    // from it.
    const isTakenOver = selectionEndDate !== null && (selectionEndDate === evening || version === published)
    await db
      .update(taxRuleVersions)
      .set({ selectionEndDate, ...(isTakenOver && { supersededAt: now, supersededByActor: userId }) })
      .where(eq(taxRuleVersions.id, version.id))
  }
}

const steps = {
  submitReview: {
    from: 'draft',
    to: 'in_review',
    name: '提交审核',
    act: 'submit_review',
    take: async () => ({}),
  },
  approve: {
    from: 'in_review',
    to: 'approved',
    name: '批准',
    act: 'approve',
    // Samples run first, so a wrong calculation is reported before outdated wording. The wording
    // is compared with the last published version, which can't be this one, as it is still in
    // review.
    take: async (_db, { versions }, version, { now }) => {
      runSamples(version)
      checkWords(
        version,
        versions.findLast(({ status }) => status === 'published'),
      )
      return { fixturesPassedAt: now }
    },
  },
  publish: {
    from: 'approved',
    to: 'published',
    name: '发布',
    act: 'publish',
    take: async (db, rule, version, decision) => {
      await takeOver(db, rule, version, decision)
      // Publishing brings a retired rule back: lookups of published versions leave out rules with
      // `retiredAt` set.
      await db.update(taxRules).set({ retiredAt: null }).where(eq(taxRules.id, rule.id))
      return { publishedAt: decision.now }
    },
  },
} satisfies Record<string, Step>

/** Moves the newest version on. Whoever repeats the step just taken is told the same again; answers whether it was now. */
export async function takeStep(
  db: Db,
  step: keyof typeof steps,
  { id, seen }: { id: string; seen: number },
  decision: Decision,
): Promise<boolean> {
  const { from, to, name, act, take }: Step = steps[step]
  const rule = await lockRule(db, id)
  const newest = rule.versions.at(-1)
  if (!newest) throw new Error('a rule without a version')
  // The caller decided on the version it had seen; if a newer one has been added since, the step
  // would hit something nobody looked at.
  if (newest.versionNumber !== seen)
    throw changedMeanwhile(`该规则已有更新的版本 ${newest.versionNumber}，请刷新并核对后再${name}`)
  const status = statusOf({ ...newest, retiredAt: rule.retiredAt })
  // This must come before the check of `from`: a repeated publish finds `published`, which isn't
  // `approved`, and would be refused instead of answered with false. Nothing is written or logged
  // twice.
  if (status === to) return false
  if (status !== from)
    throw changedMeanwhile(`该版本当前为“${TaxRuleStatusLabels[status]}”，不能${name}。请刷新后重试`, { status })
  const more = await take(db, rule, newest, decision)
  await db
    .update(taxRuleVersions)
    .set({ ...more, status: to })
    .where(eq(taxRuleVersions.id, newest.id))
  await logAct(db, {
    action: act,
    entityType: 'tax_rule',
    entityId: rule.id,
    entityDescription: `${newest.name} 版本 ${newest.versionNumber}`,
    oldValues: { status },
    newValues: { status: to },
  })
  return true
}

/** Later calculations do without it; what it has decided keeps naming it. */
export async function retireRule(db: Db, id: string, now: Date): Promise<void> {
  const { id: ruleId, ruleKey, versions } = await lockRule(db, id)
  // The condition on `retiredAt` keeps the first retirement's time. A repeated call changes no row
  // and returns below without a second log entry.
  const retired = await db
    .update(taxRules)
    .set({ retiredAt: now })
    .where(and(eq(taxRules.id, ruleId), isNull(taxRules.retiredAt)))
  if (retired.rowCount === 0) return
  const entityDescription = versions.at(-1)?.name ?? ruleKey
  await logAct(db, { action: 'retire', entityType: 'tax_rule', entityId: ruleId, entityDescription })
}
