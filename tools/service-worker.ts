import { createHash } from 'node:crypto'
import { readdirSync, readFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { build, type Plugin, type ResolvedConfig } from 'vite'

/** What the client needs to start without a network. Names in `assets` change with their content. */
const needed =
  /^(index\.html|theme\.js|manifest\.webmanifest|favicon\.ico|(apple-touch-icon|icon-\d+|zelmora)\.png|assets\/.+\.(js|css))$/

/** Few people read traditional characters, and a third of all that the client weighs is for them. Kept once used. */
const dictionaries = /^assets\/cn2t-/

const digest = (path: string) => createHash('md5').update(readFileSync(path)).digest('hex')

function clientFiles(folder: string) {
  const names = readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((name) => name.replaceAll('\\', '/'))
  return names
    .filter((name) => needed.test(name) && !dictionaries.test(name))
    .sort()
    .map((name) => ({ url: `/${name}`, revision: name.startsWith('assets/') ? null : digest(join(folder, name)) }))
}

/** Builds the offline worker once all files that it is to keep are there. */
export function serviceWorker(): Plugin {
  let config: ResolvedConfig
  return {
    name: 'service-worker',
    apply: 'build',
    configResolved: (resolved) => {
      config = resolved
    },
    closeBundle: {
      order: 'post',
      sequential: true,
      handler: async (failure) => {
        if (failure) return
        const outDir = resolve(config.root, config.build.outDir)
        const identity = JSON.parse(readFileSync(join(outDir, 'version.json'), 'utf8')) as { build: string }
        await build({
          configFile: false,
          root: config.root,
          mode: config.mode,
          logLevel: 'warn',
          publicDir: false,
          define: {
            __CLIENT_FILES__: JSON.stringify(clientFiles(outDir)),
            __CLIENT_BUILD__: JSON.stringify(identity.build),
          },
          build: {
            outDir,
            emptyOutDir: false,
            target: config.build.target,
            rollupOptions: {
              input: join(config.root, 'service-worker/worker.ts'),
              output: { format: 'iife', entryFileNames: 'sw.js' },
            },
          },
        })
      },
    },
  }
}
