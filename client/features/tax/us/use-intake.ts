import { useEffect, useState } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { useToday } from '#client/core/today.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { useUnsavedChanges } from '#client/shell/tabs/unsaved-changes.ts'
import { yearOf } from '#domain/dates.ts'
import { type UsReadinessResult, usFilingReadiness } from '#domain/registration/us-filing.ts'
import { usTaxApi } from '#domain/tax/us/api.ts'
import { emptyIntake, type Fault, type IntakeValues, intakeValues, readIntake } from './read-intake.ts'

/** Of somebody without a company: the way to an account and a company leads away from the form and back to it. */
let visitorAnswers: Partial<IntakeValues> = {}

/** The answers on the form, what follows from them, and whether they are stored. */
export function useIntake() {
  const taxYear = yearOf(useToday())
  const stored = useRead('us-tax-profile', usTaxApi.profile)
  const { currentWorkspace, isLoading, loadError } = useWorkspace()
  const isVisitor = !currentWorkspace && !isLoading && !loadError
  const [typed, setTyped] = useState(visitorAnswers)
  const [assessment, setAssessment] = useState<UsReadinessResult | null>(null)
  const [fault, setFault] = useState<Fault | null>(null)
  const [failure, setFailure] = useState<unknown>(null)
  /** What was typed when it was last saved: a change since then isn't. */
  const [saved, setSaved] = useState<Partial<IntakeValues>>()
  const values = intakeValues(stored.data?.profile, typed)
  useUnsavedChanges(!isVisitor && saved !== typed && Object.keys(typed).length > 0)

  const assess = (present: IntakeValues) => {
    const read = readIntake(present, taxYear)
    setFault('fault' in read ? read.fault : null)
    if ('fault' in read) return undefined
    setAssessment(usFilingReadiness(read.intake))
    return read.intake
  }

  const saving = useWork(
    async () => {
      // What nobody has typed here is sent as it is stored by now: a colleague may have changed it.
      const { data } = await stored.refetch({ throwOnError: true })
      const body = assess(intakeValues(data?.profile, typed))
      if (body) await call(usTaxApi.save, { body })
      return body && typed
    },
    {
      action: '保存美国税务档案',
      refreshes: ['us-tax-profile'],
      onDone: setSaved,
      tellFailure: (error) => {
        setFailure(error)
        return true
      },
    },
  )

  useEffect(() => {
    if (currentWorkspace) visitorAnswers = {}
  }, [currentWorkspace])
  const keep = (answers: Partial<IntakeValues>) => {
    setTyped(answers)
    if (isVisitor) visitorAnswers = answers
  }

  return {
    values,
    assessment,
    fault,
    failure,
    saveState: saving.isPending ? 'saving' : saved === typed ? 'saved' : 'idle',
    change: (changes: Partial<IntakeValues>) => keep({ ...typed, ...changes }),
    submit: () => {
      setFailure(null)
      setSaved(undefined)
      // Visitors read above the form how their answers can be saved.
      if (assess(values) && !isVisitor) saving.mutate()
    },
    reset: () => {
      keep({ ...emptyIntake })
      setAssessment(null)
      setFault(null)
      setFailure(null)
    },
  } as const
}
export type Intake = ReturnType<typeof useIntake>
