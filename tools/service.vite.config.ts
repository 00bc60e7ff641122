import { join, relative } from 'node:path'
import { defineConfig, type Plugin } from 'vite'

const root = join(import.meta.dirname, '..')
const outDir = join(root, '.build/service')

/** What the service reads by its path stays where it is, so each module goes on looking from its own place. */
const ownPlaces: Plugin = {
  name: 'own-places',
  transform: {
    filter: { code: 'import.meta.url' },
    handler: (code, id) => {
      const place = `new URL(${JSON.stringify(relative(outDir, id))}, import.meta.url).href`
      // Each line stays where it was.
      return { code: code.replaceAll('import.meta.url', place), map: null }
    },
  },
}

/** The service in one file, which loads in half the time; packages stay outside. */
export default defineConfig({
  root,
  publicDir: false,
  plugins: [ownPlaces],
  build: {
    ssr: 'service/main.ts',
    outDir,
    emptyOutDir: true,
    target: 'node20',
    sourcemap: true,
    // A service that runs on while a newer one is built must not need another piece of itself.
    rolldownOptions: { output: { codeSplitting: false, sourcemapExcludeSources: true } },
  },
})
