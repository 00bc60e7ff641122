import { expect, type Page } from '@playwright/test'
import { build, preview } from 'vite'
import { temporaryFolder } from '#service/testing/temporary-folder.ts'
import type { Shell } from '../desktop/shell.ts'

/**
 * Serves a client to which the local agent is open, before the service at the address. A test may import the `parts` for
 * which there is no screen yet, by their names.
 */
export async function serveDesktopClient(service: string, parts: Record<string, string> = {}) {
  const { path: outDir, remove } = temporaryFolder('desktop-client')
  Object.assign(process.env, {
    SERVICE_URL: service,
    VITE_LOCAL_EXECUTOR_ENABLED: '1',
    VITE_LOCAL_EXECUTOR_PERCENTAGE: '100',
  })
  const rollupOptions = {
    input: { index: 'client/index.html', ...parts },
    preserveEntrySignatures: 'strict' as const,
    output: {
      entryFileNames: ({ name }: { name: string }) => (name in parts ? '[name].js' : 'assets/[name]-[hash].js'),
    },
  }
  await build({ logLevel: 'warn', build: { outDir, rollupOptions } })
  const server = await preview({ build: { outDir }, preview: { port: 0, host: '127.0.0.1' } })
  const url = server.resolvedUrls?.local[0]
  if (!url) throw new Error('the client has no address')
  return {
    url,
    stop: async () => {
      await server.close()
      remove()
    },
  }
}

/** One of the windows that the application opens beside its own: the tax portal, or a question to the person. */
export async function windowOf({ portal }: Shell, title: string): Promise<Page> {
  let named: Page | undefined
  const look = async () => {
    for (const window of (await portal.browser()).contexts().flatMap((context) => context.pages())) {
      if ((await window.title().catch(() => '')).includes(title)) named = window
    }
    return named?.isClosed() === false
  }
  await expect.poll(look, { timeout: 60_000 }).toBe(true)
  return named as Page
}

/** Gives the person's word, or refuses it. */
export async function answerQuestion(shell: Shell, title: string, { act = '', button = '允许' } = {}): Promise<void> {
  const question = await windowOf(shell, title)
  await expect(question.locator('body')).toContainText(act)
  await question.getByRole('button', { name: button, exact: true }).click()
}
