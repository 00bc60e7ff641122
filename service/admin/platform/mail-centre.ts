import { type MailOverview, mailCentreApi } from '#domain/admin/platform/mail.ts'
import { apart, serve } from '../../core/http/serve.ts'
import { logError } from '../../core/log.ts'
import { refuse } from '../../core/refusal.ts'
import type { Settings } from '../../core/settings.ts'

const patience = 10_000

const unavailable = (error: string) => refuse(503, 'MAIL_UNAVAILABLE', error, { error })

interface Mailbox {
  host: string
  port: number
  isSecure: boolean
  user: string
  password: string
}

function mailboxOf(address: string): Mailbox {
  const { protocol, hostname, port, username, password } = new URL(address)
  const isSecure = protocol === 'imaps:'
  return {
    host: hostname,
    port: Number(port) || (isSecure ? 993 : 143),
    isSecure,
    user: decodeURIComponent(username),
    password: decodeURIComponent(password),
  }
}

async function readQuota({ host, port, isSecure, user, password }: Mailbox) {
  // It takes as long to load as a quarter of the service, and few ever look here.
  const { ImapFlow } = await import('imapflow')
  const client = new ImapFlow({
    host,
    port,
    secure: isSecure,
    auth: { user, pass: password },
    logger: false,
    connectionTimeout: patience,
    greetingTimeout: patience,
    socketTimeout: patience,
  })
  // A connection that breaks between two questions must not end the process.
  client.on('error', () => {})
  try {
    await client.connect()
    const quota = (await client.getQuota('INBOX')) || undefined
    const { usage = 0, limit = 0 } = quota?.storage ?? {}
    return { usedBytes: usage, quotaBytes: limit }
  } finally {
    client.close()
  }
}

async function readMailbox(settings: Settings, now: Date): Promise<MailOverview> {
  const { MAILBOX_URL, MAILBOX_SMTP_PORT, MAILBOX_ALIASES, MAILBOX_REPLY_ADDRESSES } = settings
  if (!MAILBOX_URL) throw unavailable('未配置邮件服务器，系统发出的邮件可在本地信箱页查看')
  const mailbox = mailboxOf(MAILBOX_URL)
  const quota = await readQuota(mailbox).catch((error: unknown) => {
    logError(error, { mailbox: mailbox.host })
    throw unavailable('暂时无法连接邮件服务器，请稍后重试，或检查服务器设置 MAILBOX_URL')
  })
  return {
    domain: mailbox.user.split('@')[1],
    links: { webmail: settings.MAILBOX_WEB_URL ?? null, administration: settings.MAILBOX_ADMIN_URL ?? null },
    mailbox: { email: mailbox.user, enabled: true, ...quota },
    client: {
      hostname: mailbox.host,
      username: mailbox.user,
      imapPort: mailbox.port,
      smtpPort: MAILBOX_SMTP_PORT,
    },
    checkedAt: now.toISOString(),
    aliases: MAILBOX_ALIASES.map((email) => ({
      email,
      destinations: [mailbox.user],
      canReply: MAILBOX_REPLY_ADDRESSES.includes(email),
    })),
    replyIdentities: MAILBOX_REPLY_ADDRESSES,
  }
}

export const mailCentreRoutes = serve(mailCentreApi, {
  overview: apart(({ service, now }) => readMailbox(service.settings, now)),
})
