import { build, type Plugin, type PluginOption, type Rolldown, type UserConfig } from 'vite'

/** Visitors begin with these: they take only the pieces that they need. */
const entrances = /\/features\/(account|site)\/[^/]+-page\.tsx$/

/** Open to visitors too, each using some of the shell's parts: no part comes to them with others that they don't use. */
const publicParts = [/\/features\/site\//, /\/inquiries\/request-page\.tsx$/, /\/us-tax-intake-page\.tsx$/]

/**
 * Everyone at work loads the shell, whichever page comes first. Left to itself, the build cuts it into a hundred small
 * files because other pages use parts of it too; in a few files they weigh a third less. What belongs to it is known only
 * once unused code has been left out, so the modules are put together once beforehand.
 */
export const shellFile = (modulePlugins: PluginOption[]): Plugin => ({
  name: 'shell-file',
  apply: 'build',
  async config({ root, build: options }) {
    // The gallery of controls has no shell.
    if (options?.rollupOptions?.input) return
    const files = await filesOfShell({ root, plugins: modulePlugins, build: options })
    const groups = [
      { name: 'index', tags: ['$initial' as const], priority: 1 },
      { debugName: 'shell', name: (id: string) => files.get(id) ?? null },
    ]
    return {
      build: { rolldownOptions: { output: { codeSplitting: { includeDependenciesRecursively: false, groups } } } },
    }
  },
})

/** For each module of the shell the name of its file. Who needs a module needs what it imports, so files form no circles. */
async function filesOfShell(config: UserConfig): Promise<Map<string, string>> {
  const quick = { write: false, minify: false, cssMinify: false, reportCompressedSize: false }
  const result = await build({ ...config, configFile: false, logLevel: 'error', build: { ...config.build, ...quick } })
  const { output } = result as Rolldown.RolldownOutput
  const chunks = new Map(output.flatMap((file) => (file.type === 'chunk' ? [[file.fileName, file] as const] : [])))
  const neededBy = (page: RegExp) => {
    const needed = new Set([...chunks.values()].filter(({ facadeModuleId }) => page.test(facadeModuleId ?? '')))
    // A set also visits what joins it on the way.
    for (const { imports } of needed) for (const name of imports) needed.add(chunks.get(name) as Rolldown.OutputChunk)
    return needed
  }
  const first = neededBy(entrances)
  const others = publicParts.map(neededBy)
  return new Map(
    [...neededBy(/\/signed-in-shell\.tsx$/)]
      .filter((chunk) => !first.has(chunk))
      .flatMap((chunk) => {
        const users = others.flatMap((needed, index) => (needed.has(chunk) ? [index + 1] : []))
        return chunk.moduleIds.map((id) => [id, ['shell', ...users].join('-')] as const)
      }),
  )
}
