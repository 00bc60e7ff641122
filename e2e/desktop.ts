import { build, preview } from 'vite'
import { temporaryFolder } from '#service/testing/temporary-folder.ts'

/**
 * Serves a client to which the local agent is open, before the service at the address. A test may import the `parts` for
 * which there is no screen yet, by their names.
 */
export async function serveDesktopClient(service: string, parts: Record<string, string> = {}) {
  const { path: outDir, remove } = temporaryFolder('desktop-client')
  Object.assign(process.env, {
    SERVICE_URL: service,
    VITE_LOCAL_EXECUTOR_ENABLED: '1',
    VITE_LOCAL_EXECUTOR_PERCENTAGE: '100',
  })
  const rollupOptions = {
    input: { index: 'client/index.html', ...parts },
    preserveEntrySignatures: 'strict' as const,
    output: {
      entryFileNames: ({ name }: { name: string }) => (name in parts ? '[name].js' : 'assets/[name]-[hash].js'),
    },
  }
  await build({ logLevel: 'warn', build: { outDir, rollupOptions } })
  const server = await preview({ build: { outDir }, preview: { port: 0, host: '127.0.0.1' } })
  const url = server.resolvedUrls?.local[0]
  if (!url) throw new Error('the client has no address')
  return {
    url,
    stop: async () => {
      await server.close()
      remove()
    },
  }
}
