/*
 * Follows an uploaded invoice through the chat into a voucher, over the HTTP routes. The plan must
 * be confirmed before the journal, the access of others and the next plan are looked at, since
 * each of them depends on the booking.
 */
import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { type Caller, openHouse } from '../testing/house.ts'

const house = await openHouse()
const owner = await house.owner()

async function upload(caller: Caller, name: string, content?: string | Buffer): Promise<string> {
  const body = new FormData()
  // Without `content` the bytes come from the sample of that name, so a test can also upload
  // something made up.
  const bytes = content ?? readFileSync(new URL(`documents/samples/${name}`, import.meta.url))
  body.set('file', new File([bytes], name))
  return (await house.request('POST /api/storage/upload', caller, body)).body.url
}
const ask = (caller: Caller, question: string, attachment_urls: string[], more: object = {}) =>
  house.request('POST /api/agent/chat', caller, { question, attachment_urls, ...more })

it('makes a voucher of an electronic invoice, which becomes its paper', async () => {
  const url = await upload(owner, 'invoice.xml')
  const { body } = await ask(owner, '请分析这些附件', [url])
  expect(body.action_plan.preview_payload.summary).toBe(
    [
      '2026-12-18 打印纸（上海纸墨办公用品有限公司）',
      '借：¥1,130.00 5602 管理费用',
      '贷：¥1,130.00 2202 应付账款',
      '附件 1 张：invoice.xml',
    ].join('\n'),
  )
  await house.request(`POST /api/agent/action-plans/${body.action_plan.id}/confirm`, owner)
  const { entries } = (await house.request('GET /api/journal-entries', owner)).body
  expect(entries).toMatchObject([{ source_type: 'ocr_invoice', attachment_count: 1, attachment_urls: [url] }])
  // This member did not upload the file; it opens because it is now a booked voucher's paper.
  const reader = await house.memberOf(owner.workspaceId, 'finance_specialist')
  expect((await house.request('POST /api/storage/access-url', reader, { url })).status).toBe(200)

  // What is booked is no paper of the next voucher.
  const { session_id, chat_id } = body
  // Stays in the same conversation, where the invoice was sent, so a count of 0 shows that it
  // isn't attached a second time.
  const next = await ask(owner, '今天支付快递费 5 元，无附件', [], { session_id, chat_id })
  expect(next.body.action_plan.preview_payload.summary).toMatch(/附件 0 张$/)
  const { session } = (await house.request(`GET /api/agent/sessions/${session_id}`, owner)).body
  expect(session.messagesHistory[0]).toMatchObject({ attachments: [{ url, name: 'invoice.xml' }] })
})
