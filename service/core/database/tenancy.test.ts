/*
 * Creates a role and a database of its own on a running PostgreSQL server, opens the service's
 * database as that role, and checks which workspaces a transaction sees. Rows are written over a
 * separate connection with the server's own login. The steps depend on their order: the last
 * expectations hold only after the grant.
 */
import { randomUUID } from 'node:crypto'
import pg from 'pg'
import { afterAll, expect, inject, it } from 'vitest'
import { workspaces } from '../tables.ts'
import { acrossWorkspaces, openDatabase, type Scope } from './database.ts'

const server = inject('postgres')
/**
 * The name stands unquoted in the SQL below, where a UUID's hyphens would be a syntax error.
 */
const name = `plain_${randomUUID().replaceAll('-', '')}`
const admin = new pg.Client({ ...server, database: 'postgres' })
await admin.connect()
await admin.query(`create role ${name} login`)
await admin.query(`create database ${name} owner ${name}`)

afterAll(async () => {
  // The database goes first, since PostgreSQL won't drop a role that still owns one.
  await admin.query(`drop database ${name} with (force)`)
  await admin.query(`drop role ${name}`)
  await admin.end()
})

it('runs on a role of somebody else’s server, and shows one workspace whatever that role inherits', async () => {
  const database = await openDatabase({ ...server, user: name, database: name, max: 2 })
  const [one, other] = [randomUUID(), randomUUID()]
  const superuser = new pg.Client({ ...server, database: name })
  await superuser.connect()
  for (const id of [one, other]) {
    await superuser.query(
      `insert into workspaces (id, name, jurisdiction_profile, operating_profile, capability_profile)
       values ($1, 'company', '{}', '{}', '{}')`,
      [id],
    )
  }
  const person = randomUUID()
  await superuser.query(`insert into users (id, email) values ($1, 'person@example.com')`, [person])
  // The person owns both workspaces, so membership alone can't explain why only one is seen later.
  await superuser.query(
    `insert into workspace_members (workspace_id, user_id, role) select id, $1, 'owner' from workspaces`,
    [person],
  )
  await superuser.end()
  const seenBy = (scope: Scope) => database.transact(scope, (db) => db.select({ id: workspaces.id }).from(workspaces))
  const seen = () => seenBy({ workspaceId: one, userId: person })
  const all = () =>
    database.transact({}, (db) => acrossWorkspaces(db, () => db.select({ id: workspaces.id }).from(workspaces)))

  expect(await seenBy({ userId: person }), 'to choose from').toHaveLength(2)
  expect(await seen(), 'once chosen').toEqual([{ id: one }])
  await expect(all()).rejects.toThrow('the database has no role "platform"; the README says how to add it')

  // Inheriting gives the role the rights of `platform` without switching to it. The policy also
  // asks for `current_user = 'platform'`, so an ordinary transaction still sees one workspace.
  await admin.query(`grant platform to ${name} with inherit true`)
  expect(await seen()).toEqual([{ id: one }])
  expect(await all()).toHaveLength(2)
  await database.close()
})
