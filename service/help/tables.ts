/*
 * Defines the Postgres tables of the help centre: questions, guides, linked articles, tickets,
 * votes and search counts. Small builder functions give the repeated columns the same type and
 * default in the tables that use them. Votes point at questions and survive them; the other tables
 * refer to none in this group. The ids have no default here, so whoever inserts a row must bring
 * one.
 */
import { boolean, date, index, integer, pgTable, primaryKey, text, uniqueIndex, uuid } from 'drizzle-orm/pg-core'
import type { DocArticleBody } from '#domain/admin/content/docs.ts'
import type { TicketCategory, TicketStatus } from '#domain/admin/content/feedback.ts'
import type { GuideIconName, HelpSite } from '#domain/admin/content/help.ts'
import { createdAt } from '../core/tables.ts'

/**
 * The type holds for TypeScript alone: the database column is plain text and takes any value, so
 * input must be checked before it gets here.
 */
const site = () => text().$type<HelpSite>().notNull()
/**
 * A function rather than a shared constant, so that each table gets a column builder of its own.
 */
const sortOrder = () => integer().notNull().default(0)
/**
 * A row inserted without this field is published at once.
 */
const isPublished = () => boolean().notNull().default(true)
const tally = () => integer().notNull().default(0)

/**
 * Deleting a question sets faqId to null in its votes instead of removing them.
 */
export const helpFaqs = pgTable('help_faqs', {
  id: uuid().primaryKey(),
  siteKey: site(),
  category: text().notNull(),
  question: text().notNull(),
  answer: text().notNull(),
  isPopular: boolean().notNull().default(false),
  isPublished: isPublished(),
  sortOrder: sortOrder(),
  viewCount: tally(),
  createdAt: createdAt(),
})

/**
 * The icon and the site are text in the database, so a new icon name needs no migration, just a
 * wider type.
 */
export const helpGuides = pgTable('help_guides', {
  id: uuid().primaryKey(),
  siteKey: site(),
  category: text().notNull(),
  title: text().notNull(),
  description: text().notNull(),
  duration: text().notNull(),
  icon: text().$type<GuideIconName>().notNull(),
  url: text().notNull(),
  isPublished: isPublished(),
  sortOrder: sortOrder(),
  createdAt: createdAt(),
})

/** Links to pages elsewhere. */
export const docArticles = pgTable('doc_articles', {
  id: uuid().primaryKey(),
  category: text().$type<DocArticleBody['category']>().notNull(),
  title: text().notNull(),
  summary: text().notNull(),
  url: text().notNull(),
  tags: text().array().notNull(),
  isPublished: isPublished(),
  sortOrder: sortOrder(),
  createdAt: createdAt(),
})

/**
 * A ticket starts as open and without a reply. The contact address may be null, so a search by
 * address doesn't find such tickets; the two indexes serve the newest-first list and that search.
 */
export const helpTickets = pgTable(
  'help_tickets',
  {
    id: uuid().primaryKey(),
    siteKey: site(),
    category: text().$type<TicketCategory>().notNull(),
    subject: text().notNull(),
    description: text().notNull(),
    contactEmail: text(),
    status: text().$type<TicketStatus>().notNull().default('open'),
    adminReply: text(),
    createdAt: createdAt(),
  },
  (table) => [index('help_tickets_newest').on(table.createdAt), index('help_tickets_contact').on(table.contactEmail)],
)

/** Of one visitor and question the last vote holds. It outlives its question, which is none then. */
export const helpVotes = pgTable(
  'help_votes',
  {
    id: uuid().primaryKey(),
    faqId: uuid().references(() => helpFaqs.id, { onDelete: 'set null' }),
    /** Tells visitors apart, but not who they are. */
    visitor: text().notNull(),
    isHelpful: boolean().notNull(),
    comment: text(),
    createdAt: createdAt(),
  },
  (table) => [
    uniqueIndex('help_votes_once').on(table.faqId, table.visitor),
    index('help_votes_newest').on(table.createdAt),
  ],
)

/** How often something was looked for on a day, in words that operators may read, and whether nothing was found the last time. */
export const helpSearches = pgTable(
  'help_searches',
  {
    siteKey: site(),
    day: date().notNull(),
    word: text().notNull(),
    count: integer().notNull(),
    isInVain: boolean().notNull(),
  },
  (table) => [primaryKey({ columns: [table.siteKey, table.day, table.word] })],
)
