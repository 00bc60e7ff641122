import { preview } from 'vite'
import { folderOf } from './clients.ts'

/** Serves the developers' gallery of controls to all tests until what is returned is called. */
export async function serveGallery(): Promise<() => Promise<void>> {
  const server = await preview({
    logLevel: 'warn',
    build: { outDir: folderOf('gallery') },
    preview: { port: 0, host: '127.0.0.1' },
  })
  process.env.GALLERY_URL = `${server.resolvedUrls?.local[0]}gallery/index.html`
  return () => server.close()
}
