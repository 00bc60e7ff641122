/*
 * Starts real servers on folders left in a bad state, to see them recover or fail with a reason.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { temporaryFolder } from '../testing/temporary-folder.ts'
import { startPostgres } from './embedded-postgres.ts'

it('starts after a power cut, though its old number is another program’s now', async () => {
  const folder = temporaryFolder('postgres')
  // Over 80 characters, so the socket goes to a short temporary folder.
  const data = join(folder.path, 'a'.repeat(100), 'postgres')
  const first = await startPostgres(data, { durable: false })
  await first.stop()
  // This test's own process is alive but isn't PostgreSQL, so the note must be removed, not waited
  // for.
  writeFileSync(join(data, 'postmaster.pid'), `${process.pid}\n${data}\n`)
  const again = await startPostgres(data, { durable: false })
  expect(again.connection.port).toBe(5432)
  await again.stop()
  folder.remove()
})

it('says what is wrong with a damaged folder instead of waiting for it', async () => {
  const folder = temporaryFolder('postgres')
  const data = join(folder.path, 'postgres')
  mkdirSync(data)
  // This file alone makes `startPostgres` skip `initdb`.
  writeFileSync(join(data, 'PG_VERSION'), '18')
  await expect(startPostgres(data, { durable: false })).rejects.toThrow(/did not start:\n.+/)
  folder.remove()
})
