import type { Plugin } from 'vite'

interface Node {
  type: string
  start: number
  end: number
  [part: string]: unknown
}

interface Edit {
  at: number
  remove: number
  insert: string
}

const isNode = (value: unknown): value is Node => typeof value === 'object' && value !== null && 'type' in value
const nodesIn = (part: unknown): Node[] => [part].flat().filter(isNode)
const nameOf = (part: unknown) => (isNode(part) && part.type === 'Identifier' ? part.name : undefined)

/** The query and body of an endpoint: only the service checks what arrives. */
function schemasOf(node: Node): Node[] {
  if (node.type !== 'CallExpression' || nameOf(node.callee) !== 'endpoint')
    return Object.values(node).flatMap(nodesIn).flatMap(schemasOf)
  const passes = nodesIn(node.arguments)[2]
  return nodesIn(passes?.properties).filter(({ key }) => nameOf(key) !== 'reply')
}

const withoutUnusedImports = (code: string) =>
  code.replace(/^import \{([^}]+)\} from .+$/gm, (statement, names: string) => {
    const isUsed = (name: string) => code.split(new RegExp(`\\b${name.split(' as ').at(-1)?.trim()}\\b`)).length > 2
    return names.split(',').some(isUsed) ? statement : ''
  })

/**
 * The client calls endpoints by their routes and takes only types from the rest of an api. Without this, the
 * sign-in page would load the whole validation library. A schema that a form imports by its name comes along as usual.
 */
export const endpointWeight = (): Plugin => ({
  name: 'endpoint-weight',
  transform: {
    filter: { id: /\/domain\/.*\.ts$/, code: /\bfrom ["'](zod|.*\/endpoint\.ts)["']/ },
    handler(code) {
      const edits: Edit[] = []
      for (const statement of nodesIn(this.parse(code).body)) {
        const [declaration] = statement.type === 'ExportNamedDeclaration' ? nodesIn(statement.declaration) : [statement]
        for (const { init } of nodesIn(declaration?.declarations)) {
          if (!isNode(init) || !/^(Call|Object)Expression$/.test(init.type)) continue
          // Marked as free of effects, so that what nobody uses can be left out.
          edits.push({ at: init.start, remove: 0, insert: '/* @__PURE__ */ (() => (' })
          edits.push({ at: init.end, remove: 0, insert: '))()' })
          for (const { start, end } of schemasOf(init)) {
            const comma = /^\s*,/.exec(code.slice(end))?.[0].length ?? 0
            edits.push({ at: start, remove: end + comma - start, insert: '' })
          }
        }
      }
      const light = edits
        .sort((a, b) => b.at - a.at)
        .reduce((text, { at, remove, insert }) => text.slice(0, at) + insert + text.slice(at + remove), code)
      // A module that only unused schemas need isn't fetched for what it might do besides.
      return { code: withoutUnusedImports(light), moduleSideEffects: false }
    },
  },
})
