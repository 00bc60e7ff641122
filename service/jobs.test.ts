/*
 * Searches the service's sources for job definitions and fails when their names differ from those
 * in the list of jobs.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { jobs } from './jobs.ts'

const folder = new URL('./', import.meta.url)

it('lists every job, since one that isn’t listed waits for ever', () => {
  const sources = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((file) =>
    /(?<!\.test)\.ts$/.test(file),
  )
  // Type arguments may precede the bracket: job<{ caseId: string }>('learning from a text') yields
  // that name.
  const written = sources.flatMap((file) =>
    Array.from(
      readFileSync(new URL(file, folder), 'utf8').matchAll(/(?<![`\w])(?:job|returningJob)(?:<[^(]*>)?\(\s*'([^']+)'/g),
      ([, name]) => name,
    ),
  )
  expect(written.sort()).toEqual(jobs.map(({ name }) => name).sort())
})
