import { useEffect, useRef, useState } from 'react'
import { copyText } from '#client/core/copy-text.ts'

/** Copies in silence: for a moment the button itself says that it has. */
export function useCopied(milliseconds: number) {
  const [isCopied, setCopied] = useState(false)
  const timer = useRef(0)
  useEffect(() => () => clearTimeout(timer.current), [])
  const forget = () => {
    clearTimeout(timer.current)
    setCopied(false)
  }
  const copy = async (text: string) => {
    if (!(await copyText(text))) return
    forget()
    setCopied(true)
    timer.current = window.setTimeout(() => setCopied(false), milliseconds)
  }
  return { isCopied, copy, forget }
}
