import { sql } from 'drizzle-orm'
import {
  type AnyPgColumn,
  boolean,
  customType,
  date,
  index,
  integer,
  jsonb,
  pgTable,
  real,
  text,
  uniqueIndex,
  uuid,
} from 'drizzle-orm/pg-core'
import type { ComplianceCategory } from '#domain/legal/questions/catalogues.ts'
import type { Applicability, KnowledgeStatus } from '#domain/legal/questions/knowledge.ts'
import type { PolicySubmissionStatus } from '#domain/legal/regulations/submissions.ts'
import { createdAt, instant, person } from '../../core/tables.ts'

const day = () => date({ mode: 'string' })

/* These belong to the platform: every company reads them, and only the console writes them. */

/** Questions with their answers, which the assistant may quote once somebody has reviewed and published them. */
export const knowledgeItems = pgTable(
  'knowledge_items',
  {
    id: uuid().primaryKey().defaultRandom(),
    category: text().$type<ComplianceCategory>().notNull(),
    question: text().notNull(),
    answer: text().notNull(),
    legalBasis: text(),
    tags: text().array().notNull().default([]),
    sortOrder: integer().notNull().default(100),
    authorityReference: text(),
    effectiveDate: day(),
    lastReviewedAt: day(),
    /** The first day of a law that has changed a figure which the entry tells. */
    outdatedFrom: day(),
    jurisdiction: text(),
    /** That place as companies' own are known; null where its name says none. */
    place: text(),
    applicability: jsonb().$type<Applicability>().notNull().default({}),
    reviewStatus: text().$type<KnowledgeStatus>().notNull().default('draft'),
    isPublished: boolean().notNull().default(false),
    /** Counts its texts; each save makes a new one. */
    version: integer().notNull().default(1),
    /** The published entry that this one archives as soon as it is published and in force. */
    supersedesId: uuid().references((): AnyPgColumn => knowledgeItems.id, { onDelete: 'set null' }),
    /** The state of the work on its row in the index. */
    vectorizationStatus: text().$type<'queued' | 'processing' | 'failed' | 'completed'>(),
    /** "user:" and an account, or "release:" and the version that brought the entry. */
    reviewedByActor: text(),
    publishedByActor: text(),
    /** How far the search for evidence is on an entry from before there were reviews. */
    legacyGovernanceStatus: text(),
    legacySupersededBy: uuid(),
    legacyEvidenceCandidates: jsonb()
      .$type<{ documentId: string; title: string; canonicalUrl: string }[]>()
      .notNull()
      .default([]),
    createdAt: createdAt(),
    updatedAt: createdAt(),
  },
  (table) => [index('knowledge_items_published').on(table.sortOrder, table.id).where(sql`is_published`)],
)

export type KnowledgeRow = typeof knowledgeItems.$inferSelect

const wordVector = customType<{ data: string }>({ dataType: () => 'tsvector' })

/** By what entries are found: a published one has a row, made from the version that it names. */
export const knowledgeIndex = pgTable(
  'knowledge_index',
  {
    itemId: uuid()
      .primaryKey()
      .references(() => knowledgeItems.id, { onDelete: 'cascade' }),
    version: integer().notNull(),
    /** The code of the place for which it holds. */
    place: text(),
    words: wordVector().notNull(),
    /** The way in which its words were read. */
    readBy: text(),
    embedding: real().array(),
    embeddingModel: text(),
  },
  (table) => [index('knowledge_index_words').using('gin', table.words)],
)

/** What governments have published, by its own address. */
export const policyDocuments = pgTable('policy_documents', {
  id: uuid().primaryKey().defaultRandom(),
  title: text().notNull(),
  /** The code of the place for which it holds. */
  jurisdiction: text().notNull(),
  category: text().$type<ComplianceCategory>().notNull(),
  sourceOwner: text(),
  sourceName: text().notNull(),
  /** A day, or a month where no more is known. */
  sourcePublishedAt: text(),
  canonicalUrl: text().notNull().unique('policy_documents_address'),
  expiresOn: day(),
  isPublished: boolean().notNull().default(false),
  createdAt: createdAt(),
})

/** Policies that people propose for the knowledge base. */
export const policySubmissions = pgTable(
  'policy_submissions',
  {
    id: uuid().primaryKey(),
    url: text().notNull(),
    /** The address as it is compared. */
    plainUrl: text().notNull(),
    submittedTitle: text(),
    note: text(),
    submittedBy: person(),
    status: text().$type<PolicySubmissionStatus>().notNull(),
    /** Known policies that say much the same. */
    dedupMatch: jsonb().$type<{ title: string; similarity: number }[]>().notNull().default([]),
    reviewNote: text(),
    reviewedBy: person(),
    reviewedAt: instant(),
    createdAt: createdAt(),
  },
  (table) => [
    uniqueIndex('policy_submissions_open').on(table.plainUrl).where(sql`status in ('pending', 'suspected_duplicate')`),
    index('policy_submissions_listed').on(table.status, table.createdAt, table.id),
  ],
)
