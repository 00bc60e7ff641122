import { useEffect, useRef } from 'react'
import type { TaxCorrectionTask } from '#domain/tax/corrections/task.ts'

/** False where there is nothing to say, or no voice. */
export function speakHandoff(message: string): boolean {
  const text = message.trim()
  if (!text || !('speechSynthesis' in window)) return false
  speechSynthesis.cancel()
  speechSynthesis.speak(Object.assign(new SpeechSynthesisUtterance(text), { lang: 'zh-CN', rate: 0.95 }))
  return true
}

/** Says once what the person has to do, however often the task is drawn and its page is shown again. */
export function useSpokenHandoff({ id, current_action_id: action, user_handoff: handoff }: TaxCorrectionTask): void {
  const spoken = useRef('')
  const message = handoff?.message
  useEffect(() => {
    const key = `${id}:${action ?? ''}:${message}`
    if (!message || key === spoken.current) return
    spoken.current = key
    speakHandoff(message)
  }, [id, action, message])
}
