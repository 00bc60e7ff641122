const wordsOf = (error: unknown): string => (error instanceof Error ? (error.stack ?? error.message) : '')

/** Browsers report these although nothing has failed. */
const isHarmless = (message: string) => message.startsWith('ResizeObserver loop')

function show(text: string): void {
  const block = document.createElement('pre')
  block.className =
    'zelm-fatal-overlay fixed inset-x-0 bottom-0 z-100 max-h-1/2 overflow-auto whitespace-pre-wrap bg-destructive p-3 text-destructive-foreground text-xs'
  block.textContent = `[Zelmora FATAL] ${text}`
  block.role = 'alert'
  block.addEventListener('click', () => block.remove())
  document.body.append(block)
}

/** A shell has no console to look into: what went wrong stands on the page, until it is tapped away. */
export function installFatalOverlay(): void {
  window.addEventListener('error', ({ error, message }) => {
    if (isHarmless(message)) return
    const text = wordsOf(error) || message || 'unknown'
    console.error('[Zelmora] global error:', text)
    show(text)
  })
  window.addEventListener('unhandledrejection', ({ reason }) =>
    console.error('[Zelmora] unhandled rejection:', wordsOf(reason) || reason),
  )
  console.info('[Zelmora] Mobile debug hooks installed. userAgent:', navigator.userAgent)
}
