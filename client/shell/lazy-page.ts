import { type ComponentType, createElement, lazy } from 'react'
import { atOnce } from '#client/ui/lazy-part.tsx'
import { awaitedNow } from '#client/ui/when-idle.ts'
import type { LoadablePage, PhoneScreen } from './pages.ts'

type PageModule = { default: ComponentType }

const failed = new Set<() => void>()

/** Lets pages whose module couldn't be fetched ask for it again. To be called once the failure has been shown. */
export function forgetFailedPages() {
  for (const forget of failed) forget()
  failed.clear()
}

/** A page, and the screen that phones and tablets have in its place. */
export function lazyPage(loader: () => Promise<PageModule>, phone?: PhoneScreen): LoadablePage {
  let loading: Promise<PageModule> | undefined
  let loaded: PageModule | undefined
  const fetchPage = async () => {
    try {
      loaded = await loader()
      return loaded
    } catch (error) {
      failed.add(forget)
      throw error
    }
  }
  const load = () => {
    loading ??= fetchPage()
    return loading
  }
  const begin = () => lazy(() => (loaded ? atOnce(loaded) : awaitedNow(load())))
  let Loaded = begin()
  const forget = () => {
    loading = undefined
    Loaded = begin()
  }
  // What stands around a page keeps its element, also over a failure: only in here the new attempt is seen.
  return { load, Page: () => createElement(Loaded), phone }
}

interface PhoneScreenOptions extends Partial<Omit<PhoneScreen, keyof LoadablePage | 'isComplete'>> {
  isComplete?: boolean | PhoneScreen['isComplete']
}

/** An address that asks for more than the screen understands opens the page itself. */
export const phoneScreen = (
  loader: () => Promise<PageModule>,
  { understands = [], isComplete = false, isMenu = false }: PhoneScreenOptions = {},
): PhoneScreen => ({
  ...lazyPage(loader),
  understands,
  isComplete: typeof isComplete === 'function' ? isComplete : () => isComplete,
  isMenu,
})
