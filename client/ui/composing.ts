interface KeyPress {
  key: string
  keyCode: number
  nativeEvent?: { isComposing: boolean }
  isComposing?: boolean
}

/**
 * True for a key press that belongs to the input method, such as the Enter that picks a Chinese word.
 * Safari reports the composition as already ended, but keeps the key code 229.
 */
export const isComposing = (event: KeyPress) =>
  event.keyCode === 229 || (event.nativeEvent ?? event).isComposing === true

interface ComposableKeyEvent extends KeyPress {
  stopPropagation: () => void
}

/**
 * Keeps Enter and Escape from a field's own handler and from everything around the field while a word is being
 * composed: they pick the word or drop it, and mean neither the field nor its form.
 */
export function ignoreKeysWhileComposing<E extends ComposableKeyEvent>(handler?: (event: E) => void) {
  return (event: E) => {
    if (['Enter', 'Escape'].includes(event.key) && isComposing(event)) event.stopPropagation()
    else handler?.(event)
  }
}
