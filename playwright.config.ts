import { defineConfig } from '@playwright/test'
import { findBrowser } from './tools/setup.mjs'

/** The tests start the product themselves, so that they can also stop it and start it again. */
export default defineConfig({
  globalSetup: './e2e/setup.ts',
  // Run by their names: those that take a minute are in the folder `ahead`, since begun last they would keep everybody
  // waiting while the other processes have nothing to do.
  testDir: 'e2e',
  outputDir: '.build/e2e',
  // Long enough for a busy machine: a test waits for what it expects, not for the clock.
  timeout: 180_000,
  expect: { timeout: 20_000 },
  // What passes only then doesn't stop the run, but is named at its end.
  retries: 1,
  fullyParallel: true,
  workers: 5,
  forbidOnly: !!process.env.CI,
  reporter: [['list'], ['./tools/repeated-tests/browser.ts']],
  use: {
    actionTimeout: 60_000,
    locale: 'zh-CN',
    // What moves is drawn anew many times a second, which takes as long as the rest.
    contextOptions: { reducedMotion: 'reduce' },
    timezoneId: 'Asia/Shanghai',
    launchOptions: {
      executablePath: findBrowser(),
      // Every page is new here: its scripts are never run long enough for being optimised to pay.
      args: ['--js-flags=--no-opt,--no-maglev'],
    },
    // The repetition tells how it came to the failure: noting each step of every test costs a tenth of all work.
    trace: 'on-first-retry',
    // It fetches all files of the product in each new window, which takes half of a page's time. Tests of what only it
    // does, and the walk of a new company, allow it.
    serviceWorkers: 'block',
  },
})
