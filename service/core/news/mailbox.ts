import { desc } from 'drizzle-orm'
import { type Context, Hono, type MiddlewareHandler } from 'hono'
import { html } from 'hono/html'
import { originOf } from '../http/request.ts'
import type { Noted } from '../http/serve.ts'
import type { Service } from '../service.ts'
import { outbox } from './tables.ts'

const localAddresses = new Set(['127.0.0.1', '::1'])
const localNames = /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/

/** A proxy on this machine, or a website whose name leads here, makes strangers look like local people. */
const isLocal = (http: Context<Noted>, { settings }: Service): boolean =>
  localAddresses.has(originOf(http, settings).address) &&
  (settings.TRUST_PROXY || !http.req.header('x-forwarded-for')) &&
  localNames.test(http.req.header('host') ?? '')

const path = '/mailbox'

/** Where the person who asks can read what was mailed to them. */
export const mailboxFor = (http: Context<Noted>, service: Service): string | undefined =>
  !service.settings.MAIL_URL && isLocal(http, service) ? path : undefined

const address = /(https?:\/\/\S+)/

const withLinks = (text: string) =>
  text.split(address).map((part) => (address.test(part) ? html`<a href="${part}">${part}</a>` : part))

/** Without a mail server, mails are read here, and only from the machine that the service runs on. */
export function mailbox(service: Service): Hono<Noted> {
  const latest = () =>
    service.database.transact({}, (db) =>
      db.select().from(outbox).orderBy(desc(outbox.createdAt), desc(outbox.id)).limit(100),
    )
  const app = new Hono<Noted>()
  // For these two addresses alone: whatever is mounted after the mailbox would pass here too.
  const onlyLocal: MiddlewareHandler<Noted> = async (http, next) => (isLocal(http, service) ? next() : http.notFound())
  app.get('/mailbox.json', onlyLocal, async (http) =>
    http.json(
      (await latest()).map((mail) => ({
        to: mail.recipient,
        subject: mail.subject,
        text: mail.text,
        at: mail.createdAt,
      })),
    ),
  )
  app.get('/mailbox', onlyLocal, async (http) => {
    const mails = await latest()
    return http.html(html`<!doctype html>
      <html lang="zh-CN">
        <head>
          <meta charset="utf-8" />
          <meta name="viewport" content="width=device-width, initial-scale=1" />
          <title>本地邮箱</title>
          <style>
            :root { color-scheme: light dark; font: 15px/1.6 system-ui, sans-serif; }
            body { max-width: 44rem; margin: 2rem auto; padding: 0 1rem; }
            article { border: 1px solid #8884; border-radius: 8px; padding: 1rem; margin: 1rem 0; }
            h2 { font-size: 1rem; margin: 0; }
            small { opacity: 0.75; }
            pre { font: inherit; white-space: pre-wrap; overflow-wrap: anywhere; margin: 0.5rem 0 0; }
          </style>
        </head>
        <body>
          <h1>本地邮箱</h1>
          <p>尚未配置邮件服务器，系统发出的邮件显示在这里，最新的在前。</p>
          ${mails.length === 0 ? html`<p>还没有邮件。</p>` : ''}
          ${mails.map(
            (mail) => html`<article>
              <h2>${mail.subject}</h2>
              <small>${mail.recipient} · ${mail.createdAt.toLocaleString('zh-CN', { timeZone: 'Asia/Shanghai' })}</small>
              <pre>${withLinks(mail.text)}</pre>
            </article>`,
          )}
        </body>
      </html>`)
  })
  return app
}
