/*
 * Connects a step to the portal's window in the desktop application. A capture takes the picture,
 * has the runtime read it, uploads it and checks the tabs; the locator then works on that same
 * picture, which is remembered per task and run. So a session is opened first, captured before
 * anything is located, and closed at the end, which forgets the picture.
 */
import { bytesOf } from '#client/core/files/upload.ts'
import * as desktop from '#client/core/native/local-executor.ts'
import { call } from '#client/core/request/call.ts'
import type { PortalActionTarget, PortalField, PortalSnapshot } from '#domain/agent/portal/portal.ts'
import { storageApi } from '#domain/files.ts'
import type { VisualPortalRuntime } from './visual-runtime.ts'

/** How a step sees and touches the tax portal. */
export interface PortalTransport {
  openSession(taskId: string, runtimeRunId: string): Promise<void>
  capture(taskId: string, runtimeRunId: string): Promise<PortalSnapshot>
  /** On the picture captured last; null when the control isn't there. */
  locateActionTarget(taskId: string, runtimeRunId: string, actionId: string): Promise<PortalActionTarget | null>
  performAction(
    taskId: string,
    runtimeRunId: string,
    action: { actionId: string; idempotencyKey: string; target: PortalActionTarget },
  ): Promise<void>
  /**
   * Optional: a transport without a voice can leave it out, so callers have to check for it.
   */
  speakUserHandoff?(taskId: string, message: string): Promise<void>
  closeTab(taskId: string, runtimeRunId: string, tabId: string): Promise<void>
  closeSession(taskId: string, runtimeRunId: string): Promise<void>
}

/** Gives the address under which the picture is kept, for the company at hand unless another is named. */
export async function uploadPortalScreenshot(screenshotDataUrl: string, workspaceId?: string): Promise<string> {
  // `data:image/png;base64,AAAA` gives the head `data:image/png;base64`, from which the type
  // `image/png` is read, and the content `AAAA`.
  const [head = '', base64 = ''] = screenshotDataUrl.split(',')
  const type = /^data:([^;]+)/.exec(head)?.[1] ?? 'image/png'
  const body = new FormData()
  body.set('file', new File([bytesOf(base64)], `tax-correction-portal-${Date.now()}.png`, { type }))
  body.set('bucket', 'default')
  const stored: { url?: string } | undefined = await call(storageApi.upload, {
    body,
    timeoutMs: 60_000,
    ...(workspaceId && { headers: { 'x-workspace-id': workspaceId } }),
  })
  // An answer without an address is a failure, since the reports refer to the picture by it.
  if (!stored?.url) throw new Error('税务门户截图上传未返回受保护文件地址')
  return stored.url
}

/** Over the portal's window in the desktop application. */
export function createDesktopPortalTransport(
  runtime: VisualPortalRuntime,
  // Somebody may look at another company meanwhile: the picture stays with the one whose taxes it shows.
  upload: (screenshotDataUrl: string) => Promise<string> = (picture) =>
    uploadPortalScreenshot(picture, runtime.options.workspaceId),
  allowedFieldUpdates: readonly PortalField[] = [],
): PortalTransport {
  /** The last picture of each run. */
  const seen = new Map<string, string>()
  const keyOf = (taskId: string, runtimeRunId: string) => `${taskId}:${runtimeRunId}`
  return {
    async openSession(taskId, runtimeRunId) {
      await desktop.openPortalSession(taskId, runtimeRunId)
      await desktop.openPortal(taskId, runtimeRunId)
    },
    async capture(taskId, runtimeRunId) {
      const { screenshotDataUrl } = await desktop.capturePortal(taskId, runtimeRunId)
      const place = { taskId, runtimeRunId, screenshot: screenshotDataUrl }
      // Read before it is uploaded: when the runtime can't make sense of the picture, nothing is
      // stored and the capture fails.
      const observation = await runtime.observe({ ...place, allowedFieldUpdates })
      const screenshot = await upload(screenshotDataUrl)
      const { tabs } = await desktop.getPortalBrowserStatus(taskId, runtimeRunId)
      // One to three tabs are accepted; with none or with four the capture fails.
      if (tabs.length < 1 || tabs.length > 3) throw new Error('Desktop 税务门户标签页拓扑无效')
      // Set after the checks, so a failed capture leaves the former picture in place. The data URL
      // is kept, not the uploaded address, because the runtime looks at the picture itself.
      seen.set(keyOf(taskId, runtimeRunId), screenshotDataUrl)
      return {
        ...observation,
        tabs: tabs.map(({ tabId, pageFingerprint }) => ({ id: tabId, page: pageFingerprint })),
        screenshot,
      }
    },
    async locateActionTarget(taskId, runtimeRunId, actionId) {
      const screenshot = seen.get(keyOf(taskId, runtimeRunId))
      // Before the first capture there is nothing to look at, and the answer is null without
      // asking the agent.
      return screenshot ? runtime.locateActionTarget({ taskId, runtimeRunId, actionId, screenshot }) : null
    },
    // `expectedPage` is taken out, as it serves to judge the page afterwards; the rest of the
    // target goes to the desktop beside the action's id and key.
    async performAction(taskId, runtimeRunId, { target: { expectedPage: _, ...target }, ...action }) {
      await desktop.performPortalAction(taskId, runtimeRunId, { ...action, ...target })
    },
    async speakUserHandoff(_, message) {
      await desktop.speakPortalHandoff(message)
    },
    async closeTab(taskId, runtimeRunId, tabId) {
      await desktop.closePortalTab(taskId, runtimeRunId, tabId)
    },
    async closeSession(taskId, runtimeRunId) {
      // Forgotten before the window closes, so a failure in closing doesn't leave the picture
      // behind.
      seen.delete(keyOf(taskId, runtimeRunId))
      await desktop.closePortalSession(taskId, runtimeRunId)
    },
  }
}
