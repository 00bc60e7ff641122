import type { Plugin, Rolldown } from 'vite'

/** What a first visit begins with; its files are fetched side by side, all of them named in the first script. */
const beginnings = /\/(signed-in(-shell)?|sign-in-page|register-page)\.tsx$/

/**
 * Every other page or part names in its own file what else it needs, so that its browser learns of all of it at once.
 * In the first script these names would weigh more with each page that the product gains.
 */
export function preloads() {
  const first = new Set<string>()
  const generateBundle: Plugin['generateBundle'] = {
    order: 'pre',
    handler(_, bundle) {
      const chunks = Object.values(bundle).filter((file): file is Rolldown.OutputChunk => file.type === 'chunk')
      const importsOf = new Map(chunks.map(({ fileName, imports }) => [fileName, imports]))
      const withImports = (name: string, known = new Set<string>()): Set<string> => {
        if (!known.has(name)) for (const next of importsOf.get(name) ?? []) withImports(next, known.add(name))
        return known.add(name)
      }
      const there = new Set(
        chunks.filter(({ isEntry }) => isEntry).flatMap(({ fileName }) => [...withImports(fileName)]),
      )
      const shell = chunks.find(({ facadeModuleId }) => facadeModuleId?.endsWith('/signed-in-shell.tsx'))
      if (shell) withImports(shell.fileName, there)
      for (const chunk of chunks) {
        if (beginnings.test(chunk.facadeModuleId ?? '')) first.add(chunk.fileName)
        else if (chunk.isDynamicEntry) {
          const named = new Set([chunk.fileName, ...chunk.imports])
          const further = [...withImports(chunk.fileName)].filter((name) => !named.has(name) && !there.has(name))
          chunk.code += further.map((name) => `import"./${name.split('/').at(-1)}";`).join('')
        }
      }
    },
  }
  const plugin: Plugin = { name: 'preloads', generateBundle }
  const filesFor = (page: string, files: string[], { hostType }: { hostType: 'html' | 'js' }) =>
    hostType === 'html' || first.has(page) ? files : []
  return { plugin, filesFor }
}
