/*
 * Checks that the test files in this folder match the keys of `parts` by name, and that the
 * catalogue shows row security on the tables that carry a `workspace_id`.
 */
import { readdirSync } from 'node:fs'
import { expect, it } from 'vitest'
import { parts } from '../routes.ts'
import { openHouse } from '../testing/house.ts'

it('walks every part of the routes, each in a file of its own so that all cores take part', () => {
  const files = readdirSync(import.meta.dirname).filter((name) => name.endsWith('.test.ts') && name !== 'whole.test.ts')
  expect(files.map((name) => name.replace('.test.ts', '')).sort()).toEqual(Object.keys(parts).sort())
})

it('guards every table of a workspace in the database itself', async () => {
  const house = await openHouse()
  // Row security has to be enabled, forced, so that it binds the table's owner too, and backed by
  // a policy; a table that lacks one of the three comes back as a row.
  const { rows } = await house.superuser.query(`
    select c.relname from pg_class c join pg_attribute a on a.attrelid = c.oid and a.attname = 'workspace_id'
    where c.relkind in ('r', 'p') and c.relnamespace = 'public'::regnamespace
      and not (c.relrowsecurity and c.relforcerowsecurity and exists (select 1 from pg_policy p where p.polrelid = c.oid))`)
  expect(rows).toEqual([])
})
