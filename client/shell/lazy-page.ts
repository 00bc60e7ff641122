import { type ComponentType, createElement, lazy } from 'react'
import { awaitedNow } from '#client/ui/when-idle.ts'
import type { LoadablePage } from './pages.ts'

type PageModule = { default: ComponentType }

const failed = new Set<() => void>()

/** Lets pages whose module couldn't be fetched ask for it again. To be called once the failure has been shown. */
export function forgetFailedPages() {
  for (const forget of failed) forget()
  failed.clear()
}

export function lazyPage(loader: () => Promise<PageModule>): LoadablePage {
  let loading: Promise<PageModule> | undefined
  const load = () => {
    loading ??= loader().catch((error: unknown) => {
      failed.add(forget)
      throw error
    })
    return loading
  }
  const begin = () => lazy(() => awaitedNow(load()))
  let Loaded = begin()
  const forget = () => {
    loading = undefined
    Loaded = begin()
  }
  // What stands around a page keeps its element, also over a failure: only in here the new attempt is seen.
  return { load, Page: () => createElement(Loaded) }
}
