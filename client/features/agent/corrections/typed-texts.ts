import { createContext, use, useState } from 'react'
import { useUnsavedChanges } from '#client/shell/tabs/unsaved-changes.ts'

export type TypedTexts = Map<string, Readonly<Record<string, string>>>

/** What was typed and not recorded yet, by task and form: it outlives a look at another conversation. */
export const TypedTextsContext = createContext<TypedTexts>(new Map())

/** The texts of a form, by their names; all empty to begin with. */
export function useTyped<Name extends string>(form: string, names: readonly Name[]) {
  const kept = use(TypedTextsContext)
  const [typed, setTyped] = useState<Record<Name, string>>(
    () => ({ ...Object.fromEntries(names.map((name) => [name, ''])), ...kept.get(form) }) as Record<Name, string>,
  )
  useUnsavedChanges(names.some((name) => typed[name] !== ''))
  /** An upload may end long after the next key press. */
  const type = (name: Name) => (text: string) =>
    setTyped((present) => {
      const next = { ...present, [name]: text }
      kept.set(form, next)
      return next
    })
  return { typed, type }
}
