import { readdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { expect, it } from 'vitest'

/** A whole `useSavedForm({ … })` or the opening `<FormDialog … >`, as the formatter leaves them. */
const forms = /^( *).*(?:\buseSavedForm\(\{|<FormDialog$)[\s\S]*?^\1(?:\}\)|>$)/gm
/** With these a form says which state of a record it changes. */
const names = /\b(?:updated_at|seen|expected_version)\b/

it('lets each form that says which state it changes go on from a newer one, or old values would go under a new time', () => {
  const client = fileURLToPath(new URL('../client', import.meta.url))
  const found = readdirSync(client, { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.tsx') || file.endsWith('.ts'))
    .flatMap((file) => [...readFileSync(`${client}/${file}`, 'utf8').matchAll(forms)].map(([form]) => ({ file, form })))
    .filter(({ form }) => names.test(form))
  expect(found.length).toBeGreaterThan(10)
  expect(found.filter(({ form }) => !form.includes('isShared')).map(({ file }) => file)).toEqual([])
})
