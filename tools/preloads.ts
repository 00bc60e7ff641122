import type { Plugin, Rolldown } from 'vite'

/**
 * The build names, for each page, the files that its browser is to fetch together with it. Pages of a company stand in a
 * shell that has fetched most of them before; without these, the first script doesn't grow so much with every page.
 */
export function preloads(): { plugin: Plugin; filesFor: (page: string, files: string[]) => string[] } {
  const ofShell = new Set<string>()
  const withoutShell = new Set<string>()
  const generateBundle: Plugin['generateBundle'] = {
    order: 'pre',
    handler(_, bundle) {
      const chunks = Object.values(bundle).filter((file): file is Rolldown.OutputChunk => file.type === 'chunk')
      const take = (name: string) => {
        if (ofShell.has(name)) return
        ofShell.add(name)
        chunks.find(({ fileName }) => fileName === name)?.imports.forEach(take)
      }
      for (const { facadeModuleId, fileName } of chunks) {
        const isShell = facadeModuleId?.endsWith('/signed-in-shell.tsx')
        if (isShell) take(fileName)
        if (isShell || /\/features\/(account|inquiries|site)\/[^/]+$/.test(facadeModuleId ?? ''))
          withoutShell.add(fileName)
      }
    },
  }
  return {
    plugin: { name: 'preloads', generateBundle },
    filesFor: (page, files) => (withoutShell.has(page) ? files : files.filter((file) => !ofShell.has(file))),
  }
}
