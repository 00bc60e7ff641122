import { readFileSync } from 'node:fs'
import type { Browser } from 'playwright-core'
import type { Point } from './portal/control.ts'
import { ticketMinutes } from './tickets.ts'

const content = readFileSync(new URL('approval.html', import.meta.url), 'utf8')

export interface Proposed {
  title: string
  act: string
  /** Of the portal around the place of the act, with that place in it. */
  picture?: string
  spot?: Point
}

/** Shows what is about to happen in a window that no page reaches; whoever closes it, or stays away, says no. */
export async function askPerson(browser: Browser, proposed: Proposed): Promise<boolean> {
  const page = await browser.newPage({ viewport: { width: 560, height: 400 } })
  try {
    await page.setContent(content)
    return await page.evaluate((question) => window.ask?.(question) ?? false, { ...proposed, minutes: ticketMinutes })
  } catch (error) {
    if (page.isClosed()) return false
    throw error
  } finally {
    await page.close()
  }
}

declare global {
  interface Window {
    /** In the page of the question. */
    ask?: (question: Proposed & { minutes: number }) => Promise<boolean>
  }
}
