import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'
import { buildIdentity } from './tools/build-identity.ts'
import { endpointWeight } from './tools/endpoint-weight.ts'
import { firstFiles } from './tools/first-files.ts'
import { helpPages } from './tools/help-pages.ts'
import { iconDrawings } from './tools/icon-drawings.ts'
import { packedFiles } from './tools/packed-files.ts'
import { preloads } from './tools/preloads.ts'
import { publicPages } from './tools/public-pages.ts'
import { serviceWorker } from './tools/service-worker.ts'

const service = process.env.SERVICE_URL ?? 'http://127.0.0.1:8787'

const { plugin: knowShell, filesFor } = preloads()

/** What the modules themselves are made with. */
const modulePlugins = [react(), tailwindcss(), buildIdentity(), iconDrawings(), endpointWeight(), helpPages()]

export default defineConfig({
  root: 'client',
  plugins: [modulePlugins, firstFiles(modulePlugins), publicPages(), serviceWorker(), knowShell, packedFiles()],
  build: {
    outDir: '../.build/client',
    emptyOutDir: true,
    target: 'es2022',
    modulePreload: { resolveDependencies: filesFor },
    // The dictionary of traditional characters is this large, and loaded when nobody waits for it.
    chunkSizeWarningLimit: 1200,
    rolldownOptions: {
      // jsPDF wants them for web pages and drawings, of which we put none on paper.
      external: ['canvg', 'dompurify', 'html2canvas'],
      // An area's index only passes on: who takes one thing from it doesn't load the rest of the area.
      treeshake: { moduleSideEffects: [{ test: /\/client\/.*\/index\.ts$/, sideEffects: false }] },
    },
  },
  server: {
    host: '127.0.0.1',
    proxy: {
      ...Object.fromEntries(['/api', '/health', '/mailbox', '/uploads', '/downloads'].map((path) => [path, service])),
      '/ws': { target: service, ws: true },
      // A page and an endpoint at one address: only requests with a token are for the service.
      '/oauth': {
        target: service,
        bypass: ({ method, headers, url }) => (method === 'GET' && !headers.authorization ? url : undefined),
      },
    },
  },
})
