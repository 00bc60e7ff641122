import { type ChildProcess, spawn } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { test as base } from '@playwright/test'
import { temporaryFolder } from '#service/testing/temporary-folder.ts'

export interface Product {
  url: string
  stop: () => Promise<void>
  /** Stops the service and starts it again on the same data and address, with these settings changed. */
  restart: (settings?: Record<string, string>) => Promise<void>
  /** The text of the newest mail to this address. */
  mailTo: (address: string) => Promise<string>
}

/** Gives each test a product of its own; the paths that its pages open are paths of that product. */
export const test = base.extend<{ product: Product }>({
  product: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads from it what the product needs
    async ({}, use) => {
      const product = await startProduct()
      await use(product)
      await product.stop()
    },
    { timeout: 60_000 },
  ],
  baseURL: ({ product }, use) => use(product.url),
})

async function startProduct(): Promise<Product> {
  const data = temporaryFolder('product')
  let running = await launch({ DATA_DIR: data.path, PORT: '0' })
  const { url } = running
  const quit = (child: ChildProcess) =>
    new Promise<void>((ended) => {
      if (child.exitCode !== null) return ended()
      child.once('exit', () => ended())
      child.kill('SIGTERM')
    })
  return {
    url,
    stop: async () => {
      await quit(running.child)
      data.remove()
    },
    restart: async (settings) => {
      await quit(running.child)
      running = await launch({ ...settings, DATA_DIR: data.path, PORT: new URL(url).port })
    },
    mailTo: async (address) => {
      const mails = (await (await fetch(`${url}/mailbox.json`)).json()) as { to: string; text: string }[]
      const mail = mails.find(({ to }) => to === address)
      if (!mail) throw new Error(`no mail to ${address}`)
      return mail.text
    },
  }
}

async function launch(environment: Record<string, string>): Promise<{ child: ChildProcess; url: string }> {
  const child = spawn(process.execPath, ['--import', 'tsx', 'service/main.ts'], {
    cwd: fileURLToPath(new URL('..', import.meta.url)),
    env: { ...process.env, ...environment },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const url = await new Promise<string>((ready, failed) => {
    child.stdout.on('data', (line) => {
      const [address] = /http:\S+/.exec(String(line)) ?? []
      if (address) ready(address)
    })
    child.once('exit', (code) => failed(new Error(`the service ended with ${code}`)))
  })
  return { child, url }
}
