import { useEffect, useEffectEvent, useState } from 'react'
import { useSearchParams } from 'react-router'
import { withParameters } from '#client/core/with-parameters.ts'
import { type SearchKind, searchKinds } from '#client/shell/search/kinds.ts'
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'

const kindNamed = (name: string | null): SearchKind | undefined => searchKinds.find(({ type }) => type === name)?.type

/**
 * The words and the kind of a search, which its address carries so that it can be kept and sent. A press on the page's
 * tab leads to the bare address: the search that stands there then goes back into it.
 */
export function useSearchAddress() {
  const [parameters, setParameters] = useSearchParams()
  const address = parameters.toString()
  const asked = parameters.get('q')
  const named = parameters.get('type')
  const [text, setText] = useState(asked ?? '')
  const [kind, setKind] = useState(kindNamed(named))
  const words = useDebouncedValue(text.trim())
  const [seen, setSeen] = useState(address)
  if (address !== seen) {
    setSeen(address)
    // What the page has written itself must not undo what is being typed.
    if (asked !== null && asked !== words) setText(asked)
    if (asked !== null || named !== null) setKind(kindNamed(named))
  }

  const write = useEffectEvent(() => {
    const own = withParameters({ q: words || null, type: named ?? kind ?? null })(new URLSearchParams(parameters))
    if (own.toString() !== address) setParameters(own, { replace: true })
  })
  const hasSettled = words === text.trim()
  // biome-ignore lint/correctness/useExhaustiveDependencies: other words or another address are reasons to mend it
  useEffect(() => {
    if (hasSettled) write()
  }, [hasSettled, words, address])

  const chooseKind = (chosen: SearchKind | undefined) => {
    setKind(chosen)
    setParameters(withParameters({ type: chosen ?? null }))
  }
  return { text, setText, kind, chooseKind }
}
