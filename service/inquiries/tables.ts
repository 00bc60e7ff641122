import { index, pgTable, text, uuid } from 'drizzle-orm/pg-core'
import type { InquiryStatus, InquiryType } from '#domain/inquiries/options.ts'
import { instant, person } from '../core/tables.ts'

/** What visitors want done, who belong to no company here. */
export const inquiries = pgTable(
  'inquiries',
  {
    id: uuid().primaryKey(),
    /** Of two sends with the same key, the second is the first one once more. */
    submissionKey: text().notNull().unique('inquiries_submission'),
    inquiryType: text().$type<InquiryType>().notNull(),
    contactName: text().notNull(),
    companyName: text().notNull(),
    contactPhone: text().notNull(),
    contactEmail: text(),
    contactChannel: text(),
    startTiming: text(),
    projectStage: text(),
    budgetRange: text(),
    description: text().notNull(),
    source: text(),
    campaignSlug: text(),
    inviteCode: text(),
    consentedAt: instant().notNull(),
    status: text().$type<InquiryStatus>().notNull().default('new'),
    adminNote: text(),
    assignedTo: person(),
    // Whoever saves names the state that they saw, so both are written by the service's own clock.
    createdAt: instant().notNull(),
    updatedAt: instant().notNull(),
  },
  (table) => [index('inquiries_newest').on(table.createdAt)],
)
