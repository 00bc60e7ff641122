import { join } from 'node:path'
import { build, defineConfig, type Plugin } from 'vite'
import { fileOf } from './service-file.ts'

const outDir = join(import.meta.dirname, '../.build/service')

/** What processes and threads of their own load is a file by itself, so that each of them stays small. */
const others: Plugin = {
  name: 'others',
  closeBundle: async () => {
    for (const entry of ['service/worker.ts', 'service/threads.ts']) {
      const file = fileOf(entry, outDir)
      await build({ ...file, configFile: false, logLevel: 'warn', build: { ...file.build, emptyOutDir: false } })
    }
  },
}

const main = fileOf('service/main.ts', outDir)
export default defineConfig({
  ...main,
  plugins: [...main.plugins, others],
  build: { ...main.build, emptyOutDir: true },
})
