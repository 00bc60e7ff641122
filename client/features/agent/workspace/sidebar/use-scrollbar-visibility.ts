import { useEffect, useRef, useState } from 'react'

const hideAfter = 2000

/** Scroll bars of a narrow column, which show only while somebody is at it and a moment longer. */
export function useScrollbarVisibility() {
  const [barsVisible, setVisible] = useState(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])
  function show() {
    clearTimeout(timer.current)
    setVisible(true)
  }
  function hideSoon() {
    clearTimeout(timer.current)
    timer.current = setTimeout(() => setVisible(false), hideAfter)
  }
  return { 'data-bars-visible': barsVisible, onPointerEnter: show, onPointerMove: show, onPointerLeave: hideSoon }
}
