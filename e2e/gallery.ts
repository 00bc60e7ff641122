import { fileURLToPath } from 'node:url'
import { build, preview } from 'vite'
import { temporaryFolder } from '#service/testing/temporary-folder.ts'

/** Builds the developers' gallery of controls and serves it at an address of its own. */
export async function serveGallery() {
  const { path: outDir, remove } = temporaryFolder('gallery')
  const input = fileURLToPath(new URL('../client/gallery/index.html', import.meta.url))
  await build({ logLevel: 'warn', build: { outDir, rollupOptions: { input }, chunkSizeWarningLimit: 2000 } })
  const server = await preview({ build: { outDir }, preview: { port: 0, host: '127.0.0.1' } })
  return {
    url: `${server.resolvedUrls?.local[0]}gallery/index.html`,
    stop: async () => {
      await server.close()
      remove()
    },
  }
}
