/*
 * Asks the mailbox pages directly, with a made-up socket address and headers, to check who may see
 * them and how a mail's text is shown. One house runs with TRUST_PROXY and one without, as a
 * forwarded address counts only in the former.
 */
import { Hono } from 'hono'
import { expect, it } from 'vitest'
import { openHouse } from '../../testing/house.ts'
import type { Noted } from '../http/serve.ts'
import { sendMail } from './mail.ts'
import { mailbox } from './mailbox.ts'

const [direct, proxied] = [await openHouse(), await openHouse({ TRUST_PROXY: '1' })]

it.each([
  ['this machine', direct, '127.0.0.1', { host: 'localhost:3000' }, 200],
  ['this machine, through its proxy', proxied, '127.0.0.1', { 'x-forwarded-for': '127.0.0.1' }, 200],
  ['another machine', direct, '203.0.113.1', {}, 404],
  ['another machine, through a proxy', proxied, '127.0.0.1', { 'x-forwarded-for': '203.0.113.1' }, 404],
  ['a proxy that nobody has told of', direct, '127.0.0.1', { 'x-forwarded-for': '127.0.0.1' }, 404],
  ['a website whose name leads here', direct, '127.0.0.1', { host: 'evil.example.com' }, 404],
])('shows the mails to this machine alone: asked by %s', async (_, { service }, remoteAddress, headers, status) => {
  const environment = { incoming: { socket: { remoteAddress } } }
  for (const path of ['/mailbox', '/mailbox.json']) {
    // A case's own headers come last, so its host replaces localhost.
    const asked = { headers: { host: 'localhost', ...headers } }
    expect((await mailbox(service).request(path, asked, environment)).status).toBe(status)
  }
})

it('lets people follow the links in a mail, and takes nothing else in it for markup', async () => {
  const { service } = direct
  const text = '请打开：\nhttp://localhost/join?token=a&b=1\n<b>谢谢</b>'
  await service.database.transact({}, (db) =>
    sendMail(db, { to: 'li@example.com', subject: '税务日历缺少申报截止日', text }, new Date()),
  )
  const environment = { incoming: { socket: { remoteAddress: '127.0.0.1' } } }
  const page = await (
    await mailbox(service).request('/mailbox', { headers: { host: 'localhost' } }, environment)
  ).text()
  // The ampersand is escaped both in the address and in the words of the link, while the tag typed
  // into the mail shows as plain text.
  expect(page).toContain('<a href="http://localhost/join?token=a&amp;b=1">http://localhost/join?token=a&amp;b=1</a>')
  expect(page).toContain('&lt;b&gt;谢谢')
})

it('keeps nobody from the pages of the product', async () => {
  // The mailbox is mounted at the root, so its check must let other paths through, even for
  // callers from elsewhere.
  const product = new Hono<Noted>().route('/', mailbox(direct.service)).get('*', (http) => http.text('page'))
  const elsewhere = { incoming: { socket: { remoteAddress: '203.0.113.1' } } }
  expect((await product.request('/auth', {}, elsewhere)).status).toBe(200)
})
