import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

/** Stands in the scripts until all of them are known; as long as an id, so that nothing moves. */
const placeholder = '__build_id__'

/** Gives a build an id that follows from its content, and writes it where an open page can ask for it. */
export function buildIdentity(): Plugin {
  return {
    name: 'build-identity',
    config: () => ({ define: { __BUILD_ID__: JSON.stringify(placeholder) } }),
    generateBundle: {
      order: 'post',
      handler(_, bundle) {
        const build = createHash('sha256').update(Object.keys(bundle).sort().join()).digest('hex').slice(0, 12)
        for (const file of Object.values(bundle)) {
          if (file.type === 'chunk') file.code = file.code.replaceAll(placeholder, build)
        }
        const { version } = JSON.parse(readFileSync('package.json', 'utf8')) as { version: string }
        this.emitFile({ type: 'asset', fileName: 'version.json', source: JSON.stringify({ version, build }) })
      },
    },
  }
}
