import { createContext, type Dispatch, type ReactNode, type SetStateAction, use, useEffect, useState } from 'react'

const Missing = createContext<Dispatch<SetStateAction<readonly string[]>> | null>(null)

/** While a form is read, its empty fields stand in one line below the others, in place of a form full of dashes. */
export function KnownFacts({ children }: { children: ReactNode }) {
  const [missing, setMissing] = useState<readonly string[]>([])
  return (
    <Missing value={setMissing}>
      {children}
      {missing.length > 0 && <p className="mt-3 text-muted-foreground">尚未填写：{missing.join('、')}</p>}
    </Missing>
  )
}

/** Whether a field leaves its place to that line. */
export function useIsLeftOut(label: string, isMissing: boolean): boolean {
  const list = use(Missing)
  const isLeftOut = list !== null && isMissing
  useEffect(() => {
    if (!list || !isLeftOut) return
    list((labels) => [...labels, label])
    return () => list((labels) => labels.filter((one) => one !== label))
  }, [list, isLeftOut, label])
  return isLeftOut
}
