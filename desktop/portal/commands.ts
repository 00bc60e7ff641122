/*
 * Connects the commands for a step in the tax portal with the portal's windows, and answers
 * questions about the practice portal without a model. Where the other handlers pass straight on,
 * the one for portal actions looks up whether the act was done before, has the person agree
 * through `prepareAct`, notes the act and only then performs it.
 */
import { readPortalQuestion } from '#domain/agent/portal/portal-questions.ts'
import { askPerson } from '../approval.ts'
import type { Handlers } from '../commands.ts'
import { storeIn } from '../store.ts'
import { prepareAct } from './act.ts'
import { type PortalWindows, practicePortal } from './windows.ts'

/**
 * The 1001st key pushes out the oldest, whose act then no longer counts as done.
 */
const mostKeys = 1000

/** What a step in the tax portal asks of the desktop application. */
export function portalCommands(
  portal: PortalWindows,
  folder: string,
  speak: (message: string) => Promise<void>,
): Handlers {
  const done = storeIn<string[]>(folder, 'portal-acts', [])
  return {
    tax_correction_browser_session_open: (run) => portal.begin(run),
    tax_correction_browser_portal_open: (run) => portal.open(run),
    tax_correction_browser_portal_capture: async (run) => ({
      screenshotDataUrl: await (await portal.of(run)).capture(),
    }),
    tax_correction_browser_status: async (run) => ({ tabs: await (await portal.of(run)).tabs() }),
    tax_correction_browser_portal_action: async ({ action, ...run }) => {
      // The same act in another task gets another key and is done again.
      const key = `${run.taskId} ${action.idempotencyKey}`
      const isDone = () => done.read().includes(key)
      if (isDone()) return
      const browser = await portal.browser()
      const { front } = await portal.of(run)
      const act = await prepareAct(front, action, (proposed) => askPerson(browser, proposed))
      // Asked anew, because a repeat of the command may have been carried out while the person was
      // deciding.
      if (isDone()) return
      // Noted before: after a failure half way nobody knows what the portal has taken.
      done.write([...done.read(), key].slice(-mostKeys))
      await act()
    },
    tax_correction_browser_tab_close: async ({ tabId, ...run }) => (await portal.of(run)).closeTab(tabId),
    tax_correction_browser_session_close: (run) => portal.close(run),
    tax_correction_browser_speak_handoff: ({ message }) => speak(message),
  }
}

/** Answers what a model would read from a screenshot; the practice portal tells it by itself. */
export async function readPracticePortal(portal: PortalWindows, question: string): Promise<string> {
  const { actionId, isIssued, ...run } = readPortalQuestion(question)
  const { front } = await portal.of(run)
  if (!front.url().startsWith(practicePortal)) throw new Error('识别截图需要在本机安装 OpenCode 并配置模型')
  if (actionId) return JSON.stringify(await front.evaluate((step) => window.locate?.(step), actionId))
  const seen = await front.evaluate(() => window.observe?.())
  // Only updates that pass `isIssued` are handed on. On a page without `observe` the result is
  // `{}`.
  return JSON.stringify({ ...seen, fieldUpdates: seen?.fieldUpdates.filter(isIssued) })
}

declare global {
  interface Window {
    /** In the practice portal's page. */
    observe?: () => { fieldUpdates: { form: string; field: string }[] }
    locate?: (step: string) => object
  }
}
