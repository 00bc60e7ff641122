/*
 * Ties a parameter of the address to a list: an effect waits until the list holds the named id,
 * then hands that item to the caller. The id is kept in a ref, so that a list read anew does not
 * open the same item twice.
 */
import { useEffect, useEffectEvent, useRef } from 'react'
import { useSearchParams } from 'react-router'
import { withParameters } from './with-parameters.ts'

/** Opens the item that the address names, once, as soon as the list holds it. */
export function useEntityDeepLink<Item extends { id: string }>(
  items: readonly Item[] | undefined,
  onOpen: (item: Item) => void,
  parameter = 'id',
) {
  const [parameters, setParameters] = useSearchParams()
  const linkedId = parameters.get(parameter)
  const handled = useRef<string | null>(null)
  const open = useEffectEvent(onOpen)

  useEffect(() => {
    const item = linkedId && linkedId !== handled.current ? items?.find(({ id }) => id === linkedId) : undefined
    if (!item) return
    handled.current = item.id
    open(item)
  }, [items, linkedId])

  const clearDeepLink = () => {
    if (!linkedId) return
    // Forgotten, so that the same id opens again when the address next names it.
    handled.current = null
    setParameters(withParameters({ [parameter]: null }), { replace: true })
  }
  return { linkedId, clearDeepLink }
}
