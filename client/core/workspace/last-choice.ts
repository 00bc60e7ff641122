import { useMemo, useState } from 'react'
import { readStored, writeStored } from '../storage.ts'
import { useWorkspaceId } from './workspace-provider.tsx'

/**
 * A choice that is kept on this device, for each company, so that a page opens with its answer. What is no longer
 * offered counts as not chosen.
 */
export function useLastChoice<Value extends string>(
  name: string,
  offered: readonly Value[],
  usual: NoInfer<Value>,
): [value: Value, choose: (value: Value) => void] {
  const key = `zelm_last_${name}:${useWorkspaceId()}`
  // Read once: a choice made in another window must not turn the page that somebody looks at.
  const kept = useMemo(() => readStored(key), [key])
  const [chosen, setChosen] = useState<{ key: string; value: Value }>()
  const last = chosen?.key === key ? chosen.value : kept
  const choose = (value: Value) => {
    setChosen({ key, value })
    writeStored(key, value)
  }
  return [offered.find((value) => value === last) ?? usual, choose]
}
