import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants } from 'node:zlib'
import type { Plugin, ResolvedConfig } from 'vite'

const packable = /\.(html|js|css|json|webmanifest|md|txt|xml|svg)$/
/** What is smaller arrives as quickly as it is. */
const smallest = 1000

const pack = (body: Buffer) => promisify(brotliCompress)(body, { params: { [constants.BROTLI_PARAM_QUALITY]: 10 } })

/** Packs the built files once: no service has to after its start, and no first visitor waits for it. */
export function packedFiles(): Plugin {
  let config: ResolvedConfig
  return {
    name: 'packed-files',
    apply: 'build',
    configResolved: (resolved) => {
      config = resolved
    },
    closeBundle: {
      order: 'post',
      sequential: true,
      handler: async (failure) => {
        if (failure) return
        const folder = resolve(config.root, config.build.outDir)
        const names = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((name) => packable.test(name))
        await Promise.all(
          names.map(async (name) => {
            const path = join(folder, name)
            const body = readFileSync(path)
            if (body.length >= smallest) writeFileSync(`${path}.br`, await pack(body))
          }),
        )
      },
    },
  }
}
