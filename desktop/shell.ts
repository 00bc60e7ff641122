import { join } from 'node:path'
import { type BrowserContext, chromium, type Page } from 'playwright-core'
import { findBrowser } from '../tools/setup.mjs'
import { askPerson } from './approval.ts'
import { openToPerson } from './by-hand.ts'
import { agentCommands, type Handlers, runCommand } from './commands.ts'
import { findOpenCode, OpenCode } from './opencode.ts'
import { type Pick, pickOnScreen } from './pickers.ts'
import { LocalPolicy } from './policy.ts'
import { portalCommands, readPracticePortal } from './portal/commands.ts'
import { PortalWindows } from './portal/windows.ts'
import { LocalRuns } from './runs.ts'
import { ServiceClient } from './service.ts'
import { standInAgent } from './stand-in.ts'

interface ShellOptions {
  /** Address of the client, and of the service behind it. */
  url: string
  /** For grants, receipts and the browser's own data. */
  folder: string
  isHeadless?: boolean
  pick?: Pick
  /** The program that answers; null for our own rules. */
  opencode?: string | null
  /** Address of the tax portal; ours for practice where none is named. */
  portalUrl?: string
}

export interface Shell {
  page: Page
  portal: PortalWindows
  close: () => Promise<void>
}

const reportEvery = 60_000

/** Opens the client in a window of its own, with the commands of the desktop application on it. */
export async function openShell({
  url,
  folder,
  isHeadless = false,
  pick = pickOnScreen,
  opencode = findOpenCode() ?? null,
  portalUrl,
}: ShellOptions): Promise<Shell> {
  const browser = {
    headless: isHeadless,
    executablePath: findBrowser({ isHeadless }),
    chromiumSandbox: process.getuid?.() !== 0,
    ignoreDefaultArgs: ['--enable-automation'],
  }
  // Machines without a graphics card have no first screenshot unless they are told so.
  const args = ['--window-size=1440,900', '--lang=zh-CN', '--disable-gpu']
  const portal = new PortalWindows(() => chromium.launch({ ...browser, args }), portalUrl)
  const agent = opencode
    ? new OpenCode(opencode, join(folder, 'opencode'))
    : standInAgent((question) => readPracticePortal(portal, question))
  const policy = new LocalPolicy(folder)
  const { origin } = new URL(url)
  const runs = new LocalRuns(folder, new ServiceClient(origin), agent)
  const context = await chromium.launchPersistentContext(join(folder, 'browser'), {
    ...browser,
    baseURL: url,
    viewport: isHeadless ? { width: 1440, height: 900 } : null,
    // An address to begin with, so that the window has no bar for others.
    args: ['--app=data:text/html,<title>Zelmora</title>', '--enable-speech-dispatcher'],
  })
  openToPerson(context)
  const page = context.pages()[0] ?? (await context.newPage())
  await putBridgeOn(page, origin, {
    ...agentCommands(agent, runs, policy, pick, async (question) => askPerson(await portal.browser(), question)),
    ...portalCommands(portal, folder, (message) => speak(page, message)),
  })
  void runs.reportAll()
  const timer = setInterval(() => void runs.reportAll(), reportEvery)
  const end = once(async () => {
    clearInterval(timer)
    await Promise.all([agent.stop(), portal.closeAll()])
  })
  context.on('close', end)
  await page.goto(url)
  return { page, portal, close: () => closeAll(context, end) }
}

const once = (work: () => Promise<void>) => {
  let done: Promise<void> | undefined
  return () => (done ??= work())
}

async function closeAll(context: BrowserContext, end: () => Promise<void>): Promise<void> {
  await context.close()
  await end()
}

/** Where the system has a voice. */
const speak = (page: Page, message: string): Promise<void> =>
  page.evaluate((text) => {
    speechSynthesis.cancel()
    speechSynthesis.speak(Object.assign(new SpeechSynthesisUtterance(text), { lang: 'zh-CN', rate: 0.95 }))
  }, message)

interface Call {
  command: string
  details: object
  channel: number
}

/** The commands answer the client's own pages in this window; there is no port on which anybody else could ask. */
async function putBridgeOn(page: Page, origin: string, handlers: Handlers): Promise<void> {
  await page.exposeBinding('zelmoraShellCall', async ({ frame }, { command, details, channel }: Call) => {
    const isOurs = frame === page.mainFrame() && new URL(frame.url()).origin === origin
    if (!isOurs) return { error: '该页面无权使用桌面端能力' }
    const told: Promise<unknown>[] = []
    const tell = (event: unknown) =>
      void told.push(page.evaluate(([to, what]) => window.zelmoraShellEvent?.(to, what), [channel, event] as const))
    try {
      const reply = await runCommand(handlers, command, details, tell)
      // What was told on the way arrives before the reply.
      await Promise.allSettled(told)
      return { reply }
    } catch (error) {
      return { error: error instanceof Error ? error.message : String(error) }
    }
  })
  await page.addInitScript(bridgeInPage, origin)
}

declare global {
  interface Window {
    zelmoraShellCall?: (call: Call) => Promise<{ reply?: unknown; error?: string }>
    zelmoraShellEvent?: (channel: number, event: unknown) => void
  }
}

/**
 * Runs in the page, before any script of its own. It is sent there as text, so it names no functions: the compiler
 * would wrap them in a helper that the page lacks.
 */
function bridgeInPage(origin: string): void {
  const call = window.zelmoraShellCall
  if (window !== window.top || location.origin !== origin || !call) return
  const channels = new Map<number, (event: unknown) => void>()
  let last = 0
  window.zelmoraShellEvent = (channel, event) => channels.get(channel)?.(event)
  const value = Object.freeze({
    async invoke(command: string, { onEvent, ...details }: { onEvent?: (event: unknown) => void } = {}) {
      last += 1
      const channel = last
      if (onEvent) channels.set(channel, onEvent)
      const { reply, error } = await call({ command, details, channel })
      channels.delete(channel)
      if (error !== undefined) throw new Error(error)
      return reply
    },
  })
  Object.defineProperty(window, 'zelmoraDesktop', { value })
}
