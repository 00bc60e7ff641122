/*
 * Starts one PostgreSQL server before the tests, prepares a template database in it and hands its
 * connection to the test files.
 */
import { join } from 'node:path'
import type { TestProject } from 'vitest/node'
import { openDatabase } from '../core/database/database.ts'
import { type EmbeddedPostgres, ownDatabase, startPostgres } from '../core/database/embedded-postgres.ts'
import { temporaryFolder } from './temporary-folder.ts'

declare module 'vitest' {
  export interface ProvidedContext {
    postgres: EmbeddedPostgres['connection']
  }
}

/** One database server for all test files; each file copies the migrated template. */
export default async function setup(project: TestProject) {
  const folder = temporaryFolder('test')
  const server = await startPostgres(join(folder.path, 'data'), { durable: false })
  const template = await openDatabase(await ownDatabase(server.connection, 'template'))
  // PostgreSQL refuses to copy a database to which somebody else is connected, so the template is
  // closed before the connection is provided.
  await template.close()
  project.provide('postgres', server.connection)
  return async () => {
    // The data lies in the folder, so the server stops first.
    await server.stop()
    folder.remove()
  }
}
