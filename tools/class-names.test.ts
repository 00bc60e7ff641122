/*
 * Collects the class names that client code uses, has Tailwind compile them with the client's
 * theme, and looks for a selector for each. Names are gathered by patterns and by counting
 * brackets, without a parser.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { compile } from 'tailwindcss'
import { expect, it } from 'vitest'

const client = fileURLToPath(new URL('../client/', import.meta.url))
const modules = createRequire(import.meta.url)

async function loadStylesheet(id: string, base: string) {
  // Tailwind's own stylesheet is resolved as a package, other imports as files beside the
  // stylesheet that asks. The returned base is therefore the folder of the file just read.
  const path = id === 'tailwindcss' ? modules.resolve('tailwindcss/index.css') : join(base, id)
  return { path, base: dirname(path), content: readFileSync(path, 'utf8') }
}

/** Texts that can only be class names: those of an attribute, and of the functions that join classes. */
function classNamesIn(code: string): string[] {
  const attributes = [...code.matchAll(/[cC]lassName="([^"]+)"/g)].map(([, text = '']) => text)
  // The values in defaultVariants name variants, not classes, so that part is cut out before the
  // texts are taken.
  const joined = [...code.matchAll(/\b(?:cn|cva)\(/g)].flatMap(({ index, 0: opening }) =>
    textsIn(callAt(code, index + opening.length).replace(/defaultVariants: \{.*\}/, '')),
  )
  return [...attributes, ...joined].flatMap((text) => text.split(/\s+/)).filter(Boolean)
}

/** Without the names of entries, and those that something is compared with. */
const textsIn = (code: string): string[] =>
  [...code.matchAll(/([!=]== )?'([^'\n]*)'(:)?/g)].flatMap(([, compared, text = '', isName]) =>
    compared || isName ? [] : [text],
  )

/** The arguments of the call that begins here. */
function callAt(code: string, start: number): string {
  // Starts at one because `start` lies just behind the opening bracket. For `cn(a(b))` the depth
  // goes 1, 2, 1, 0, and the slice includes the closing bracket.
  let depth = 1
  let end = start
  while (depth > 0 && end < code.length) {
    if (code[end] === '(') depth += 1
    if (code[end] === ')') depth -= 1
    end += 1
  }
  return code.slice(start, end)
}

/** Marks by which other styles find an element. */
const isMark = (name: string) => /^(group|peer)(\/|$)|^date-picker-input$/.test(name)

it('knows every class that the client uses: one without a token would draw nothing', async () => {
  const css = readFileSync(join(client, 'ui/theme.css'), 'utf8')
  const sources = readdirSync(client, { recursive: true, encoding: 'utf8' }).filter(
    (file) => /\.tsx?$/.test(file) && !file.includes('.test.'),
  )
  const used = new Map<string, string>()
  for (const file of sources) {
    for (const name of classNamesIn(readFileSync(join(client, file), 'utf8'))) used.set(name, file)
  }
  const { build } = await compile(css, { base: join(client, 'ui'), loadStylesheet })
  const plain = build([]).length
  const written = build([...used.keys()])
  expect(written.length).toBeGreaterThan(plain)
  // Selectors escape special characters, as in `.hover\:flex`, so the backslashes go before names
  // are compared.
  const selectors = written.replaceAll('\\', '')
  const unknown = [...used].filter(([name]) => !isMark(name) && !selectors.includes(`.${name}`))
  expect(unknown).toEqual([])
})
