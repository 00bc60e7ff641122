import { defineConfig } from 'vitest/config'
import { helpPages } from './tools/help-pages.ts'
import { patience } from './tools/patience.ts'

/** Loading takes longer than most tests: a process does it once for all files that it runs, which share what was loaded. */
const loadedOnce = { isolate: false, restoreMocks: true }

export default defineConfig({
  test: {
    // Many tests provoke errors, which are logged; what a test has logged is of interest when it fails.
    silent: 'passed-only',
    // Long enough for a busy machine: a test waits for what it expects, not for the clock.
    testTimeout: 180_000,
    hookTimeout: 180_000,
    // What passes only then doesn't stop a release, but is named at its end; elsewhere it fails at once.
    retry: process.env.CI ? 1 : 0,
    expect: { poll: { timeout: patience } },
    reporters: ['default', './tools/repeated-tests/unit.ts'],
    setupFiles: ['tools/patient-tests.ts'],
    projects: [
      {
        extends: true,
        test: { name: 'domain', include: ['{domain,desktop,tools}/**/*.test.ts'], ...loadedOnce },
      },
      {
        extends: true,
        plugins: [helpPages()],
        test: {
          name: 'client',
          include: ['client/**/*.test.{ts,tsx}'],
          environment: 'jsdom',
          // Most of what it loads runs once or twice, which being optimised doesn't make faster.
          execArgv: ['--no-opt'],
          setupFiles: 'client/core/testing/browser.ts',
          css: { include: /\?raw$/ },
          ...loadedOnce,
        },
      },
      {
        extends: true,
        test: {
          name: 'service',
          include: ['service/**/*.test.ts'],
          globalSetup: 'service/testing/setup.ts',
          ...loadedOnce,
        },
      },
    ],
  },
})
