import { type ClipboardEvent, useEffect, useRef } from 'react'
import { usePageAssistantDockStore } from '#client/shell/assistant/dock-store.ts'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { attachFiles } from '../conversations/attachments.ts'
import { useAgentState } from '../state/state.ts'
import { failureText } from '../state/use-act.ts'

/* What every field does in which people write to the assistant. */

/** Whoever calls the assistant can write at once. On a phone the keyboard would cover what they came to read. */
export function usePromptFocus<Field extends HTMLElement>(isReady: boolean) {
  const prompt = useRef<Field>(null)
  const { isSummoned, promptReached } = usePageAssistantDockStore()
  const isMobile = useIsMobile()
  useEffect(() => {
    if (!isReady || !isSummoned) return
    if (!isMobile) prompt.current?.focus()
    promptReached()
  }, [isReady, isSummoned, isMobile, promptReached])
  return prompt
}

export function attachPasted(event: ClipboardEvent): void {
  const { files, types } = event.clipboardData
  // Cells copied from a spreadsheet come as text and as a picture of them.
  if (files.length === 0 || types.includes('text/plain')) return
  event.preventDefault()
  void attachFiles([...files])
}

/** Why the last question wasn't taken, or its answer not kept. */
export function ComposerError() {
  const error = useAgentState((state) => state.error)
  return (
    error && (
      <p role="alert" className="text-destructive text-sm">
        {failureText(error, '请求失败，请重试')}
      </p>
    )
  )
}
