import { createContext, type ReactNode, use, useMemo } from 'react'
import { type FieldPath, type FieldValues, type UseFormReturn, useWatch } from 'react-hook-form'
import { Form } from '#client/ui/form.tsx'
import { isJurisdictionCode } from '#domain/jurisdictions/index.ts'
import type { Theirs } from '#domain/seen.ts'
import { companyFacts, type FactName, type FactSpec } from './company-facts.ts'
import { useGeneralRates, useSmallScaleLevy } from './vat-rates.ts'

interface CompanyFormMode {
  /** Outside its edit mode a form is read: what is empty needs no example. */
  isReading?: boolean
  isLocked?: boolean
  /** Fields are explained beside their names. */
  isExplained?: boolean
}

interface CompanyFormState extends Required<CompanyFormMode> {
  facts: Readonly<Record<FactName, FactSpec>>
}
const CompanyFormContext = createContext<CompanyFormState | null>(null)

export function useCompanyForm(): CompanyFormState {
  const state = use(CompanyFormContext)
  if (!state) throw new Error('the fields of a company stand in a <CompanyForm>')
  return state
}

interface CompanyFormProps<Values extends FieldValues> extends CompanyFormMode {
  /** Of a company's record, or of the part of it that the form is about. */
  form: UseFormReturn<Values>
  /** What others have saved meanwhile in fields that are being typed in. */
  theirs?: Theirs
  children: ReactNode
}

/** Any form about a company; the fields inside are `Fact`s. */
export const CompanyForm = <Values extends FieldValues>({ form, theirs, ...props }: CompanyFormProps<Values>) => (
  <Form {...form} {...(theirs && { theirs })}>
    <Facts {...props} />
  </Form>
)

function Facts({
  isReading = false,
  isLocked = false,
  isExplained = false,
  children,
}: CompanyFormMode & { children: ReactNode }) {
  const [code, entityType] = useWatch({ name: ['jurisdiction_profile.jurisdiction', 'entity_type'] })
  const jurisdiction = isJurisdictionCode(code) ? code : 'CN'
  const smallScaleLevy = useSmallScaleLevy(isExplained)
  const generalRates = useGeneralRates(isExplained)
  const facts = useMemo(
    () => companyFacts({ jurisdiction, entityType, smallScaleLevy, generalRates }),
    [jurisdiction, entityType, smallScaleLevy, generalRates],
  )
  const state = useMemo(() => ({ isReading, isLocked, isExplained, facts }), [isReading, isLocked, isExplained, facts])
  return <CompanyFormContext value={state}>{children}</CompanyFormContext>
}

/** Sets several fields at once, as a choice does that others follow. */
export function setFacts<Values extends FieldValues>(form: UseFormReturn<Values>, changed: Partial<Values>): void {
  for (const [name, value] of Object.entries(changed)) {
    form.setValue(name as FieldPath<Values>, value, { shouldDirty: true, shouldValidate: true })
  }
}
