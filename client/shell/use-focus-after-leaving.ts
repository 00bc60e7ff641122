import { useRef } from 'react'

/**
 * For panels whose entries lead to pages. A closed panel gives the focus back to what had it before, but the page that
 * an entry leads to may open a dialog: the focus then belongs there.
 */
export function useFocusAfterLeaving() {
  const isLeaving = useRef(false)
  return {
    /** To be called as the panel closes. */
    leave: () => {
      isLeaving.current = true
    },
    onCloseAutoFocus: (event: Event) => {
      if (isLeaving.current) event.preventDefault()
      isLeaving.current = false
    },
  }
}
