/*
 * Bundles the operator and seed tools into commandFolder. Their names carry no hash, because
 * runCommand starts them as operator.js and seed.js.
 */
import { defineConfig } from 'vite'
import { fileOf } from '../tools/service-file.ts'
import { commandFolder } from './commands.ts'

const { build, ...rest } = fileOf(true, commandFolder)

export default defineConfig({
  ...rest,
  build: {
    ...build,
    sourcemap: false,
    emptyOutDir: true,
    rolldownOptions: {
      input: ['tools/operator.ts', 'tools/seed.ts'],
      output: { entryFileNames: '[name].js', chunkFileNames: '[name].js' },
    },
  },
})
