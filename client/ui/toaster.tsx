import { type ReactNode, useEffect, useState } from 'react'
import { whenIdle } from './when-idle.ts'

type Stack = typeof import('./toast-stack.tsx')

export interface ToastOptions {
  description?: ReactNode
  variant?: 'default' | 'success' | 'warning' | 'error'
  /** In milliseconds; `Infinity` keeps the message until it is closed. */
  duration?: number
  action?: { label: string; onClick: () => void }
  /** A second button, which only closes the message. */
  cancelLabel?: string
  /** A toast with the id of one on the screen takes its place. */
  id?: string
}

const waiting: ((stack: Stack) => void)[] = []
let stack: Stack | undefined
let fetchStack = () => {}

function tell(message: (stack: Stack) => void) {
  if (stack) return message(stack)
  waiting.push(message)
  fetchStack()
}

/** Shows a short message: `toast('已保存')`, `toast('保存失败', { description, variant: 'error' })`. */
export const toast = (title: ReactNode, options: ToastOptions = {}): void => tell(({ show }) => show(title, options))

export const dismissToast = (id: string): void => tell(({ dismiss }) => dismiss(id))

/**
 * The one stack of messages on the screen; the root component mounts it once. What draws it is fetched when the page
 * has nothing else to do, so that it is there for the message that the network is gone, or else with the first message.
 */
export function Toaster() {
  const [loaded, setLoaded] = useState<Stack>()
  useEffect(() => {
    let isLoading = false
    fetchStack = () => {
      if (isLoading) return
      isLoading = true
      import('./toast-stack.tsx').then(setLoaded, () => {
        isLoading = false
      })
    }
    if (waiting.length > 0) fetchStack()
    else return whenIdle(fetchStack)
  }, [])
  const begin = () => {
    stack = loaded
    if (loaded) for (const message of waiting.splice(0)) message(loaded)
  }
  // An opening dialog hides the page from screen readers, except for what is marked like this by then.
  return (
    <div aria-live="off" className="contents">
      {loaded && <loaded.ToastStack onReady={begin} />}
    </div>
  )
}
