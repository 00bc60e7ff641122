/*
 * Runs the inquiry routes from a visitor's send to an operator's follow-up, with refusals,
 * repeats, limits, mails and concurrent saves. The tests share one database, one clock and one
 * operator, so what an earlier test sent is still there in a later one. Most begin with nextHour,
 * which frees them from the limit that earlier sends have used up, and they look at the newest
 * inquiry or at a type of their own.
 */
import { beforeAll, expect, it } from 'vitest'
import { eraseAccount } from '../account/index.ts'
import { runJobsDue } from '../core/jobs/jobs.ts'
import { mailToOperators } from '../core/news/tell-operators.ts'
import { type Caller, openHouse } from '../testing/house.ts'

const house = await openHouse()

/**
 * The spaces around the name are there to be trimmed, and the empty strings to be stored as null.
 */
const asked = {
  inquiry_type: 'fde_delivery',
  contact_name: ' 周雨桐 ',
  company_name: '宁波海岚百货有限公司',
  contact_phone: '13800001111',
  contact_email: '',
  contact_channel: '微信 haian',
  start_timing: '',
  budget_range: '100k_300k',
  description: '三家门店的流水每天手工录入。',
  contact_consent: true,
  source: 'poster',
}
/**
 * Without a key a send counts as a new inquiry; with the same key it is a repeat.
 */
const send = (more: object = {}, key?: string) =>
  house.request('POST /api/public/inquiries', undefined, { ...asked, ...more }, key ? { 'idempotency-key': key } : {})

let operator: Caller
beforeAll(async () => {
  operator = await house.operator('inquiries:manage')
  // This operator may not manage inquiries, so the count of mails below also shows that the wrong
  // people get none.
  await house.operator('content:read')
})
const list = async (query = '') => (await house.request(`GET /api/admin/inquiries${query}`, operator)).body
const rows = async (query: string) => (await house.superuser.query(query)).rows

/** The limit of one network is over, and so is the hour in which no second mail leaves. */
const nextHour = async () => {
  // Moving the clock by an hour calls for a fresh token, so the operator is replaced along with
  // it.
  house.later(3_600_000)
  operator = { ...operator, token: await house.tokenFor(operator.id) }
}

// Each case spoils one field of a valid request, so the message can come from that field alone.
// The address has 255 characters, one more than allowed.
it.each([
  [{ contact_name: '  ' }, '请填写联系人姓名'],
  [{ company_name: '' }, '请填写公司名称'],
  [{ contact_phone: ' 1380 ' }, '请填写有效联系电话'],
  [{ description: ' ' }, '请描述你希望解决的业务问题'],
  [{ contact_consent: false }, '请先同意我们联系你沟通需求'],
  [{ budget_range: 'much' }, '请选择预算范围'],
  [{ contact_email: 'a'.repeat(255) }, '邮箱最多254个字符'],
])('refuses a request with %o', async (wrong, message) => {
  expect(await send(wrong)).toMatchObject({ status: 422, body: { message } })
})

it('takes a request once that is sent twenty times at once, and lets whoever follows it up hear of it', async () => {
  // The visitor also sends a status and an id, which must have no effect: the stored inquiry is
  // new.
  const answers = await Promise.all(Array.from({ length: 20 }, () => send({ status: 'closed', id: 'mine' }, 'one')))
  // The nineteen repeats get the same answer as the one that was stored, so a browser can't tell
  // them apart and needn't.
  expect(new Set(answers.map(({ status }) => status))).toEqual(new Set([204]))
  const { inquiries, total } = await list()
  expect(total).toBe(1)
  expect(inquiries[0]).toMatchObject({
    status: 'new',
    contact_name: '周雨桐',
    contact_email: null,
    contact_channel: '微信 haian',
    start_timing: null,
    budget_range: '100k_300k',
    source: 'poster',
  })
  // The array must match in length too, so twenty sends lead to one notification.
  const { notifications } = (await house.request('GET /api/notifications', operator)).body
  expect(notifications).toMatchObject([{ type: 'inquiry_received', content: 'FDE 交付，请尽快联系。' }])

  await runJobsDue(house.service, [mailToOperators])
  // Two more come in within the hour after the first mail, so the next run must send nothing and
  // the outbox stays at one.
  await send({}, 'two')
  await send({}, 'three')
  await runJobsDue(house.service, [mailToOperators])
  const mails = 'select recipient, text from outbox order by id'
  expect(await rows(mails)).toHaveLength(1)
  await nextHour()
  await runJobsDue(house.service, [mailToOperators])
  // Once the hour is over, a single mail covers both waiting requests, with their number and a
  // link but without the visitor's name.
  const [, later, ...more] = await rows(mails)
  expect(later.text).toMatch(/2 条[\s\S]*\/admin\/inquiries/)
  expect(later.text).not.toContain('周雨桐')
  expect(more).toEqual([])
})

