import { type FormEvent, useEffect, useRef } from 'react'
import type { z } from 'zod'
import { showWarning } from '#client/core/errors/report.ts'
import { ApiError } from '#client/core/request/api-error.ts'
import { useToday } from '#client/core/today.ts'
import { type SavedForm, useSavedForm } from '#client/shell/use-saved-form.ts'
import type { TaxRule } from '#domain/tax/rule-versions/api.ts'
import { firstMissing, newRule, RuleForm, type TypedRule, typedRuleOf } from './typed-rule.ts'
import { useCreateTaxRule, useUpdateTaxRule } from './use-tax-rules.ts'

export type RuleFormState = SavedForm<TypedRule, z.output<typeof RuleForm>>

/** Saves a new version of the rule, knowing which one its author has read. Without a rule, a new one. */
export function useRuleForm(rule: TaxRule | undefined, onSaved: () => void): RuleFormState {
  const today = useToday()
  const [create, update] = [useCreateTaxRule(), useUpdateTaxRule()]
  const start = rule ? typedRuleOf(rule, today) : newRule(today)
  const newest = rule?.version_number
  const seen = useRef(newest)
  const saveVersion = (id: string, body: z.output<typeof RuleForm>) =>
    update.mutateAsync({ params: { id }, body: { ...body, version_number: seen.current } }).catch((error: unknown) => {
      // The refusal has told of it: who saves again means it.
      if (error instanceof ApiError && typeof error.data?.version_number === 'number')
        seen.current = error.data.version_number
      throw error
    })
  const form = useSavedForm({
    schema: RuleForm,
    start,
    save: (body) => (rule ? saveVersion(rule.id, body) : create.mutateAsync({ body })),
    onSaved,
  })
  const { isDirty } = form.formState

  // A rule is reviewed as a whole: a colleague's version comes in only where nobody has typed, and is never mixed in.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another version is a reason
  useEffect(() => {
    if (isDirty) return
    seen.current = newest
    form.reset(start)
  }, [newest])

  function submit(event: FormEvent) {
    const missing = firstMissing(form.getValues())
    if (!missing) return form.submit(event)
    event.preventDefault()
    const [name, text] = missing
    showWarning(text)
    form.setFocus(name)
  }
  return { ...form, submit }
}
