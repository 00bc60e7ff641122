import { type ComponentType, lazy, Suspense } from 'react'
import { toast } from './toaster.tsx'
import { whenIdle } from './when-idle.ts'

/**
 * For drawers and dialogs, which a page doesn't need to begin with: their code comes once the page stands and nobody
 * waits. Render one only when it opens, else it is fetched at once.
 */
export function lazyPart<Props extends object>(load: () => Promise<ComponentType<Props>>): ComponentType<Props> {
  const begin = () =>
    lazy(async () => {
      try {
        return { default: await load() }
      } catch {
        toast('加载失败，请检查网络后重试', { variant: 'error' })
        Part = begin()
        return { default: () => null }
      }
    })
  let Part = begin()
  whenIdle(() => void load().catch(() => undefined))
  return (props) => (
    <Suspense>
      <Part {...props} />
    </Suspense>
  )
}
