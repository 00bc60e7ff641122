/*
 * Runs the invoice endpoints end to end: each test takes a company from the shared house, sends
 * requests as its owner, and checks status, refusal code or message. Invoices come from one
 * factory whose numbers count up, so a clash arises only where a test sends the same invoice
 * again. Closed periods, filed returns and the partner count are reached through SQL, as the
 * requests here don't set or show them. Within a test the order matters, since later steps build
 * on what earlier ones stored.
 */
import { expect, it } from 'vitest'
import { assistantOf } from '../../testing/assistant.ts'
import { openHouse } from '../../testing/house.ts'

/**
 * Shared by the whole file, so what one test stores is still there for the next. They stay apart
 * because each works in companies of its own.
 */
const house = await openHouse()

/**
 * With the prefix and sixteen padded digits the first number is 26110000000000000001, twenty
 * digits long as a fully digital invoice needs.
 */
let numbers = 0
/**
 * The defaults add up: 1000 at 13 percent is 130 of tax and 1130.00 in total. Changes are spread
 * last, so even a field given as undefined replaces its default. The buyer's tax number has
 * lower-case letters on purpose, as a test expects them back in upper case.
 */
const invoice = (changes: object = {}) => ({
  direction: 'output',
  invoice_type: 'vat_special',
  invoice_format: 'fully_digital',
  invoice_number: `2611${String(++numbers).padStart(16, '0')}`,
  issue_date: '2026-12-18',
  buyer_name: '杭州买方有限公司',
  buyer_tax_number: '91330100ma00000001',
  seller_name: '测试公司',
  amount_excl_tax: '1000',
  tax_rate: '13',
  tax_amount: '130',
  amount_incl_tax: '1130.00',
  ...changes,
})
const path = '/api/business-vat-invoices'

it('takes one invoice once, whichever direction it is said to have', async () => {
  const company = await house.owner()
  const wanted = invoice()
  // All ten go out before any answer is awaited, so they compete for the same number. Even places
  // say input and odd ones output, which shows that the direction doesn't make it another invoice.
  const answers = await Promise.all(
    Array.from({ length: 10 }, (_, place) =>
      house.request(`POST ${path}`, company, { ...wanted, direction: place % 2 ? 'output' : 'input' }),
    ),
  )
  expect(answers.filter(({ status }) => status === 200)).toHaveLength(1)
  const refused = answers.find(({ status }) => status !== 200)
  expect(refused).toMatchObject({
    status: 409,
    body: { code: 'INVOICE_EXISTS', message: expect.stringMatching(/已在台账中/) },
  })
  // The last eight digits hold the counter, which is enough to find this one invoice by part of
  // its number.
  const { body } = await house.request(`GET ${path}?search=${wanted.invoice_number.slice(-8)}`, company)
  expect(body).toMatchObject({
    total: 1,
    items: [{ invoice_identifier: wanted.invoice_number, buyer_tax_number: '91330100MA00000001' }],
  })
  // Nine refused requests must not leave partners behind. The query names the workspace because
  // the other tests' companies have partners too.
  const { rows } = await house.superuser.query('select name from partners where workspace_id = $1', [
    company.workspaceId,
  ])
  expect(rows).toHaveLength(1)
})

it('refuses what doesn’t add up, and every invoice outside of the mainland', async () => {
  // 1000 and 130 make 1130.00, so the total is one cent too high.
  const wrong = await house.request(`POST ${path}`, await house.owner(), invoice({ amount_incl_tax: '1130.01' }))
  expect(wrong).toMatchObject({ status: 422, body: { message: expect.stringMatching(/不等于价税合计/) } })
  // The invoice itself is in order here, so only the company's region can be the reason for the
  // refusal.
  const abroad = await house.request(`POST ${path}`, await house.owner('HK'), invoice())
  expect(abroad).toMatchObject({ status: 409, body: { code: 'INVOICES_OF_MAINLAND' } })
})

it('shows an invoice and takes corrections of its own company alone', async () => {
  const company = await house.owner()
  const { body: created } = await house.request(`POST ${path}`, company, invoice({ remarks: '合同 1' }))
  const change = (body: object, caller = company) => house.request(`PUT ${path}/${created.id}`, caller, body)
  // 13 percent of 0.50 is 0.065, rounded to 0.07, hence 0.57. Fields that aren't sent, such as the
  // remarks, must keep what they held.
  const corrected = await change({ amount_excl_tax: '0.50', tax_amount: '0.07', amount_incl_tax: '0.57' })
  expect(corrected.body).toMatchObject({ amount_incl_tax: '0.57', remarks: '合同 1', buyer_name: '杭州买方有限公司' })
  // A part of the figures is checked together with the stored rest: 100 and the tax of 0.07 don't
  // make 0.57.
  expect((await change({ amount_excl_tax: '100' })).status).toBe(422)
  expect((await change({ attachment_url: '/uploads/default/x.pdf' })).status).toBe(422)
  // Another company gets 404, the same as for an invoice that doesn't exist, both for changing and
  // for reading.
  expect((await change({ remarks: '' }, await house.owner())).status).toBe(404)
  expect((await house.request(`GET ${path}/${created.id}`, await house.owner())).status).toBe(404)
  // Equal to the first correction as a whole, so none of the refused changes has left a trace.
  expect((await house.request(`GET ${path}/${created.id}`, company)).body).toEqual(corrected.body)
  const { body: other } = await house.request(`POST ${path}`, company, invoice())
  // Uniqueness holds for corrections as well: an invoice can't take over the number of another one
  // in the same company.
  expect((await change({ invoice_number: other.invoice_number })).status).toBe(409)
})

