import { useEffect, useState } from 'react'
import { forgetPrevious, queryClient } from '#client/core/cache/client.ts'
import { reading, useRead } from '#client/core/query/use-read.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { useToday } from '#client/core/today.ts'
import { useWorkspace, useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { savedByOthers } from '#client/shell/saved-by-others.ts'
import { useUnsavedChanges } from '#client/shell/tabs/unsaved-changes.ts'
import { type UsReadinessResult, usFilingReadiness } from '#domain/registration/us-filing.ts'
import { usTaxApi } from '#domain/tax/us/api.ts'
import { proposedTaxYear, taxYearsOn } from '#domain/tax/us/tax-year.ts'
import { companyFactsIn, emptyIntake, type Fault, type IntakeValues, intakeValues, readIntake } from './read-intake.ts'

/** What was typed, by tax year: who looks into another year finds it again. */
type TypedYears = { readonly [Year in number]?: Partial<IntakeValues> }

/** Of somebody without a company: the way to an account and a company leads away from the form and back to it. */
let visitorAnswers: TypedYears = {}
const nothing = {}

/** It belongs to the result and isn't stored. */
const confirmation: Partial<IntakeValues> = { is_foreign_wyoming_llc: true }

/** The answers on the form, what follows from them, and whether they are stored. */
export function useIntake() {
  const today = useToday()
  const [chosenYear, setChosenYear] = useState<number>()
  const taxYear = chosenYear ?? proposedTaxYear(today)
  const stored = useRead('us-tax-profile', usTaxApi.profile, { query: { tax_year: taxYear } }, forgetPrevious)
  const { currentWorkspace, isLoading, loadError } = useWorkspace()
  const workspaceId = useWorkspaceId()
  const isVisitor = !currentWorkspace && !isLoading && !loadError
  const [typedYears, setTypedYears] = useState(visitorAnswers)
  const typed = typedYears[taxYear] ?? nothing
  const [assessment, setAssessment] = useState<UsReadinessResult | null>(null)
  const [fault, setFault] = useState<Fault | null>(null)
  const [failure, setFailure] = useState<unknown>(null)
  /** What was typed when it was last saved, by year: a change since then isn't. */
  const [savedYears, setSavedYears] = useState<TypedYears>({})
  const storedValues = intakeValues(stored.data?.profile, nothing)
  const values = intakeValues(stored.data?.profile, typed)
  /** What was stored when somebody began to type, by year. */
  const [begunYears, setBegunYears] = useState<{ readonly [Year in number]?: IntakeValues }>({})
  const begunWith = begunYears[taxYear]
  const isUnsaved = ([year, answers = nothing]: [string, object | undefined]) =>
    savedYears[Number(year)] !== answers && Object.keys(answers).length > 0
  const noteSaved = (answers?: Partial<IntakeValues>) => setSavedYears({ ...savedYears, [taxYear]: answers })
  useUnsavedChanges(!isVisitor && Object.entries(typedYears).some(isUnsaved))

  const assess = (present: IntakeValues) => {
    const read = readIntake(present, taxYear)
    setFault('fault' in read ? read.fault : null)
    if ('fault' in read) return undefined
    setAssessment(usFilingReadiness(read.intake))
    return read.intake
  }

  const saving = useWork(
    async () => {
      const seen = stored.data?.profile ?? {}
      // What nobody has typed here is sent as it is stored by now: a colleague may have changed it.
      const { data } = await stored.refetch({ throwOnError: true })
      const intake = assess(intakeValues(data?.profile, typed))
      if (!intake) return
      const { profile } = await call(usTaxApi.save, { body: { ...intake, seen } })
      const input = { query: { tax_year: taxYear } }
      queryClient.setQueryData(reading('us-tax-profile', usTaxApi.profile, workspaceId, input).queryKey, { profile })
      const kept = { ...confirmation }
      setTypedYears((years) => (years[taxYear] === typed ? { ...years, [taxYear]: kept } : years))
      setBegunYears((years) => ({ ...years, [taxYear]: intakeValues(profile, nothing) }))
      noteSaved(kept)
    },
    {
      action: '保存美国税务档案',
      refreshes: ['us-tax-profile'],
      tellFailure: (error) => {
        setFailure(error)
        return true
      },
    },
  )

  useEffect(() => {
    if (currentWorkspace) visitorAnswers = {}
  }, [currentWorkspace])
  const keep = (answers: Partial<IntakeValues>, year = taxYear) => {
    const all = { ...typedYears, [year]: answers }
    setTypedYears(all)
    // Stays with its answers when another year begins to be proposed.
    setChosenYear(year)
    if (isVisitor) visitorAnswers = all
  }
  const type = (answers: Partial<IntakeValues>) => {
    const isBeginning = !begunWith || Object.keys(typed).every((name) => name in confirmation)
    if (isBeginning && stored.data) setBegunYears({ ...begunYears, [taxYear]: storedValues })
    keep(answers)
  }
  const forgetResult = () => {
    setAssessment(null)
    setFault(null)
    setFailure(null)
  }

  return {
    values,
    theirs: savedByOthers(begunWith, begunWith ? typed : nothing, storedValues),
    taxYear,
    taxYears: taxYearsOn(today),
    assessment: values.is_foreign_wyoming_llc ? assessment : null,
    fault,
    failure,
    saveState: saving.isPending ? 'saving' : savedYears[taxYear] === typed ? 'saved' : 'idle',
    change: (changes: Partial<IntakeValues>) => type({ ...typed, ...changes }),
    chooseYear: (year: number) => {
      keep(typedYears[year] ?? (savedYears[taxYear] === typed ? nothing : companyFactsIn(typed)), year)
      forgetResult()
    },
    submit: () => {
      setFailure(null)
      noteSaved()
      // Visitors read above the form how their answers can be saved.
      if (assess(values) && !isVisitor) saving.mutate()
    },
    reset: () => {
      type({ ...emptyIntake })
      forgetResult()
    },
  } as const
}
export type Intake = ReturnType<typeof useIntake>
