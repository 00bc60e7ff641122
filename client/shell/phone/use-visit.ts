import { useLayoutEffect, useState } from 'react'
import { useLocation } from 'react-router'
import { place } from '../address.tsx'

/**
 * A key for a list, and for the record that may stand over it. Whoever comes by a link finds what the link names, without
 * the filters of the last visit; whoever comes back finds the list as it was.
 */
export function useVisit(isRecordOpen = false): number {
  const location = useLocation()
  const [begun, setBegun] = useState(place)
  // Also when the page comes to the front again, at the address that it had.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another address may be another visit
  useLayoutEffect(() => {
    if (!isRecordOpen) setBegun(place())
  }, [location, isRecordOpen])
  return begun
}