it('takes twenty requests from one network within ten minutes, and repeats without end', async () => {
  await nextHour()
  // The keys differ, so these are 22 separate requests against a limit of 20, and two of them must
  // be refused. Which two is left open, as they run at once.
  const fair = await Promise.all(Array.from({ length: 22 }, (_, place) => send({}, `fair ${place}`)))
  expect(fair.filter(({ status }) => status === 204)).toHaveLength(20)
  expect(fair.find(({ status }) => status !== 204)?.status).toBe(429)
  const taken = fair.findIndex(({ status }) => status === 204)
  // The limit is used up by now, yet a repeat of a request that was taken still gets 204, since
  // repeats aren't counted.
  expect((await send({}, `fair ${taken}`)).status).toBe(204)
  // A refused request must leave nothing behind. If its row had stayed, the same key would later
  // pass for a repeat and the total wouldn't grow.
  const refused = fair.findIndex(({ status }) => status === 429)
  // Ten minutes in milliseconds, the length of the limit's window.
  house.later(600_000)
  const before = (await list()).total
  expect((await send({}, `fair ${refused}`)).status).toBe(204)
  expect((await list()).total).toBe(before + 1)
})

/**
 * The default for the caller is read at each call, so it follows the token that nextHour renews.
 */
const followUp = (inquiry: { id: string; updated_at: string }, more: object, by = operator) =>
  house.request(`PATCH /api/admin/inquiries/${inquiry.id}`, by, {
    status: 'contacted',
    admin_note: null,
    assigned_to: null,
    updated_at: inquiry.updated_at,
    ...more,
  })

it("lets two people at one request never wipe each other's note", async () => {
  await nextHour()
  await send({ company_name: '两个人' })
  const [inquiry] = (await list()).inquiries
  const colleague = await house.operator('inquiries:manage')
  // Both name the same updated_at, so just one of them can find the row as it was.
  const answers = await Promise.all([
    followUp(inquiry, { admin_note: '甲：周五回电' }),
    followUp(inquiry, { admin_note: '乙：要报价' }, colleague),
  ])
  // Sorting by status puts the 200 before the 409, whichever of the two came first.
  const [won, lost] = answers.sort((one, other) => one.status - other.status)
  expect([won?.status, lost?.status]).toEqual([200, 409])
  expect(lost?.body).toMatchObject({
    message: '该需求刚被其他人更新，请核对后再保存',
    inquiry: { admin_note: won?.body.admin_note, updated_at: won?.body.updated_at },
  })
  // The clock stands still here, and the states differ all the same.
  expect(won?.body.updated_at).not.toBe(inquiry.updated_at)
  const both = { admin_note: '甲：周五回电；乙：要报价' }
  // The refused answer holds the winner's state, so a save made from it goes through.
  expect((await followUp(lost?.body.inquiry, both)).status).toBe(200)
  // The same again, since its answer was lost.
  expect((await followUp(lost?.body.inquiry, both)).body).toMatchObject(both)
})

it('takes an assignee by address or id, keeps a lead whose assignee leaves, and logs nothing of the visitor', async () => {
  await nextHour()
  // The capital letter differs from the account's address below, so erasing must find it
  // regardless of case.
  await send({ company_name: '负责人', contact_email: 'Bo@example.com' })
  const [inquiry] = (await list()).inquiries
  const bo = await house.person('bo@example.com')
  // Three ways to miss: neither an id nor an address, an id with its first character changed, and
  // an address without an account.
  for (const nobody of ['somebody', bo.id.replace(/^./, 'f'), 'no@example.com'])
    expect(await followUp(inquiry, { assigned_to: nobody })).toMatchObject({
      status: 422,
      body: { message: '找不到该用户' },
    })
  const { body: assigned } = await followUp(inquiry, { assigned_to: ' Bo@Example.com', admin_note: '内部' })
  expect(assigned).toMatchObject({ assigned_to: bo.id, assignee_email: 'bo@example.com' })
  // The two JSON objects are merged and the new values win, so the result shows each logged field.
  // The internal note was changed too, but must not be among them.
  const [{ log }] = await rows(`select old_values || new_values as log from audit_logs
    where entity_type = 'inquiry' and status = 'success' order by id desc limit 1`)
  expect(log).toEqual({ status: 'contacted', assigned_to: bo.id })

  // Bo is both the assignee and the address left by the visitor. Erasing the account clears both
  // addresses, while the inquiry and its phone number stay.
  await house.database.transact({ userId: bo.id }, (db) => eraseAccount(db, bo.id, house.clock.now))
  const { inquiries } = await list('?status=contacted')
  expect(inquiries.find(({ id }: { id: string }) => id === inquiry.id)).toMatchObject({
    assignee_email: null,
    contact_email: null,
    contact_phone: '13800001111',
  })
})

// The closed inquiry is sent last, so by time alone it would lead the list; its status alone puts
// it at the end.
it('lists what still needs somebody first, then the newest, in pages and by type', async () => {
  await nextHour()
  await send({ inquiry_type: 'software_outsourcing', company_name: '较早' })
  house.later(1000)
  await send({ inquiry_type: 'software_outsourcing', company_name: '较晚' })
  house.later(1000)
  await send({ inquiry_type: 'software_outsourcing', company_name: '已关闭' })
  const type = '?inquiry_type=software_outsourcing'
  const [newest] = (await list(type)).inquiries
  await followUp(newest, { status: 'closed' })
  const names = async (query: string) =>
    (await list(type + query)).inquiries.map(({ company_name }: { company_name: string }) => company_name)
  expect(await names('')).toEqual(['较晚', '较早', '已关闭'])
  // Page 2 with a limit of 2 skips two of the three rows and leaves the closed one.
  expect(await names('&limit=2&page=2')).toEqual(['已关闭'])
  expect(await names('&status=closed')).toEqual(['已关闭'])
})
