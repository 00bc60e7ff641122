import { build, type Plugin, type PluginOption, type Rolldown } from 'vite'

/** Visitors open these without the shell. */
const publicPage = /\/features\/(account|site)\/[^/]+-page\.tsx$/

/**
 * Everyone at work loads the shell, whichever page comes first. Left to itself, the build cuts it into a hundred small
 * files because other pages use parts of it too; in one file they weigh a third less. What belongs to it is known once
 * unused code has been left out, so the modules are put together once beforehand.
 */
export const shellFile = (modulePlugins: PluginOption[]): Plugin => ({
  name: 'shell-file',
  apply: 'build',
  async config({ root, build: options }) {
    // The gallery of controls has no shell.
    if (options?.rollupOptions?.input) return
    const shell = await modulesOfShell({ root, plugins: modulePlugins, build: options })
    const groups = [
      { name: 'index', tags: ['$initial' as const], priority: 1 },
      { name: 'shell', test: (id: string) => shell.has(id) },
    ]
    return {
      build: { rolldownOptions: { output: { codeSplitting: { includeDependenciesRecursively: false, groups } } } },
    }
  },
})

async function modulesOfShell(config: Parameters<typeof build>[0]): Promise<Set<string>> {
  const quick = { write: false, minify: false, cssMinify: false, reportCompressedSize: false }
  const result = await build({
    ...config,
    configFile: false,
    logLevel: 'error',
    build: { ...config?.build, ...quick },
  })
  const { output } = result as Rolldown.RolldownOutput
  const chunks = new Map(output.flatMap((file) => (file.type === 'chunk' ? [[file.fileName, file] as const] : [])))
  const filesOf = (isFirst: (chunk: Rolldown.OutputChunk) => boolean) => {
    const files = new Set([...chunks.values()].filter(isFirst))
    // A set also visits what joins it on the way.
    for (const { imports } of files) for (const name of imports) files.add(chunks.get(name) as Rolldown.OutputChunk)
    return files
  }
  const open = filesOf(({ isEntry, facadeModuleId }) => isEntry || publicPage.test(facadeModuleId ?? ''))
  const shell = filesOf(({ facadeModuleId }) => !!facadeModuleId?.endsWith('/signed-in-shell.tsx'))
  return new Set([...shell].filter((file) => !open.has(file)).flatMap(({ moduleIds }) => moduleIds))
}
