import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build, preview } from 'vite'

/** Builds the developers' gallery of controls and serves it at an address of its own. */
export async function serveGallery() {
  const outDir = mkdtempSync(join(tmpdir(), 'zelmora-gallery-'))
  const input = fileURLToPath(new URL('../client/gallery/index.html', import.meta.url))
  await build({ logLevel: 'warn', build: { outDir, rollupOptions: { input }, chunkSizeWarningLimit: 2000 } })
  const server = await preview({ build: { outDir }, preview: { port: 0, host: '127.0.0.1' } })
  return {
    url: `${server.resolvedUrls?.local[0]}gallery/index.html`,
    stop: async () => {
      await server.close()
      rmSync(outDir, { recursive: true, force: true })
    },
  }
}
