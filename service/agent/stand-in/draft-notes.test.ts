/*
 * Holds conversations with a scripted model in a test house, and looks at what later requests tell
 * the model of earlier drafts and at what becomes of their plans. The house, its owner and the
 * script are shared by the tests, so replies have to be pushed before the question that uses them
 * up. Notes are read from the newest request, and a conversation goes on by passing back its
 * session and chat ids.
 */
import { expect, it } from 'vitest'
import { openHouse } from '../../testing/house.ts'
import { calls, payment, says, scriptedModel } from '../../testing/scripted-model.ts'
import { draftMark, draftsIn } from './draft-notes.ts'

const { script, asked, settings } = await scriptedModel()
const house = await openHouse(settings)
const owner = await house.owner()

const ask = async (question: string, more: object = {}) =>
  (await house.request('POST /api/agent/chat', owner, { question, ...more })).body

/**
 * Reads the first draft note in the newest request. Without one it parses an empty string, which
 * throws, so a missing note fails the test.
 */
function noteTold() {
  const told = asked.at(-1)?.messages.find(({ content }) => content.startsWith(draftMark))
  return JSON.parse(told?.content.slice(draftMark.length) ?? '')
}

it('tells a model what it has drafted before, and leaves of several plans in one answer the one that is shown', async () => {
  script.push(
    calls('propose_journal_entry', payment('支付办公费', '300'), 'call-1'),
    calls('propose_journal_entry', payment('支付快递费', '20'), 'call-2'),
    says('请确认。'),
  )
  // The two ids are taken out to continue the conversation; what remains describes the draft that
  // was shown.
  const { session_id, chat_id, ...first } = await ask('支付办公费 300 元，快递费 20 元')
  const { rows } = await house.superuser.query('select id, status from action_plans')
  // Keyed by status, so that the order of the rows doesn't matter: one plan has to be invalidated,
  // and the pending one has to be the plan in the answer.
  expect(new Map(rows.map(({ id, status }) => [status, id]))).toEqual(
    new Map([
      ['invalidated', expect.any(String)],
      ['pending', first.action_plan.id],
    ]),
  )

  script.push(says('好的。'))
  await ask('快递费是多少', { session_id, chat_id })
  // An array has to match in length too: one voucher with two lines, the later proposal of 20. The
  // empty object accepts whatever the second line says.
  expect(noteTold()).toMatchObject({
    draftSessionId: first.draft_session_id,
    vouchers: [{ id: first.draft_entry_id, description: '支付快递费', lines: [{ debitAmount: 20 }, {}] }],
  })
})

// What follows the mark is no JSON, so parsing throws and the message is passed over.
it('takes nothing for a draft that somebody has written by hand', () => {
  expect(draftsIn([{ role: 'user', content: `${draftMark}在哪里？` }])).toEqual([])
})

it('gives each voucher of a batch the files that belong to it, and names those that belong to none', async () => {
  const upload = async (name: string) => {
    const body = new FormData()
    body.set('file', new File([name], name))
    return (await house.request('POST /api/storage/upload', owner, body)).body.url
  }
  const [bill, note] = [await upload('bill.txt'), await upload('note.txt')]
  // The first voucher names its file as the model would, by file name, though the upload gave back
  // a URL; the booked entry is expected to hold the URL.
  const items = [
    { input: { ...payment('支付办公费', '300'), attachmentUrls: ['bill.txt'] } },
    { input: payment('支付快递费', '30') },
  ]
  script.push(calls('propose_journal_entry_batch', { items }), says('请确认。'))
  const { action_plan: plan } = await ask('记两笔', { attachment_urls: [bill, note] })
  expect(plan.preview_payload.summary).toContain('附件：1 张（bill.txt）')
  expect(plan.preview_payload.warnings).toEqual([expect.stringMatching(/未说明 note.txt 属于哪张凭证/)])
  // Entries exist for the comparison below once the plan is confirmed.
  await house.request(`POST /api/agent/action-plans/${plan.id}/confirm`, owner)
  const { entries } = (await house.request('GET /api/journal-entries', owner)).body
  const papers = entries.map(({ description, attachment_urls }: Record<string, string>) => [
    description,
    attachment_urls,
  ])
  expect(new Map(papers)).toEqual(
    new Map([
      ['支付办公费', [bill]],
      ['支付快递费', []],
    ]),
  )
})

it('tells a model which voucher several drafts have become, until that is deleted', async () => {
  const items = [{ id: 'merged', sourceEntryIds: ['one', 'two'], input: payment('支付办公费', '320') }]
  script.push(calls('propose_journal_entry_batch', { items }), says('请确认。'))
  const { session_id, chat_id, action_plan: plan } = await ask('合并成一张，320 元')
  const { body } = await house.request(`POST /api/agent/action-plans/${plan.id}/confirm`, owner)
  // Asks again each time, because a note is made anew for each request and an old one would still
  // show the former state.
  const vouchersTold = async () => {
    script.push(says('好的。'))
    await ask('好了吗', { session_id, chat_id })
    return noteTold().vouchers
  }
  // Two sources became one voucher, and it is told under the id of the first, now with its entry
  // number.
  expect(await vouchersTold()).toMatchObject([{ id: 'one', entryNumber: expect.stringMatching(/^记-/) }])
  await house.request(`DELETE /api/journal-entries/${body.action_plan.output_payload.items[0].journalId}`, owner)
  expect((await vouchersTold())[0]).not.toHaveProperty('entryNumber')
})
