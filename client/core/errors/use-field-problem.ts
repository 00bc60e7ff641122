import { useState } from 'react'
import { errorIdOf } from '#client/ui/field.tsx'
import { failureFrom, ownWords } from '#domain/failures.ts'

/** For small forms without a schema: what is wrong stands at its field, whose control has the same id and gets the focus. */
export function useFieldProblem<FieldId extends string>() {
  const [problem, setProblem] = useState<{ at: FieldId; text: string }>()
  const errorAt = (field: FieldId) => (problem?.at === field ? problem.text : undefined)
  const refuse = (at: FieldId, text: string) => {
    setProblem({ at, text })
    document.getElementById(at)?.focus()
  }
  return {
    refuse,
    /** Puts the service's refusal with this code at the field, and answers whether it was that one. */
    refusedAt:
      (at: FieldId, code: string, wordsFor: (error: unknown, fallback: string) => string = ownWords) =>
      (error: unknown) => {
        const isAboutField = failureFrom(error).code === code
        if (isAboutField) refuse(at, wordsFor(error, ''))
        return isAboutField
      },
    forget: () => setProblem(undefined),
    errorAt,
    /** For the control. */
    toldAt: (field: FieldId) =>
      errorAt(field) === undefined ? undefined : { 'aria-invalid': true, 'aria-describedby': errorIdOf(field) },
  }
}
