import { createContext, type ReactNode, use, useEffect, useEffectEvent, useState } from 'react'
import { useSearchParams } from 'react-router'
import { createStore, type StoreApi, useStore } from 'zustand'
import { useToday } from '#client/core/today.ts'
import { useUnsavedChanges } from '#client/shell/tabs/unsaved-changes.ts'
import { isDay, monthOf } from '#domain/dates.ts'
import { type Cents, parseAmount, sumOf } from '#domain/money.ts'
import type { PayrollRecord } from '#domain/payroll/wages/api.ts'
import type { WageEntry } from '#domain/payroll/wages/inputs.ts'

export type WageField = 'gross_salary' | 'social_insurance' | 'housing_fund'
type TypedWage = Partial<Record<WageField, string>>

/** Texts as typed, by month and employee. They stand outside the rows, so that a key press draws one field alone. */
type TypedWages = ReadonlyMap<string, TypedWage>

const keyOf = (month: string, employeeId: string): string => `${month} ${employeeId}`

interface Kept {
  /** The one at hand, once somebody has chosen it; empty for all. */
  month: string | undefined
  typed: TypedWages
}

const KeptContext = createContext<StoreApi<Kept> | null>(null)

/** Keeps what was typed while people look at other months and other tabs. */
export function TypedWagesKeeper({ children }: { children: ReactNode }) {
  const [store] = useState(() => createStore<Kept>(() => ({ month: undefined, typed: new Map() })))
  useAskedMonth(store)
  useUnsavedChanges(
    useStore(store, ({ typed }) => typed.size > 0),
    { isKeptByPage: true },
  )
  return <KeptContext value={store}>{children}</KeptContext>
}

/** Who closes a month comes with its name in the address, and may choose another one from then on. */
function useAskedMonth(store: StoreApi<Kept>) {
  const [parameters, setParameters] = useSearchParams()
  const asked = parameters.get('month')
  const take = useEffectEvent((month: string) => {
    if (isDay(`${month}-01`)) store.setState({ month })
    const others = new URLSearchParams(parameters)
    others.delete('month')
    setParameters(others, { replace: true })
  })
  useEffect(() => {
    if (asked) take(asked)
  }, [asked])
}

function useKept(): StoreApi<Kept> {
  const store = use(KeptContext)
  if (!store) throw new Error('wages are typed inside their keeper')
  return store
}

export function useWageMonth() {
  const store = useKept()
  const today = useToday()
  const month = useStore(store, (kept) => kept.month) ?? monthOf(today)
  return [month, (next: string) => store.setState({ month: next })] as const
}

export function useTypedWage(month: string, employeeId: string, field: WageField) {
  const store = useKept()
  const key = keyOf(month, employeeId)
  const text = useStore(store, ({ typed }) => typed.get(key)?.[field] ?? '')
  const type = (next: string) => {
    const typed = new Map(store.getState().typed)
    const wage = { ...typed.get(key), [field]: next }
    if (Object.values(wage).some(Boolean)) typed.set(key, wage)
    else typed.delete(key)
    store.setState({ typed })
  }
  return [text, type] as const
}

/** Types for these people what they had in another month, except where something stands already. */
export function useRepeatWages(month: string) {
  const store = useKept()
  return (wages: readonly PayrollRecord[]): void => {
    const typed = new Map(store.getState().typed)
    for (const { employee_id, gross_salary, social_insurance, housing_fund } of wages) {
      const key = keyOf(month, employee_id)
      if (!typed.has(key)) typed.set(key, { gross_salary, social_insurance, housing_fund })
    }
    store.setState({ typed })
  }
}

/** What stands in one column of these people, with every key press. */
export const useWageSum = (month: string, employeeIds: readonly string[], field: WageField): Cents =>
  useStore(useKept(), ({ typed }) =>
    sumOf(employeeIds.map((id) => parseAmount(typed.get(keyOf(month, id))?.[field] ?? '') ?? 0n)),
  )

/** Of these people, those who have been given a gross pay in the month. */
export function useWagesTyped(month: string) {
  const store = useKept()
  return (employeeIds: readonly string[]): WageEntry[] =>
    employeeIds.flatMap((employee_id) => {
      const { gross_salary = '', ...others } = store.getState().typed.get(keyOf(month, employee_id)) ?? {}
      if (gross_salary.trim() === '' || parseAmount(gross_salary) === 0n) return []
      return { employee_id, gross_salary, social_insurance: '0', housing_fund: '0', other_deduction: '0', ...others }
    })
}

/** Whoever has a record can't be given another: what was typed for them is done with, whoever created it. */
export function useForgetCreated(records: readonly PayrollRecord[]): void {
  const store = useKept()
  useEffect(() => {
    const typed = new Map(store.getState().typed)
    const forgotten = records.filter(({ period, employee_id }) => typed.delete(keyOf(period, employee_id)))
    if (forgotten.length > 0) store.setState({ typed })
  }, [store, records])
}
