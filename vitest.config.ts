import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    projects: [
      { test: { name: 'domain', include: ['domain/**/*.test.ts', 'tools/**/*.test.ts'] } },
      { test: { name: 'client', include: ['client/**/*.test.{ts,tsx}'], css: { include: /\?raw$/ } } },
      {
        test: {
          name: 'service',
          include: ['service/**/*.test.ts'],
          globalSetup: 'service/testing/setup.ts',
          testTimeout: 20_000,
          hookTimeout: 30_000,
        },
      },
    ],
  },
})
