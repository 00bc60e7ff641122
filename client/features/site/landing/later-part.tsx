import { type ComponentType, lazy } from 'react'
import { awaitedNow } from '#client/ui/when-idle.ts'

const drawn = () =>
  new Promise<void>((resolve) => {
    if ('requestIdleCallback' in window) requestIdleCallback(() => resolve(), { timeout: 1000 })
    else setTimeout(resolve, 200)
  })

const pause = () => new Promise((resolve) => setTimeout(resolve, 5000))

/** Visitors read on meanwhile: what got lost on the way is asked for again, and nobody sees an error. */
async function fetched<Part>(load: () => Promise<Part>): Promise<Part> {
  for (;;) {
    try {
      return await awaitedNow(load())
    } catch {
      await pause()
    }
  }
}

/** For what a visitor sees after the headline: its scripts are fetched once the first sight has been drawn. */
export const laterPart = <Props extends object>(load: () => Promise<ComponentType<Props>>) =>
  lazy(async () => {
    await drawn()
    return { default: await fetched(load) }
  })
