import { readFile } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { chromium, type Page } from 'playwright-core'
import { findBrowser } from '../setup.mjs'

/** What the person does when the phone asks; without an answer they close the camera again. */
export interface PhoneAnswers {
  /** File of the picture that camera and album give. */
  picture?: string | undefined
  /** Text of the code before the scanner. */
  code?: string | undefined
}

export interface PhoneShell {
  page: Page
  answers: PhoneAnswers
  pressBack: () => Promise<void>
  /** Taps a push that says this; it may be the one that starts the app. */
  tapPush: (data: Record<string, string>) => Promise<void>
  hasLeft: () => boolean
}

/** The key that stands for the phone's own way back. */
const backKey = 'F9'

export const phoneWindow = {
  viewport: { width: 390, height: 844 },
  screen: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
}

/** Puts on the page what a phone's shell would, before it loads. */
export async function putPhoneBridgeOn(page: Page, answers: PhoneAnswers = {}): Promise<PhoneShell> {
  let hasLeft = false
  const taps: unknown[] = []
  const acts: Readonly<Record<string, () => unknown>> = {
    photograph: async () => {
      const { picture } = answers
      if (!picture) throw new Error('User cancelled photos app')
      const format = extname(picture).slice(1).replace('jpg', 'jpeg')
      return { base64String: await readFile(picture, 'base64'), format }
    },
    scan: () => {
      if (answers.code === undefined) throw new Error('scan canceled')
      return answers.code
    },
    leave: () => {
      hasLeft = true
    },
    waitingTap: () => taps.shift(),
  }
  await page.exposeBinding('zelmoraPhoneCall', async (_, act: string) => {
    try {
      return { reply: await acts[act]?.() }
    } catch (error) {
      return { error: String(error) }
    }
  })
  // What runs this file may put this helper around every function, also around those that go to the page.
  await page.addInitScript('globalThis.__name ??= (named) => named')
  await page.addInitScript(bridgeInPage, backKey)
  return {
    page,
    answers,
    pressBack: () => page.keyboard.press(backKey),
    async tapPush(data) {
      taps.push(data)
      await page.evaluate(() => window.zelmoraPhoneTap?.())
    },
    hasLeft: () => hasLeft,
  }
}

declare global {
  interface Window {
    zelmoraPhoneCall?: (act: string) => Promise<{ reply?: unknown; error?: string }>
    zelmoraPhoneTap?: () => void
  }
}

/** Runs in the page. It is sent there as text, so it names nothing from outside. */
function bridgeInPage(backKey: string): void {
  const call = window.zelmoraPhoneCall
  if (window !== window.top || !call) return
  const ask = async (act: string) => {
    const { reply, error } = await call(act)
    if (error !== undefined) throw new Error(error)
    return reply
  }
  const listeners = new Map<string, (details: unknown) => void>()
  const pressed = new Set<() => void>()
  window.addEventListener('keydown', (event) => {
    if (event.key !== backKey) return
    event.preventDefault()
    if (pressed.size === 0) history.back()
    for (const heard of pressed) heard()
  })
  // A tap waits until somebody listens.
  window.zelmoraPhoneTap = () => {
    const heard = listeners.get('tapped')
    if (heard) void ask('waitingTap').then((data) => data && heard(data))
  }
  const named = (key: string) => `phone-shell:${key}`
  const value = Object.freeze({
    platform: 'android',
    preferences: {
      get: async (key: string) => localStorage.getItem(named(key)),
      set: async (key: string, text: string) => localStorage.setItem(named(key), text),
      remove: async (key: string) => localStorage.removeItem(named(key)),
    },
    scanQrCode: () => ask('scan'),
    takePhoto: () => ask('photograph'),
    push: {
      readPermission: async () => 'granted',
      askPermission: async () => 'granted',
      register: async () => listeners.get('registered')?.('phone-shell'),
      on(event: string, heard: (details: unknown) => void) {
        listeners.set(event, heard)
        if (event === 'tapped') window.zelmoraPhoneTap?.()
      },
      forgetListeners: async () => listeners.clear(),
    },
    backButton: {
      onPress(heard: () => void) {
        pressed.add(heard)
        return () => pressed.delete(heard)
      },
      leaveApp: () => ask('leave'),
    },
  })
  Object.defineProperty(window, 'zelmoraPhone', { value })
}

/** For trying things by hand. */
export async function openPhoneShell(url: string, folder: string, answers: PhoneAnswers): Promise<PhoneShell> {
  const context = await chromium.launchPersistentContext(join(folder, 'browser'), {
    ...phoneWindow,
    headless: false,
    executablePath: findBrowser({ isHeadless: false }),
    chromiumSandbox: process.getuid?.() !== 0,
    ignoreDefaultArgs: ['--enable-automation'],
    args: ['--app=data:text/html,<title>Zelmora</title>', '--window-size=410,900'],
  })
  const shell = await putPhoneBridgeOn(context.pages()[0] ?? (await context.newPage()), answers)
  await shell.page.goto(url)
  return shell
}
