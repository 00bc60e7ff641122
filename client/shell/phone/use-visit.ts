import { useState } from 'react'
import { useLocation } from 'react-router'
import { place } from '../address.tsx'

/**
 * A key for a list, and for the record that may stand over it. Whoever comes by a link finds what the link names, without the filters of the
 * last visit; whoever comes back finds the list as it was.
 */
export function useVisit(isRecordOpen = false): number {
  const location = useLocation()
  const [visit, setVisit] = useState(() => ({ location, begun: place() }))
  if (visit.location !== location) setVisit({ location, begun: isRecordOpen ? visit.begun : place() })
  return visit.begun
}
