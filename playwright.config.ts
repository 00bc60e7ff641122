import { defineConfig } from '@playwright/test'
import { findBrowser } from './tools/setup.mjs'

/** The tests start the product themselves, so that they can also stop it and start it again. */
export default defineConfig({
  testDir: 'e2e',
  testMatch: '*.test.ts',
  outputDir: '.build/e2e',
  timeout: 90_000,
  expect: { timeout: 10_000 },
  fullyParallel: true,
  workers: 4,
  forbidOnly: !!process.env.CI,
  reporter: 'list',
  use: {
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    launchOptions: { executablePath: findBrowser() },
    trace: 'retain-on-failure',
  },
})
