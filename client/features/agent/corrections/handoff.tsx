import { useEffect, useRef } from 'react'
import { Button } from '#client/ui/button.tsx'
import type { TaxCorrectionTask } from '#domain/tax/corrections/task.ts'

/** Answers whether it speaks: not without a text, nor in a browser without a voice. */
export function speakHandoff(message: string): boolean {
  const text = message.trim()
  if (!text || !('speechSynthesis' in window)) return false
  speechSynthesis.cancel()
  speechSynthesis.speak(Object.assign(new SpeechSynthesisUtterance(text), { lang: 'zh-CN', rate: 0.95 }))
  return true
}

let spokenReason = ''

/** A step that stops on this machine has said why by itself: the panel needn't begin anew. */
export const noteSpoken = (reason: string): void => {
  spokenReason = reason
}

function wasSpoken(message: string): boolean {
  const wasIt = spokenReason !== '' && message.includes(spokenReason)
  spokenReason = ''
  return wasIt
}

/** Says once what the person has to do, however often the task is drawn and its page is shown again. */
export function useSpokenHandoff({ id, current_action_id: action, user_handoff: handoff }: TaxCorrectionTask): void {
  const spoken = useRef('')
  const message = handoff?.message
  useEffect(() => {
    const key = `${id}:${action ?? ''}:${message}`
    if (!message || key === spoken.current) return
    spoken.current = key
    if (!wasSpoken(message)) speakHandoff(message)
  }, [id, action, message])
}

/** What only the person can do in the portal. */
export const Handoff = ({ message }: { message: string }) => (
  <div className="flex items-start gap-3">
    <p className="min-w-0 flex-1 font-medium">{message}</p>
    <Button type="button" variant="outline" size="sm" onClick={() => speakHandoff(message)}>
      播报
    </Button>
  </div>
)
