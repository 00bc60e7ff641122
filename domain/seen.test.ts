/*
 * Runs `carriedOver` through a table whose rows hold the start, the typed and the stored state,
 * then the merged values and the overruled texts of others.
 */
import { expect, it } from 'vitest'
import { carriedOver } from './seen.ts'

// Rows of equal number merge field by field, hence the key `rows.0.name`. With 1, 2 and 2 rows the
// list merges by whole items: `a` is gone from the stored list, and `b` follows `c` and `d`.
it.each([
  ['what only others have changed', { name: 'a' }, { name: 'a' }, { name: 'b' }, { name: 'b' }, {}],
  ['what only this one has typed', { name: 'a' }, { name: 'b' }, { name: 'a' }, { name: 'b' }, {}],
  ['what both have changed', { name: 'a' }, { name: 'b' }, { name: 'c' }, { name: 'b' }, { name: 'c' }],
  ['what both wanted', { name: 'a' }, { name: 'b' }, { name: 'b' }, { name: 'b' }, {}],
  ['choices', { codes: ['a', 'b'] }, { codes: ['a', 'b', 'c'] }, { codes: ['b', 'd'] }, { codes: ['b', 'd', 'c'] }, {}],
  [
    'rows',
    { rows: [{ name: 'a', note: '' }] },
    { rows: [{ name: 'b', note: 'x' }] },
    { rows: [{ name: 'c', note: '' }] },
    { rows: [{ name: 'b', note: 'x' }] },
    { 'rows.0.name': 'c' },
  ],
  [
    'added rows',
    { rows: [{ name: 'a' }] },
    { rows: [{ name: 'a' }, { name: 'b' }] },
    { rows: [{ name: 'c' }, { name: 'd' }] },
    { rows: [{ name: 'c' }, { name: 'd' }, { name: 'b' }] },
    {},
  ],
])('carries over %s', (_, start, typed, stored, values, theirs) => {
  expect(carriedOver<object>(start, typed, stored)).toEqual({ values, theirs })
})
