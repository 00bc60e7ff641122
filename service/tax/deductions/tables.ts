/*
 * Holds the records behind two reliefs: losses carried to later years and extra deductions for
 * research costs. A use ties a loss to a filing form of the same workspace, and its key allows one
 * row per loss and return. The primary keys begin with the workspace, so rows are told apart
 * within it.
 */
import { sql } from 'drizzle-orm'
import { check, index, integer, numeric, pgTable, primaryKey, text, uniqueIndex, uuid } from 'drizzle-orm/pg-core'
import { cents, createdAt, instant, person, reference, workspaceId } from '../../core/tables.ts'
import { taxFilingForms } from '../tables.ts'

/**
 * A second loss for the same year of a workspace fails on tax_losses_year. No column says what is
 * left of a loss; the uses tell what was taken.
 */
export const taxLosses = pgTable(
  'tax_losses',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    lossYear: integer().notNull(),
    amount: cents().notNull(),
    /** The last year whose income it may lower. */
    expiryYear: integer().notNull(),
    notes: text(),
    createdBy: person(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('tax_losses_year').on(table.workspaceId, table.lossYear),
  ],
)

/** What confirmed annual returns have taken of each loss. */
export const taxLossUses = pgTable(
  'tax_loss_uses',
  {
    workspaceId: workspaceId(),
    lossId: uuid().notNull(),
    returnId: uuid().notNull(),
    amount: cents().notNull(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.lossId, table.returnId] }),
    reference('tax_loss_uses_loss', [table.workspaceId, table.lossId], taxLosses),
    reference('tax_loss_uses_return', [table.workspaceId, table.returnId], taxFilingForms),
  ],
)

/**
 * A function, so that each column gets a builder of its own.
 */
const cost = () => cents().notNull()

/**
 * The check lets a null quarter through, as SQL refuses a row when a check is false, not when it
 * is unknown. The index isn't unique: a year may have several rows.
 */
export const rdExpenses = pgTable(
  'rd_expenses',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    fiscalYear: integer().notNull(),
    /** Null for the whole year. */
    quarter: integer(),
    personnelCost: cost(),
    directCost: cost(),
    depreciationCost: cost(),
    intangibleAssetCost: cost(),
    designCost: cost(),
    otherCost: cost(),
    total: cost(),
    rate: numeric().notNull(),
    superDeduction: cost(),
    status: text().$type<'draft' | 'confirmed'>().notNull().default('draft'),
    createdBy: person(),
    createdAt: createdAt(),
    confirmedBy: person(),
    confirmedAt: instant(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    index('rd_expenses_year').on(table.workspaceId, table.fiscalYear),
    check('rd_expenses_quarter', sql`${table.quarter} between 1 and 4`),
  ],
)
