import { join } from 'node:path'
import { expect, type Page } from '@playwright/test'
import { openShell, type Shell } from '../desktop/shell.ts'
import { folderOf } from './clients.ts'
import type { Product } from './product.ts'

/** With these settings the product serves a client to which the local agent is open. */
export const withLocalAgent = { CLIENT_DIR: folderOf('desktop') }

/** Opens the application with its data in `place`; whoever is asked for a folder there picks `directory`. */
export const openApplication = ({ url }: Product, place: string, directory: string): Promise<Shell> =>
  openShell({ url, folder: join(place, 'shell'), isHeadless: true, opencode: null, pick: async () => directory })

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
  const press = question.getByRole('button', { name: button, exact: true }).click()
  // The window may close while it is still being pressed.
  await press.catch((reason) => {
    if (!question.isClosed()) throw reason
  })
}