it('keeps the file that an invoice came as, for all who may see invoices', async () => {
  const company = await house.owner()
  const { body: created } = await house.request(`POST ${path}`, company, invoice())
  const file = await house.upload(company, '发票.pdf', '%PDF-1.7')
  const { body } = await house.request(`PUT ${path}/${created.id}`, company, { attachment_url: file.url })
  expect(body.attachment_url).toBe(file.url)
  // Somebody other than the uploader, so access has to come from the invoice that names the file.
  const colleague = await house.memberOf(company.workspaceId, 'finance_specialist')
  expect((await house.request('POST /api/storage/access-url', colleague, { url: file.url })).status).toBe(200)
})

it('lets the assistant find, enter and correct invoices once a person has confirmed it', async () => {
  const company = await house.owner()
  const { confirm, ...assistant } = assistantOf(house)
  const invoke = (tool: string, given: object) => assistant.invoke(company, `invoices.${tool}`, given)

  // Tax, total and format are left out, for the assistant's tool has to work them out from the
  // amount and the rate.
  const { tax_amount: _, amount_incl_tax: __, invoice_format: ___, ...said } = invoice({ amount_excl_tax: '0.50' })
  // Both missing fields must be named in one answer, so that the person is asked once.
  const lacking = await invoke('create', { ...said, buyer_name: undefined, tax_rate: undefined })
  expect(JSON.stringify(lacking)).toMatch(/请填写购方名称；请选择税率/)
  const plan = await invoke('create', said)
  expect(plan.action_plan.preview_payload.summary).toMatch(/税额：¥0\.07\n价税合计：¥0\.57/)
  // The plan alone stores nothing; the invoice gets its id when the person confirms.
  const { invoice_id } = (await confirm(company, plan)).output_payload
  expect(JSON.stringify(await invoke('create', said))).toMatch(/已在台账中/)

  // Only the amount changes, yet the total must follow at the stored rate: 100 and 13 make 113.00.
  const change = await invoke('update', { invoice_id, changes: { amount_excl_tax: '100', remarks: '合同 2' } })
  expect(change.action_plan.preview_payload.summary).toMatch(/价税合计：¥0\.57 → ¥113\.00\n?/)
  await confirm(company, change)
  expect(JSON.stringify(await invoke('query', { search: '杭州' }))).toMatch(/价税合计 ¥113\.00，正常，未关联凭证/)
  // From here on a voucher rests on the figures, so the next change of the amount has to be
  // refused with that voucher's number.
  await house.request(`POST ${path}/${invoice_id}/create-entry`, company)
  const late = await invoke('update', { invoice_id, changes: { amount_excl_tax: '200' } })
  expect(JSON.stringify(late)).toMatch(/已关联凭证 记-202612-0001/)
})

it('voids what was entered by mistake, until a voucher, a closed period or a filed return holds it', async () => {
  const company = await house.owner()
  const wanted = invoice()
  const enter = async (body: object) => (await house.request(`POST ${path}`, company, body)).body.id
  const id = await enter(wanted)
  const voiding = (id: string) => house.request(`POST ${path}/${id}/void`, company)
  const { body: booked } = await house.request(`POST ${path}/${id}/create-entry`, company)
  expect((await voiding(id)).body.message).toMatch(/已关联凭证 记-202612-0001/)
  // Deleting the voucher releases the invoice, and the same request that was just refused now
  // succeeds.
  await house.request(`DELETE /api/journal-entries/${booked.journal_entry_id}`, company)
  expect((await voiding(id)).body).toMatchObject({ status: 'void', has_entry: false })
  expect((await voiding(id)).status).toBe(409)
  // A void invoice no longer occupies its number, so the same one can be entered again.
  const right = await enter(wanted)
  expect(right).toBeTruthy()

  // Tries voiding, a new date and new remarks, in this order. The new date lies in December, which
  // is open, so a refusal comes from the date the invoice has now. Remarks touch no figures and
  // must pass even then.
  const refusedFor = async (id: string) => [
    (await voiding(id)).body.code,
    (await house.request(`PUT ${path}/${id}`, company, { issue_date: '2026-12-01' })).body.code,
    (await house.request(`PUT ${path}/${id}`, company, { remarks: '合同 3' })).status,
  ]
  const closed = await enter(invoice({ issue_date: '2026-09-30' }))
  // The period is found by its last day, the very date of the invoice above. The status is a
  // parameter because the statement runs twice, for closed and then for locked.
  const shut = `update accounting_periods set status = $2 where workspace_id = $1 and end_date = '2026-09-30'`
  await house.superuser.query(shut, [company.workspaceId, 'closed'])
  expect(await refusedFor(closed)).toEqual(['PERIOD_CLOSED', 'PERIOD_CLOSED', 200])
  await house.superuser.query(shut, [company.workspaceId, 'locked'])
  expect(await refusedFor(closed)).toEqual(['PERIOD_LOCKED', 'PERIOD_LOCKED', 200])
  const filed = await enter(invoice({ issue_date: '2026-11-30' }))
  // A monthly return for period 11 of 2026 covers the invoice of 30 November, while its accounting
  // period stays open.
  await house.superuser.query(
    `insert into tax_filing_forms (workspace_id, id, form_type, fiscal_year, period_type, period_number, status, figures, form_data)
     values ($1, gen_random_uuid(), 'vat_general', 2026, 'monthly', 11, 'filed', '{}', '{}')`,
    [company.workspaceId],
  )
  expect(await refusedFor(filed)).toEqual(['TAX_RETURN_FILED', 'TAX_RETURN_FILED', 200])
})
