import { join, relative } from 'node:path'
import type { Plugin } from 'vite'

const root = join(import.meta.dirname, '..')

/** What the service reads by its path stays where it is, so each module goes on looking from its own place. */
const ownPlaces = (outDir: string): Plugin => ({
  name: 'own-places',
  transform: {
    // What the builder itself adds stands in no file.
    filter: { id: { exclude: /^\0/ }, code: 'import.meta.url' },
    handler: (code, id) => {
      const place = `new URL(${JSON.stringify(relative(outDir, id))}, import.meta.url).href`
      // Each line stays where it was.
      return { code: code.replaceAll('import.meta.url', place), map: null }
    },
  },
})

const neededAtOnce = [
  '@fastify/busboy',
  '@hono/node-server',
  'bowser',
  'diff',
  'drizzle-orm',
  'eventsource-parser',
  'file-type',
  'hono',
  'jose',
  'opencc-js',
  'otpauth',
  'pg',
  'pg-[a-z]+',
  'saxes',
  'write-excel-file',
  'ws',
  'xmlchars',
  'zod',
]

/**
 * In one file, which loads in half the time, together with the packages that a process begins with. The others stay
 * outside until they are needed. Without an entry, the build's own `input` says what goes in.
 */
export const fileOf = (entry: string | true, outDir: string) => ({
  root,
  publicDir: false as const,
  define: { 'process.env.IS_BUILT': '"yes"' },
  plugins: [ownPlaces(outDir)],
  ssr: { noExternal: new RegExp(`^(${neededAtOnce.join('|')})(/|$)`) },
  build: {
    ssr: entry,
    outDir,
    target: 'node20',
    sourcemap: true,
    // A service that runs on while a newer one is built must not need another piece of itself.
    rolldownOptions: { output: { codeSplitting: false, sourcemapExcludeSources: true } },
  },
})
