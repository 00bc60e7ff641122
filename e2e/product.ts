import { type BrowserContext, test as base, type Page } from '@playwright/test'
import { temporaryFolder } from '#service/testing/temporary-folder.ts'
import { type RunningService, runService } from '../tools/run-service.ts'
import { emptiedLater } from './emptied.ts'
import { fillFromFirstStart } from './first-start.ts'

export interface Product extends Pick<RunningService, 'url' | 'processes'> {
  /** Where it keeps its data. */
  folder: string
  /** Stops the service and starts it again on the same data and address, with these settings changed. */
  restart: (settings?: Record<string, string>) => Promise<void>
  /** The text of the newest mail to this address. */
  mailTo: (address: string) => Promise<string>
  /** Keeps later tests from getting this product, which is no longer like a new one. */
  spend: () => void
}

interface Kept {
  product?: Awaited<ReturnType<typeof startProduct>>
}

/**
 * Pages fetch the next ones ahead while nobody waits, which costs as much as opening them. Where that isn't the matter,
 * they never find the browser idle. What a reader waits for comes all the same, after the time that it has set.
 */
export const fetchNothingAhead = (target: BrowserContext | Page) =>
  target.addInitScript(() => {
    window.requestIdleCallback = (run, { timeout } = {}) =>
      timeout ? window.setTimeout(run, timeout, { didTimeout: true, timeRemaining: () => 0 }) : 0
  })

/** For tests that need no product; the processes that run the others run them too. */
export const testAlone = base.extend<object, { kept: Kept }>({
  kept: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads from it what this needs
    async ({}, use) => {
      const kept: Kept = {}
      await use(kept)
      await kept.product?.stop()
    },
    { scope: 'worker', timeout: 60_000 },
  ],
})

/**
 * Gives each test a product that nobody has used; the paths that its pages open are paths of that product. Since starting
 * one takes longer than most tests, the next test gets the same, emptied, unless it was spent.
 */
export const test = testAlone.extend<{ product: Product }>({
  product: [
    async ({ kept, browser }, use) => {
      kept.product ??= await startProduct()
      const { product } = kept
      await use(product)
      // Windows that are still open would go on asking the product of the next test.
      await Promise.all(browser.contexts().map((context) => context.close()))
      if (product.isSpent()) {
        kept.product = undefined
        await product.stop()
      } else await product.empty()
    },
    { timeout: 60_000 },
  ],
  baseURL: ({ product }, use) => use(product.url),
  context: async ({ context, serviceWorkers }, use) => {
    if (serviceWorkers === 'block') await fetchNothingAhead(context)
    await use(context)
  },
})

async function startProduct() {
  const data = temporaryFolder('product')
  fillFromFirstStart(data.path)
  let running = await runService({ DATA_DIR: data.path, PORT: '0' })
  const { url } = running
  const stop = async () => {
    await running.stop()
    data.remove()
  }
  const empty = await emptiedLater(data.path).catch(async (reason) => {
    await stop()
    throw reason
  })
  let isSpent = false
  const spend = () => {
    isSpent = true
  }
  return {
    url,
    empty,
    spend,
    isSpent: () => isSpent,
    processes: () => running.processes(),
    folder: data.path,
    stop,
    restart: async (settings?: Record<string, string>) => {
      spend()
      await running.stop()
      running = await runService({ ...settings, DATA_DIR: data.path, PORT: new URL(url).port })
    },
    mailTo: async (address: string) => {
      const mails = (await (await fetch(`${url}/mailbox.json`)).json()) as { to: string; text: string }[]
      const mail = mails.find(({ to }) => to === address)
      if (!mail) throw new Error(`no mail to ${address}`)
      return mail.text
    },
  }
}
