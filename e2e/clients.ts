import { join } from 'node:path'
import type { UserConfig } from 'vite'
import { buildUnlessThere } from '../tools/build.mjs'
import { root } from '../tools/setup.mjs'

interface Client {
  settings?: Record<string, string>
  build?: UserConfig['build']
}

export const productDomain = 'zelmora.localhost'

/** What some tests open in place of the product's own client. */
export const clients: Readonly<Record<string, Client>> = {
  gallery: { build: { rolldownOptions: { input: 'client/gallery/index.html' }, chunkSizeWarningLimit: 2000 } },
  sites: { settings: { VITE_PRODUCT_DOMAIN: productDomain, VITE_CONTACT_MAIL: 'hello@example.com' } },
  desktop: {
    settings: { VITE_LOCAL_EXECUTOR_ENABLED: '1', VITE_LOCAL_EXECUTOR_PERCENTAGE: '100' },
    build: {
      rolldownOptions: {
        // There is no screen yet for all that the last two can do: tests use them by their names.
        input: {
          index: 'client/index.html',
          portal: 'client/features/agent/portal/index.ts',
          executor: 'client/core/native/local-executor.ts',
        },
        preserveEntrySignatures: 'strict',
        output: { entryFileNames: ({ name }) => (name === 'index' ? 'assets/[name]-[hash].js' : '[name].js') },
      },
    },
  },
}

export const folderOf = (client: string): string => join(root, '.build/clients', client)

/** Builds each of them once for all tests. */
export const buildClients = () =>
  Promise.all(
    Object.keys(clients).map((client) => {
      const config = 'e2e/clients.vite.config.ts'
      const sources = ['client', 'assets', 'vite.config.ts', 'e2e/clients.ts', config]
      return buildUnlessThere(`.build/clients/${client}`, sources, '--config', config, '--mode', client)
    }),
  )
