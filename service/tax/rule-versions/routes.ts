/*
 * Connects the tax rule API to the functions that draft, step, retire and read rules. Writing
 * handlers first change the rule and, except for retiring, then read it again through ruleWithId,
 * so the answer shows the stored state. The acting user's id and the request's time are handed
 * down with the change. Publishing also reports which figures the new version replaces and may
 * have entries elsewhere marked as outdated through the function passed in.
 */
import type { Day } from '#domain/dates.ts'
import { taxOfRule } from '#domain/tax/facts.ts'
import { type PublishedTaxRule, taxRulesApi } from '#domain/tax/rule-versions/api.ts'
import type { Db } from '../../core/database/database.ts'
import { serve } from '../../core/http/serve.ts'
import { taxNames } from '../rules.ts'
import { createRule, saveNewVersion } from './drafts.ts'
import { figuresReplacedBy, listRules, ruleWithId, versionsOf } from './records.ts'
import { retireRule, takeStep } from './steps.ts'

interface StepCall {
  db: Parameters<typeof takeStep>[0]
  params: { id: string }
  body: { version_number: number }
  user: { id: string }
  now: Date
}

/**
 * Builds the handler for a step that needs nothing beyond the rule. The version number the caller
 * saw goes along as `seen`.
 */
const step =
  (name: Parameters<typeof takeStep>[1]) =>
  async ({ db, params: { id }, body, user, now }: StepCall) => {
    await takeStep(db, name, { id, seen: body.version_number }, { userId: user.id, now })
    return ruleWithId(db, id, now)
  }

export interface ReplacedFigures {
  tax: string
  figures: readonly string[]
  /** The first day of the law that replaces them. */
  since: Day
}

/** Finds what people are told of a tax in these figures, and sees to it that nobody is from that day on. */
export type OutdateEntries = (db: Db, replaced: ReplacedFigures) => Promise<PublishedTaxRule['outdated']['entries']>

export const taxRuleRoutes = (outdateEntries: OutdateEntries) =>
  serve(taxRulesApi, {
    // The is_active filter arrives as text, so "false" is truthy and selects inactive rules; only
    // a missing or empty value turns the filter off.
    list: async ({ db, query: { rule_type: type, is_active: isActive }, now }) =>
      (await listRules(db, now)).filter(
        (rule) => (!type || rule.rule_type === type) && (!isActive || String(rule.is_active) === isActive),
      ),
    one: ({ db, params, now }) => ruleWithId(db, params.id, now),
    versions: ({ db, params }) => versionsOf(db, params.id),
    create: async ({ db, body, user, now }) =>
      ruleWithId(db, await createRule(db, body, { userId: user.id, now }), now),
    // Takes version_number out of the body, so the draft holds content only. Without it
    // saveNewVersion skips its check for versions saved meanwhile.
    update: async ({ db, params, body: { version_number: seen, ...draft }, user, now }) => {
      await saveNewVersion(db, params.id, draft, { userId: user.id, now }, seen)
      return ruleWithId(db, params.id, now)
    },
    submitReview: step('submitReview'),
    approve: step('approve'),
    publish: async ({ db, params: { id }, body, user, now }) => {
      const isNew = await takeStep(db, 'publish', { id, seen: body.version_number }, { userId: user.id, now })
      const rule = await ruleWithId(db, id, now)
      // Figures are worked out on every publish call, also a repeated one; only the entries depend
      // on isNew.
      const { ruleType, figures } = await figuresReplacedBy(db, id, now)
      const tax = taxOfRule(ruleType)
      // What has been looked at since the first time stays as it is.
      const entries =
        isNew && tax ? await outdateEntries(db, { tax: taxNames[tax], figures, since: rule.effective_from }) : []
      return { ...rule, outdated: { figures, entries } }
    },
    retire: async ({ db, params: { id }, now }) => {
      await retireRule(db, id, now)
      return { id }
    },
  })
