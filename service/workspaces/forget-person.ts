/*
 * Finds the workspaces that hold invitations of a person, and takes the person out of one
 * workspace at a time by deleting these invitations and rewriting the audit log.
 */
import { eq, or, sql } from 'drizzle-orm'
import { openLogFor } from '../core/audit/audit.ts'
import { auditLogs } from '../core/audit/tables.ts'
import { acrossWorkspaces, type Db } from '../core/database/database.ts'
import { nobody } from '../core/named-people.ts'
import { workspaceInvitations } from './tables.ts'

interface Person {
  id: string
  email: string
}

/**
 * Who accepted an invitation is found by id even if their address has changed since; one that was
 * not accepted has the address alone.
 */
const invitationOf = ({ id, email }: Person) =>
  or(eq(workspaceInvitations.email, email), eq(workspaceInvitations.acceptedBy, id))

/** Also the workspaces that the person has left, or never entered. */
export async function workspacesThatInvited(db: Db, person: Person): Promise<string[]> {
  const invitations = () =>
    db
      .selectDistinct({ workspaceId: workspaceInvitations.workspaceId })
      .from(workspaceInvitations)
      .where(invitationOf(person))
  return (await acrossWorkspaces(db, invitations)).map(({ workspaceId }) => workspaceId)
}

/** The log keeps what was done, but no longer says to whom. Works in the transaction's workspace. */
export async function forgetPerson(db: Db, person: Person): Promise<void> {
  const { entityId, entityDescription } = auditLogs
  await db.delete(workspaceInvitations).where(invitationOf(person))
  await openLogFor(db, 'person')
  // An entry about the person loses its whole description, others just the address within it.
  // `position` takes the address literally, whereas `like` would read an underscore in it as a
  // wildcard.
  await db
    .update(auditLogs)
    .set({
      entityDescription: sql`case when ${entityId} = ${person.id} then ${nobody}
        else replace(${entityDescription}, ${person.email}, ${nobody}) end`,
    })
    .where(or(eq(entityId, person.id), sql`position(${person.email} in ${entityDescription}) > 0`))
}
