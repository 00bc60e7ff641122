import { defineConfig, mergeConfig, type UserConfig } from 'vite'
import product from '../vite.config.ts'
import { folderOf, productDomain } from './clients.ts'

interface Client {
  settings?: Record<string, string>
  build?: UserConfig['build']
}

const clients: Record<string, Client> = {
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

/** What the tests open beside the product's own client; the mode says which. */
export default defineConfig(({ mode }) => {
  const { settings, build } = clients[mode] ?? {}
  Object.assign(process.env, settings)
  return mergeConfig(product, { build: { ...build, outDir: folderOf(mode) } })
})
