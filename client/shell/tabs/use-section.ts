import { useEffect, useEffectEvent, useRef } from 'react'
import { createSearchParams, type URLSearchParamsInit, useSearchParams } from 'react-router'
import { withParameters } from '#client/core/with-parameters.ts'
import { resolveTabValue } from '#client/ui/resolve-tab-value.ts'

interface SectionOptions<Id extends string> {
  /** What is shown where the address names none of the sections: the first, unless said otherwise. */
  usual?: Id
  /** How the address names a section; what else it says stays, unless said otherwise. */
  naming?: (section: Id) => (present: URLSearchParams) => URLSearchParamsInit
  /** False where the address may stay as it is. */
  isMended?: boolean
}

/** The section of a page that its address names. One that names none is mended, so that links and reloads find it. */
export function useSection<Id extends string>(
  sections: readonly Id[],
  { usual = sections[0] as Id, naming = (tab) => withParameters({ tab }), isMended = true }: SectionOptions<Id> = {},
) {
  const [parameters, setParameters] = useSearchParams()
  const asked = parameters.get('tab')
  const section = resolveTabValue(asked, [usual, ...sections], usual)

  const present = parameters.toString()
  const mended = createSearchParams(naming(section)(new URLSearchParams(parameters))).toString()
  const mend = useEffectEvent(() => setParameters(mended, { replace: true }))
  const isBehind = isMended && mended !== present
  // biome-ignore lint/correctness/useExhaustiveDependencies: another address is another reason to mend it
  useEffect(() => {
    if (isBehind) mend()
  }, [isBehind, present])

  // A press on a tab tells of it twice, the second time before the first has been drawn.
  const pressed = useRef<Id>(undefined)
  const open = (id: Id) => {
    if (id === section || id === pressed.current) return
    pressed.current = id
    setTimeout(() => {
      pressed.current = undefined
    })
    setParameters(naming(id))
  }
  return { section, open, parameters }
}
