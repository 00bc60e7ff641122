/*
 * Defines the tables for invitations to a workspace and for the verification of a company by its
 * licence, with the condition that picks out a valid approval. Rows of both are keyed by workspace
 * and id. Partial unique indexes let the database itself hold the rule of one open item at a time,
 * while settled rows may pile up as history.
 */
import { and, eq, isNull, sql } from 'drizzle-orm'
import { bigint, index, jsonb, pgTable, primaryKey, text, uniqueIndex, uuid } from 'drizzle-orm/pg-core'
import type { CompanyIdentity } from '#domain/workspaces/verification.ts'
import { workspaceRoles } from '../core/access/tables.ts'
import { createdAt, instant, person, reference, workspaceId } from '../core/tables.ts'

/**
 * A workspace has at most one unaccepted invitation per address. Expiry isn't part of that
 * condition, so an expired invitation keeps its place until it is accepted, changed or deleted.
 * Deleting a role deletes its invitations, whereas deactivating one leaves them.
 */
export const workspaceInvitations = pgTable(
  'workspace_invitations',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    /** In lower case. */
    email: text().notNull(),
    roleId: uuid().notNull(),
    tokenHash: text().notNull().unique('workspace_invitations_token'),
    invitedBy: person(),
    expiresAt: instant().notNull(),
    acceptedBy: person(),
    acceptedAt: instant(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('workspace_invitations_pending').on(table.workspaceId, table.email).where(sql`accepted_at is null`),
    reference('workspace_invitations_role', [table.workspaceId, table.roleId], workspaceRoles).onDelete('cascade'),
  ],
)

export type VerificationStatus = 'pending' | 'approved' | 'rejected' | 'withdrawn'

/**
 * One request per workspace can be pending; decided and withdrawn ones are unlimited. An approval
 * that has ended keeps the status 'approved' and gets endedAt, so the status alone doesn't show
 * that a company is verified: isInForce tests both.
 */
export const workspaceVerifications = pgTable(
  'workspace_verifications',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    status: text().$type<VerificationStatus>().notNull(),
    requestedBy: person(),
    licenseFileUrl: text().notNull(),
    licenseOriginalFileName: text().notNull(),
    licenseMimeType: text().notNull(),
    licenseSizeBytes: bigint({ mode: 'number' }).notNull(),
    licenseSha256: text().notNull(),
    note: text(),
    decidedAt: instant(),
    decidedBy: person(),
    decisionNote: text(),
    /** What stood on the licence when it was approved. */
    examined: jsonb().$type<CompanyIdentity>(),
    /** When the company took another name or code than those that were examined. */
    endedAt: instant(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('workspace_verifications_pending').on(table.workspaceId).where(sql`status = 'pending'`),
    index('workspace_verifications_queue').on(table.status, table.createdAt),
  ],
)

/** Of the approval that makes a company a verified one. */
export const isInForce = and(eq(workspaceVerifications.status, 'approved'), isNull(workspaceVerifications.endedAt))
