import { type KeyboardEvent, useRef, useState } from 'react'

interface Press {
  isComposing: boolean
  /** The field has begun a word and not ended it. */
  composing: boolean
  keyCode: number
  lastCompositionEndAt: number | null
  now: number
}

/** Some input methods end the word first, and send the Enter that picked it a moment later. */
const straggling = 10

export const isImeComposing = ({ isComposing, composing, keyCode, lastCompositionEndAt, now }: Press): boolean =>
  isComposing ||
  composing ||
  keyCode === 229 ||
  (lastCompositionEndAt !== null && now - lastCompositionEndAt < straggling)

/** For fields in which Enter sends: tells the Enter that means it from one that picks a word or begins a line. */
export function useImeEnterGuard() {
  const [composing, setComposing] = useState(false)
  const lastCompositionEndAt = useRef<number | null>(null)
  return {
    composing,
    compositionHandlers: {
      onCompositionStart: () => setComposing(true),
      onCompositionEnd: () => {
        lastCompositionEndAt.current = performance.now()
        setComposing(false)
      },
    },
    allowsEnterSubmit: ({ shiftKey, keyCode, nativeEvent }: KeyboardEvent): boolean =>
      !shiftKey &&
      !isImeComposing({
        isComposing: nativeEvent.isComposing,
        composing,
        keyCode,
        lastCompositionEndAt: lastCompositionEndAt.current,
        now: performance.now(),
      }),
  }
}
