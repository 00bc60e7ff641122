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

const step =
  (name: Parameters<typeof takeStep>[1]) =>
  async ({ db, params: { id }, body, user, now }: StepCall) => {
    await takeStep(db, name, { id, seen: body.version_number }, { userId: user.id, now })
    return ruleWithId(db, id, now)
  }

/** Finds what people are told of a tax in these figures. */
export type EntriesNaming = (
  db: Db,
  tax: string,
  figures: readonly string[],
) => Promise<PublishedTaxRule['outdated']['entries']>

export const taxRuleRoutes = (entriesNaming: EntriesNaming) =>
  serve(taxRulesApi, {
    list: async ({ db, query: { rule_type: type, is_active: isActive }, now }) =>
      (await listRules(db, now)).filter(
        (rule) => (!type || rule.rule_type === type) && (!isActive || String(rule.is_active) === isActive),
      ),
    one: ({ db, params, now }) => ruleWithId(db, params.id, now),
    versions: ({ db, params }) => versionsOf(db, params.id),
    create: async ({ db, body, user, now }) =>
      ruleWithId(db, await createRule(db, body, { userId: user.id, now }), now),
    update: async ({ db, params, body: { version_number: seen, ...draft }, user, now }) => {
      await saveNewVersion(db, params.id, draft, { userId: user.id, now }, seen)
      return ruleWithId(db, params.id, now)
    },
    submitReview: step('submitReview'),
    approve: step('approve'),
    publish: async (call) => {
      const rule = await step('publish')(call)
      const { ruleType, figures } = await figuresReplacedBy(call.db, rule.id, call.now)
      const tax = taxOfRule(ruleType)
      return {
        ...rule,
        outdated: { figures, entries: tax ? await entriesNaming(call.db, taxNames[tax], figures) : [] },
      }
    },
    retire: async ({ db, params: { id }, now }) => {
      await retireRule(db, id, now)
      return { id }
    },
  })
