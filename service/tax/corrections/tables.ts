import { sql } from 'drizzle-orm'
import { boolean, index, integer, jsonb, pgTable, primaryKey, text, uniqueIndex, uuid } from 'drizzle-orm/pg-core'
import type { PortalField } from '#domain/agent/portal/portal.ts'
import type { Reconciled } from '#domain/tax/corrections/differences.ts'
import type { SubmissionDisclosure } from '#domain/tax/corrections/disclosure.ts'
import type { PlannedStep } from '#domain/tax/corrections/portal-steps.ts'
import type { RuntimeRunStatus, TaxCorrectionEventType, TaxCorrectionStatus } from '#domain/tax/corrections/statuses.ts'
import type {
  AcceptanceResult,
  PortalBrowserAction,
  PortalObservationRecord,
  SubmissionReceipt,
  TaxCorrectionCostItem,
} from '#domain/tax/corrections/task.ts'
import { auditSnapshots } from '../../audit/tables.ts'
import { createdAt, instant, person, reference, workspaceId } from '../../core/tables.ts'

/** The file from which a task takes its figures. */
export interface BoundWorkbook {
  fileUrl: string
  fileName: string
  sha256: string
}

/** What was taken from it, amounts as decimal text. */
export interface LoadedWorkbook extends Reconciled {
  fileName: string
  sha256: string
  fields: (PortalField & { original: string; proposed: string; source: string; note: string })[]
  costs: TaxCorrectionCostItem[]
}

/** Somebody's machine at work on a step. */
export interface PortalRun {
  id: string
  actionId: string
  round: number
  runtime: string
  status: RuntimeRunStatus
  reportedAt: string
}

/** Of a year's return that was filed and is put right. */
export const taxCorrectionTasks = pgTable(
  'tax_correction_tasks',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    fiscalYear: integer().notNull(),
    status: text().$type<TaxCorrectionStatus>().notNull().default('IMPORTING'),
    version: integer().notNull().default(1),
    source: jsonb().$type<BoundWorkbook>(),
    workbook: jsonb().$type<LoadedWorkbook>(),
    /** Each bound workbook begins another one; only its steps count. */
    round: integer().notNull().default(0),
    /** Of the step in hand. */
    position: integer(),
    handoff: text(),
    run: jsonb().$type<PortalRun>(),
    observation: jsonb().$type<PortalObservationRecord>(),
    /** What was confirmed before the submission. */
    disclosure: jsonb().$type<SubmissionDisclosure>(),
    authorizedAt: instant(),
    authorizedBy: person(),
    receipt: jsonb().$type<SubmissionReceipt>(),
    acceptance: jsonb().$type<AcceptanceResult>(),
    isQuarterlyOpen: boolean(),
    snapshotId: uuid(),
    createdBy: person(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('tax_correction_tasks_living')
      .on(table.workspaceId, table.fiscalYear)
      .where(sql`status not in ('NEEDS_CORRECTION', 'ARCHIVED')`),
    reference('tax_correction_tasks_snapshot', [table.workspaceId, table.snapshotId], auditSnapshots),
    index('tax_correction_tasks_newest').on(table.workspaceId, table.createdAt, table.id),
  ],
)

/** One act each in the tax portal. */
export const taxCorrectionSteps = pgTable(
  'tax_correction_steps',
  {
    workspaceId: workspaceId(),
    taskId: uuid().notNull(),
    round: integer().notNull(),
    position: integer().notNull(),
    actionId: text().notNull(),
    step: jsonb().$type<PlannedStep>().notNull(),
    status: text().$type<PortalBrowserAction['status']>().notNull().default('queued'),
    /** A machine acts once by each, so every new try needs another one. */
    idempotencyKey: text().notNull(),
    blocker: text(),
    /** Steps before it that must be taken again, by their positions. */
    repeats: integer().array().notNull().default([]),
    beforeScreenshot: text(),
    afterScreenshot: text(),
    /** What the portal showed of each field that was saved. */
    shown: jsonb().$type<(PortalField & { portal_status: string })[]>(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.taskId, table.round, table.position] }),
    uniqueIndex('tax_correction_steps_key').on(table.workspaceId, table.idempotencyKey),
    reference('tax_correction_steps_task', [table.workspaceId, table.taskId], taxCorrectionTasks).onDelete('cascade'),
  ],
)

/** A task's timeline: rows are added and never changed. */
export const taxCorrectionEvents = pgTable(
  'tax_correction_events',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    taskId: uuid().notNull(),
    type: text().$type<TaxCorrectionEventType>().notNull(),
    version: integer().notNull(),
    userId: uuid(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    reference('tax_correction_events_task', [table.workspaceId, table.taskId], taxCorrectionTasks).onDelete('cascade'),
    index('tax_correction_events_order').on(table.workspaceId, table.taskId, table.version, table.id),
  ],
)
