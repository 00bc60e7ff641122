/*
 * Declares the one endpoint that shows super-administrators the state of the platform's mailbox:
 * its usage, client settings, aliases, reply addresses and, where reported, the copies sent
 * elsewhere. It changes nothing.
 */
import { endpoint, reply } from '../../endpoint.ts'

/**
 * The last two fields may be missing or null, so compare them loosely, as in `lastError == null`,
 * to catch both.
 */
interface CopyRecipient {
  email: string
  pendingMessages: number
  lastAcceptedAt?: string | null
  lastError?: string | null
}

/** Copies of incoming mail for addresses elsewhere. */
export interface MailCopies {
  available: boolean
  enabled: boolean
  recipients: CopyRecipient[]
  intervalSeconds: number
  dailyLimitPerDestination: number
  checkedAt?: string | null
  lastError?: string | null
}

export interface MailAlias {
  email: string
  destinations: string[]
  canReply: boolean
}

/** The platform's own mailbox. */
export interface MailOverview {
  domain?: string
  links: { webmail: string | null; administration: string | null }
  mailbox: { email: string; enabled: boolean; usedBytes: number; quotaBytes: number }
  client: { hostname: string; username: string; imapPort: number; smtpPort: number }
  checkedAt: string
  copies?: MailCopies
  aliases: MailAlias[]
  replyIdentities: string[]
}

export const mailCentreApi = {
  overview: endpoint('GET /api/admin/mail', 'super', { reply: reply<MailOverview>(), isBackground: true }),
}
