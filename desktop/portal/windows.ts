import { fileURLToPath } from 'node:url'
import type { Browser, BrowserContext, Page } from 'playwright-core'
import type { PortalBrowserStatus } from '#domain/agent/local/desktop.ts'
import { openToPerson } from '../by-hand.ts'

/** Ours, for learning and for tests: it never leaves this machine, and no network knows the address. */
export const practicePortal = 'https://practice-portal.invalid/'
const practicePage = fileURLToPath(new URL('practice.html', import.meta.url))

interface Run {
  taskId: string
  runtimeRunId: string
}

/** The tax portal's windows: one for each task, which stays as it is between the steps for the person to go on in it. */
export class PortalWindows {
  readonly #windows = new Map<string, Promise<PortalWindow>>()
  #browser: Promise<Browser> | undefined

  constructor(
    readonly launch: () => Promise<Browser>,
    readonly address = practicePortal,
  ) {}

  /** From now on the task's window listens to this run alone. */
  async begin({ taskId, runtimeRunId }: Run): Promise<void> {
    const browser = await this.browser()
    const window = this.#windows.get(taskId) ?? PortalWindow.in(browser)
    this.#windows.set(taskId, window)
    try {
      ;(await window).runtimeRunId = runtimeRunId
    } catch (error) {
      // The next try opens a new one.
      if (this.#windows.get(taskId) === window) this.#windows.delete(taskId)
      throw error
    }
  }

  async open(run: Run): Promise<void> {
    await (await this.of(run)).open(this.address)
  }

  async of({ taskId, runtimeRunId }: Run): Promise<PortalWindow> {
    const window = await this.#windows.get(taskId)
    if (window?.runtimeRunId === runtimeRunId) return window
    throw new Error('税务门户窗口已关闭，或正由另一次运行使用，请重新执行当前步骤')
  }

  async close(run: Run): Promise<void> {
    const { context } = await this.of(run)
    this.#windows.delete(run.taskId)
    await context.close()
  }

  async closeAll(): Promise<void> {
    await (await this.#browser)?.close()
  }

  browser(): Promise<Browser> {
    this.#browser ??= this.launch().then(
      (browser) => browser.once('disconnected', () => this.#forget()),
      (error) => {
        this.#forget()
        throw error
      },
    )
    return this.#browser
  }

  #forget(): void {
    this.#browser = undefined
    this.#windows.clear()
  }
}

class PortalWindow {
  runtimeRunId = ''
  readonly #names = new Map<Page, string>()

  private constructor(readonly context: BrowserContext) {}

  /** With cookies of its own, which end with it: two tasks may belong to two taxpayers. */
  static async in(browser: Browser): Promise<PortalWindow> {
    const context = await browser.newContext({ viewport: null, locale: 'zh-CN' })
    await context.route(`${practicePortal}**`, (route) => route.fulfill({ path: practicePage }))
    openToPerson(context)
    return new PortalWindow(context)
  }

  /** Of its tabs the newest. */
  get front(): Page {
    const page = this.context.pages().at(-1)
    if (!page) throw new Error('税务门户窗口已关闭，请重新执行当前步骤')
    return page
  }

  async open(address: string): Promise<void> {
    if (this.context.pages().length > 0) return
    const page = await this.context.newPage()
    await page.goto(address).catch(async (cause: unknown) => {
      await page.close()
      throw new Error('税务门户暂时无法打开，请检查网络后重试', { cause })
    })
  }

  /** The whole page: fields that were saved are read back from one picture, however long their form is. */
  async capture(): Promise<string> {
    const page = this.front
    await page.bringToFront()
    const picture = await page.screenshot({ scale: 'css', fullPage: true, timeout: 15_000 }).catch((cause: unknown) => {
      throw new Error('无法截取税务门户页面，请先处理页面上的提示框，然后重试', { cause })
    })
    return `data:image/png;base64,${picture.toString('base64')}`
  }

  async tabs(): Promise<PortalBrowserStatus['tabs']> {
    return Promise.all(
      this.context.pages().map(async (page) => {
        // What follows in an address may open somebody's session.
        const { host, pathname } = new URL(page.url())
        return { tabId: this.#nameOf(page), pageFingerprint: `${await page.title()} ${host}${pathname}`.trim() }
      }),
    )
  }

  async closeTab(tabId: string): Promise<void> {
    await this.context
      .pages()
      .find((page) => this.#nameOf(page) === tabId)
      ?.close()
  }

  #nameOf(page: Page): string {
    const name = this.#names.get(page) ?? `tab-${this.#names.size + 1}`
    this.#names.set(page, name)
    return name
  }
}
