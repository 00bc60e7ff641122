import { type ComponentType, lazy, Suspense, useEffect } from 'react'
import { toast } from './toaster.tsx'
import { awaitedNow, whenIdle } from './when-idle.ts'

/** React waits for every promise, and shows what it brings 300 ms later; this one has come true before anybody asks. */
export function atOnce<Value>(value: Value): Promise<Value> {
  // biome-ignore lint/suspicious/noThenProperty: it is what React calls
  return { then: (take: (value: Value) => void) => take(value) } as Promise<Value>
}

/** What the drawers and dialogs of this house have in common. */
interface Closable {
  open?: boolean
  onClose?: () => void
  onOpenChange?: (isOpen: boolean) => void
}

/** Closes what couldn't be fetched, or pressing its button again would change nothing. */
function Missing({ onClose, onOpenChange }: Closable) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: once
  useEffect(() => {
    onClose?.()
    onOpenChange?.(false)
  }, [])
  return null
}

/**
 * For drawers and dialogs, which a page doesn't need to begin with: their code comes once the page stands and nobody
 * waits. Render one only when it opens, else it is fetched at once.
 */
export function lazyPart<Props extends object>(load: () => Promise<ComponentType<Props>>): ComponentType<Props> {
  let loaded: ComponentType<Props> | undefined
  const fetchPart = async () => {
    loaded = await load()
    return { default: loaded }
  }
  const begin = () =>
    lazy(() =>
      loaded
        ? atOnce({ default: loaded })
        : awaitedNow(fetchPart()).catch(() => {
            toast('加载失败，请检查网络后重试', { variant: 'error' })
            Part = begin()
            return { default: Missing as ComponentType<Props> }
          }),
    )
  let Part = begin()
  whenIdle(() => fetchPart().catch(() => undefined))
  return (props: Props & Closable) =>
    (loaded || props.open !== false) && (
      <Suspense>
        <Part {...props} />
      </Suspense>
    )
}
