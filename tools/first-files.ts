import { build, type Plugin, type PluginOption, type Rolldown, type UserConfig } from 'vite'

/** What people begin with, and the other pages for visitors, to whom nothing comes that only people at work use. */
const beginnings = {
  front: /\/features\/site\/(regional-)?landing-page\.tsx$/,
  site: /\/features\/site\//,
  entrance: /\/features\/account\/sign-in-page\.tsx$/,
  account: /\/features\/account\/[^/]+-page\.tsx$/,
  form: /\/(request|us-tax-intake)-page\.tsx$/,
  work: /\/(signed-in-shell|home-page)\.tsx$/,
}

/**
 * Left to itself, the build cuts what several pages share into hundreds of small files, which browsers fetch a few at a
 * time. Here those of a first visit are joined by who needs them. That is known only once unused code has been left out,
 * so the modules are put together once beforehand.
 */
export const firstFiles = (modulePlugins: PluginOption[]): Plugin => ({
  name: 'first-files',
  apply: 'build',
  async config({ root, build: options }) {
    // The gallery of controls has none of these pages.
    if (options?.rollupOptions?.input) return
    const files = await fileOfModules({ root, plugins: modulePlugins, build: options })
    const groups = [{ debugName: 'first-files', name: (id: string) => files.get(id) ?? null }]
    return {
      build: { rolldownOptions: { output: { codeSplitting: { includeDependenciesRecursively: false, groups } } } },
    }
  },
})

/** The name of its file for each module that a first visit shares. Who needs a module needs what it imports, so files form no circles. */
async function fileOfModules(config: UserConfig): Promise<Map<string, string>> {
  const quick = { write: false, minify: false, cssMinify: false, reportCompressedSize: false }
  const result = await build({ ...config, configFile: false, logLevel: 'error', build: { ...config.build, ...quick } })
  const { output } = result as Rolldown.RolldownOutput
  const chunks = new Map(output.flatMap((file) => (file.type === 'chunk' ? [[file.fileName, file] as const] : [])))
  const neededBy = (isPage: (chunk: Rolldown.OutputChunk) => boolean) => {
    const needed = new Set([...chunks.values()].filter(isPage))
    // A set also visits what joins it on the way.
    for (const { imports } of needed) for (const name of imports) needed.add(chunks.get(name) as Rolldown.OutputChunk)
    return needed
  }
  const start = neededBy(({ isEntry }) => isEntry)
  const users = Object.entries(beginnings).map(
    ([name, page]) => [name, neededBy(({ facadeModuleId }) => page.test(facadeModuleId ?? ''))] as const,
  )
  const fileOf = (chunk: Rolldown.OutputChunk) => {
    const names = users.flatMap(([name, needed]) => (needed.has(chunk) ? [name] : []))
    const isFor = (...some: string[]) => some.some((name) => names.includes(name))
    if (start.has(chunk)) return 'index'
    if (chunk.isDynamicEntry || !isFor('front', 'entrance', 'work')) return undefined
    // What visitors and people at work share is little, and everybody needs it.
    return isFor('front') && isFor('entrance', 'account', 'work') ? 'index' : names.join('-')
  }
  return new Map(
    [...chunks.values()].flatMap((chunk) => {
      const file = fileOf(chunk)
      return file ? chunk.moduleIds.map((id) => [id, file] as const) : []
    }),
  )
}
