import { taxRulesApi } from '#domain/tax/rule-versions/api.ts'
import { serve } from '../../core/http/serve.ts'
import { createRule, saveNewVersion } from './drafts.ts'
import { listRules, ruleWithId, versionsOf } from './records.ts'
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

export const taxRuleRoutes = serve(taxRulesApi, {
  list: async ({ db, query: { rule_type: type, is_active: isActive }, now }) =>
    (await listRules(db, now)).filter(
      (rule) => (!type || rule.rule_type === type) && (!isActive || String(rule.is_active) === isActive),
    ),
  one: ({ db, params, now }) => ruleWithId(db, params.id, now),
  versions: ({ db, params }) => versionsOf(db, params.id),
  create: async ({ db, body, user, now }) => ruleWithId(db, await createRule(db, body, { userId: user.id, now }), now),
  update: async ({ db, params, body: { version_number: seen, ...draft }, user, now }) => {
    await saveNewVersion(db, params.id, draft, { userId: user.id, now }, seen)
    return ruleWithId(db, params.id, now)
  },
  submitReview: step('submitReview'),
  approve: step('approve'),
  publish: step('publish'),
  retire: async ({ db, params: { id }, now }) => {
    await retireRule(db, id, now)
    return { id }
  },
})
