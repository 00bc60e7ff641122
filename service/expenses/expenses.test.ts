/*
 * These tests drive expense claims over HTTP, from the draft to the posted voucher and back, with
 * people of different roles. They share one house and its clock, which stands at 23 December 2026,
 * but each test founds its own company, so claim numbers start anew and claims don't mix. Where
 * requests run at the same time, the tests count the answers and don't ask who won. A few states
 * are written straight into the database.
 */
import { expect, it } from 'vitest'
import { type Caller, openHouse } from '../testing/house.ts'
import { addInvoice } from '../testing/invoices.ts'

const house = await openHouse()

/**
 * Founds a company with an owner and an admin and sets up its categories first, since items need
 * their ids. The helpers returned look up a category by name, file a claim and take a claim one
 * step further.
 */
async function company(jurisdiction: 'CN' | 'HK' = 'CN') {
  const owner = await house.owner(jurisdiction)
  const { categories } = (await house.request('POST /api/expense-categories/initialize', owner)).body
  const idOf = (name: string) => categories.find((one: { display_name: string }) => one.display_name === name).id
  // The items come to 674.00. Two of them share a category, 553.5 and 0.50, so a voucher has
  // something to add up: 554.00 beside 120.00. What a test passes as `more` comes last and
  // replaces these values.
  const claimOf = (caller: Caller, more: object = {}) =>
    house.request('POST /api/expense-claims', caller, {
      title: '上海出差',
      department: '销售部',
      items: [
        { category_id: idOf('差旅费'), expense_date: '2026-12-20', amount: '553.5', description: '高铁' },
        { category_id: idOf('业务招待费'), expense_date: '2026-12-21', amount: '120' },
        { category_id: idOf('差旅费'), expense_date: '2026-12-21', amount: '0.50' },
      ],
      ...more,
    })
  const step = (caller: Caller, { id }: { id: string }, name: string, body?: object) =>
    house.request(`POST /api/expense-claims/${id}/${name}`, caller, body)
  return { owner, idOf, claimOf, step, admin: await house.memberOf(owner.workspaceId, 'admin') }
}

async function upload(caller: Caller): Promise<string> {
  const body = new FormData()
  body.set('file', new File(['%PDF-1.4 invoice'], '发票.pdf', { type: 'application/pdf' }))
  return (await house.request('POST /api/storage/upload', caller, body)).body.url
}

/**
 * Writes each line of a voucher as account code, debit and credit, such as '1002 0.00 45.00', so
 * that a whole voucher can be compared at a glance.
 */
const codesOf = async (caller: Caller, entryId: string) => {
  const { lines } = (await house.request(`GET /api/journal-entries/${entryId}`, caller)).body
  return lines.map(
    (line: { account: { code: string }; debit_amount: string; credit_amount: string }) =>
      `${line.account.code} ${line.debit_amount} ${line.credit_amount}`,
  )
}

it('goes from an employee’s invoice to a posted voucher, and back when that is reversed', async () => {
  const { owner, admin, idOf, claimOf, step } = await company()
  const employee = await house.memberOf(owner.workspaceId, 'employee')
  const colleague = await house.memberOf(owner.workspaceId, 'employee')
  const invoice = await upload(employee)
  // Four digits are no digital invoice number, so the search for the same invoice in other claims
  // is skipped for this one.
  const item = {
    category_id: idOf('办公费'),
    expense_date: '2026-12-20',
    amount: '45',
    invoice_number: '2431',
    attachment_urls: [invoice],
  }
  const { body: draft } = await claimOf(employee, { items: [item] })
  // The number carries the month and starts at 0001, being the first claim of this company.
  expect(draft).toMatchObject({
    claim_number: 'BX-202612-0001',
    status: 'draft',
    total_amount: '45.00',
    currency: 'CNY',
    can_decide: false,
  })
  // Not even an admin may submit the draft of somebody else.
  expect((await step(admin, draft, 'submit')).body.code).toBe('EXPENSE_CLAIM_NOT_OWN')
  // To a colleague the claim looks as if it didn't exist, while its attachment is refused openly.
  expect((await house.request(`GET /api/expense-claims/${draft.id}`, colleague)).status).toBe(404)
  expect((await house.request('POST /api/storage/access-url', colleague, { url: invoice })).status).toBe(403)

  expect((await step(employee, draft, 'submit')).body.status).toBe('submitted')
  const [news] = (await house.request('GET /api/notifications', admin)).body.notifications
  expect(news).toMatchObject({ type: 'expense_claim_submitted', metadata: { claim_id: draft.id } })
  // Whoever has to decide must be able to open the invoice, although somebody else uploaded it.
  expect((await house.request('POST /api/storage/access-url', admin, { url: invoice })).status).toBe(200)
  // A second submission changes nothing and tells the status that the claim has by now.
  expect((await step(employee, draft, 'submit')).body).toMatchObject({
    code: 'CHANGED_MEANWHILE',
    status_now: 'submitted',
  })
  expect((await house.request(`DELETE /api/expense-claims/${draft.id}`, employee)).status).toBe(409)

  // The blanks around the comment are gone when the approval records are read below.
  expect((await step(admin, draft, 'approve', { comment: ' 同意 ' })).body).toMatchObject({
    status: 'approved',
    can_decide: true,
  })
  // Approval records take their id and time from the clock, so without this second the two would
  // carry the same time and their order would be left to chance.
  house.later(1000)
  const { body: paid } = await step(owner, draft, 'reimburse')
  expect(
    paid.approval_records.map(({ action, comment }: { action: string; comment: string }) => [action, comment]),
  ).toEqual([
    ['approve', '同意'],
    ['reimburse', null],
  ])
  const { body: entry } = await house.request(`GET /api/journal-entries/${paid.journal_entry_id}`, owner)
  // Without a payment date the voucher gets today's, and it takes over the invoice as its
  // attachment.
  expect(entry).toMatchObject({ status: 'posted', entry_date: '2026-12-23', attachment_urls: [invoice] })
  expect(await codesOf(owner, entry.id)).toEqual(['5602 45.00 0.00', '1002 0.00 45.00'])

  // Creating a reversal changes nothing for the claim yet. Once the reversal has been reviewed,
  // approved and posted, the claim falls back to approved and loses its voucher, so that it can be
  // paid anew.
  const { body: reversal } = await house.request(`POST /api/journal-entries/${entry.id}/reverse`, owner)
  expect((await house.request(`GET /api/expense-claims/${draft.id}`, owner)).body.status).toBe('reimbursed')
  for (const name of ['submit-review', 'approve', 'post']) {
    expect((await house.request(`POST /api/journal-entries/${reversal.id}/${name}`, owner)).status).toBe(200)
  }
  const { body: back } = await house.request(`GET /api/expense-claims/${draft.id}`, owner)
  expect(back).toMatchObject({ status: 'approved', reimbursed_at: null, journal_entry_id: null })
  // If the reversal could be taken back, the first payment would count again while the claim waits
  // for a second one.
  expect((await house.request(`POST /api/journal-entries/${reversal.id}/unpost`, owner)).body.code).toBe(
    'REVERSAL_FIXED',
  )
  // The payment date may not lie after today, the 23rd. An earlier one is taken, even in the month
  // before, and becomes the date of the voucher.
  expect((await step(owner, draft, 'reimburse', { payment_date: '2026-12-24' })).body.code).toBe('VALIDATION_ERROR')
  const { body: again } = await step(owner, draft, 'reimburse', { payment_date: '2026-11-30' })
  const { body: anew } = await house.request(`GET /api/journal-entries/${again.journal_entry_id}`, owner)
  expect(anew.entry_date).toBe('2026-11-30')
})

it('lets people decide on their own claims only where nobody else could', async () => {
  const { owner, admin, claimOf, step } = await company('HK')
  const { body: claim } = await claimOf(owner)
  expect(claim.currency).toBe('HKD')
  // The admin could decide, so the owner may not.
  expect((await step(owner, claim, 'submit')).body.can_decide).toBe(false)
  expect((await step(owner, claim, 'approve', {})).body.code).toBe('EXPENSE_CLAIM_OWN')
  // With the admin inactive nobody else is left, and the same claim now opens to its owner.
  await house.superuser.query('update workspace_members set is_active = false where user_id = $1', [admin.id])
  const { claims } = (await house.request('GET /api/expense-claims?status=submitted', owner)).body
  expect(claims).toMatchObject([{ id: claim.id, can_decide: true }])

  // Who decides on contracts may approve claims, but can't make vouchers, so the owner pays alone.
  const lawyer = await house.memberOf(owner.workspaceId, 'legal_specialist')
  expect((await step(owner, claim, 'approve', {})).body.code).toBe('EXPENSE_CLAIM_OWN')
  expect((await step(lawyer, claim, 'approve', {})).body).toMatchObject({ status: 'approved', can_decide: false })
  expect((await step(lawyer, claim, 'reimburse')).status).toBe(403)
  const { body: paid } = await step(owner, claim, 'reimburse')
  // Both categories are booked to 5602 but keep a line each, because lines are added up only where
  // their descriptions agree too, and these name the category. The two travel items have become
  // 554.00.
  expect(await codesOf(owner, paid.journal_entry_id)).toEqual([
    '5602 554.00 0.00',
    '5602 120.00 0.00',
    '1002 0.00 674.00',
  ])
})

it('keeps numbers apart and takes one decision, whoever comes at once', async () => {
  const { owner, admin, claimOf, step } = await company()
  const claims = await Promise.all(Array.from({ length: 20 }, () => claimOf(owner)))
  // The numbers are padded with zeros, so sorting them as text puts the highest last. Twenty
  // different ones that end at 0020 leave no gap.
  const numbers = claims.map(({ body }) => body.claim_number).sort()
  expect(new Set(numbers).size).toBe(20)
  expect(numbers.at(-1)).toBe('BX-202612-0020')
  const [claim] = claims.map(({ body }) => body)
  await step(owner, claim, 'submit')
  // Even places reject and odd ones approve, so the two decisions race against each other and not
  // just against their like.
  const decisions = await Promise.all(
    Array.from({ length: 10 }, (_, place) =>
      place % 2 ? step(admin, claim, 'approve', {}) : step(admin, claim, 'reject', { reason: '缺少发票' }),
    ),
  )
  expect(decisions.map(({ status }) => status).sort()).toEqual([200, ...Array(9).fill(409)])
  // The first claim may have ended as rejected, so payment is tried on a second one that is
  // certainly approved.
  const another = claims[1]?.body
  await step(owner, another, 'submit')
  await step(admin, another, 'approve', {})
  const payments = await Promise.all(Array.from({ length: 10 }, () => step(admin, another, 'reimburse')))
  expect(payments.map(({ status }) => status).sort()).toEqual([200, ...Array(9).fill(409)])
  // Counting the vouchers shows that the nine refused payments have left nothing behind in the
  // books.
  expect((await house.request('GET /api/journal-entries', owner)).body.entries).toHaveLength(1)
})

it('pays an invoice back once, whoever claims it', async () => {
  const { owner, admin, idOf, claimOf, step } = await company()
  const colleague = await house.memberOf(owner.workspaceId, 'employee')
  const item = { category_id: idOf('差旅费'), expense_date: '2026-12-20', amount: '45' }
  // Twenty digits make it a digital invoice, whose number may stand in one submitted claim at a
  // time.
  const digital = { items: [{ ...item, invoice_number: '24332000000012345678' }] }
  // The owner comes twice, since two claims of the same person must exclude each other as well.
  const people = [owner, admin, colleague, owner]
  // Drafts with the same number can be filed side by side; the number is compared on submission.
  const claims = await Promise.all(people.map(async (caller) => (await claimOf(caller, digital)).body))
  const submitted = await Promise.all(claims.map((claim, place) => step(people[place] ?? owner, claim, 'submit')))
  expect(submitted.map(({ status }) => status).sort()).toEqual([200, 409, 409, 409])

  // Who wins differs from run to run. The judge must be somebody else than the applicant, so the
  // owner steps in if the admin won.
  const accepted = submitted.findIndex(({ status }) => status === 200)
  const judge = people[accepted] === admin ? owner : admin
  await step(judge, claims[accepted], 'reject', { reason: '重新填写' })
  // Any other claim will do, and the remainder wraps round: after place 3 comes place 0. The
  // rejection has given the number free.
  const next = (accepted + 1) % claims.length
  expect((await step(people[next] ?? owner, claims[next], 'submit')).status).toBe(200)
})

// Tomorrow passes, for travellers who are a day ahead, and the day after it doesn't. The last day
// is a decade back, beyond the five years allowed.
it.each([
  ['2026-12-24', 200],
  ['2026-12-25', 422],
  ['2016-12-20', 422],
])('answers an expense of %s, entered on 23 December 2026, with %d', async (expense_date, status) => {
  const { owner, idOf, claimOf } = await company()
  const item = { category_id: idOf('差旅费'), expense_date, amount: '45' }
  expect((await claimOf(owner, { items: [item] })).status).toBe(status)
})

it('finds claims for whom the list shows them', async () => {
  const { owner, claimOf } = await company()
  // Two roles that see the claims of others to begin with; the test later takes that from Ben's.
  const [anna, ben] = [
    await house.memberOf(owner.workspaceId, 'tax_specialist'),
    await house.memberOf(owner.workspaceId, 'legal_specialist'),
  ]
  const { body: claim } = await claimOf(anna)
  const find = async (caller: Caller, text: string) => {
    const { groups } = (
      await house.request(`GET /api/search?types=expense_claim&q=${encodeURIComponent(text)}`, caller)
    ).body
    return groups.flatMap(({ results }: { results: { id: string }[] }) => results.map(({ id }) => id))
  }
  // Ben finds a claim that isn't his by its number, and Anna finds hers by a word of its title.
  expect([await find(ben, claim.claim_number), await find(anna, '上海')]).toEqual([[claim.id], [claim.id]])
  const own = async (caller: Caller) => (await house.request('GET /api/expense-claims?own=true', caller)).body.total
  expect([await own(ben), await own(anna)]).toEqual([0, 1])
  // With these two permissions left, search still answers Ben but no longer shows him Anna's
  // claim.
  await house.superuser.query(
    `update workspace_roles set permissions = '{expense:view,search:query}' where workspace_id = $1 and name = 'legal_specialist'`,
    [owner.workspaceId],
  )
  expect(await find(ben, claim.claim_number)).toEqual([])
})

it('pays for invoices of the register so that neither cost nor tax is booked twice', async () => {
  const { owner, idOf, claimOf, step, admin } = await company()
  // A general taxpayer may deduct input tax, so the voucher below can show the tax apart from the
  // cost.
  await house.superuser.query(`update workspaces set taxpayer_type = 'general' where id = $1`, [owner.workspaceId])
  const booked = await addInvoice(house, owner, { name: '文具店', day: '2026-12-20', amount: '100', tax: '13' })
  const open = await addInvoice(house, owner, { name: '酒店', day: '2026-12-20', amount: '200', tax: '12' })
  const post = (path: string, body: object) => house.request(`POST /api/${path}`, owner, body)
  // Books the first invoice from the register, which leaves a debt to its seller. The second stays
  // unbooked, so the claim meets both cases.
  await post('business-vat-invoices/batch-create-entries', { invoice_ids: [booked.id] })
  const item = async (name: string, { number }: { number: string }, amount: string) => ({
    category_id: idOf(name),
    expense_date: '2026-12-20',
    amount,
    invoice_number: number,
    attachment_urls: [await upload(admin)],
  })
  // The amounts are the full totals, 100 + 13 and 200 + 12. Tax is parted only when the claimed
  // amount equals the total of the invoice.
  const items = [await item('办公费', booked, '113'), await item('差旅费', open, '212')]
  const { body: claim } = await claimOf(admin, { items, department: '' })
  const advances = async () =>
    (await post('reconciliation-reports/generate', { report_type: 'personal_advance_analysis', format: 'json' })).body
  // Until they are paid back, both invoices count as advanced by staff: 113 + 212 = 325.
  expect((await advances()).summary).toMatchObject({ total_advances: 2, total_amount: '325.00' })

  await step(admin, claim, 'submit')
  await step(owner, claim, 'approve', {})
  const { body: paid } = await step(owner, claim, 'reimburse')
  // The 113 settle the debt on 2202, as the cost is in the books already. The 212 fall into 200 of
  // cost and 12 of tax, and the bank pays 325 in one line. Sorting makes the order of the lines
  // irrelevant.
  expect((await codesOf(owner, paid.journal_entry_id)).sort()).toEqual([
    '1002 0.00 325.00',
    '2202 113.00 0.00',
    '2221 12.00 0.00',
    '5602 200.00 0.00',
  ])
  expect((await advances()).summary).toMatchObject({ total_advances: 0 })
  // The payment has booked the second invoice too, so the register has to leave it alone.
  const again = await post('business-vat-invoices/batch-create-entries', { invoice_ids: [open.id] })
  expect(JSON.stringify(again.body)).toContain('无需重复生成')
})

it('books the cost of an invoice once, also when the register and its claim are booked at the same time', async () => {
  const { owner, idOf, claimOf, step, admin } = await company()
  const invoices = []
  for (const day of ['01', '02', '03', '04', '05', '06']) {
    invoices.push(await addInvoice(house, owner, { name: '酒店', day: `2026-12-${day}`, amount: '100' }))
  }
  // The claims are brought to approved beforehand, so that nothing but the booking itself is
  // raced.
  const claims = await Promise.all(
    invoices.map(async ({ number: invoice_number }) => {
      const item = { category_id: idOf('差旅费'), expense_date: '2026-12-20', amount: '100', invoice_number }
      const { body: claim } = await claimOf(admin, { items: [item] })
      await step(admin, claim, 'submit')
      await step(owner, claim, 'approve', {})
      return claim
    }),
  )
  // The register's batch over the six invoices is sent between the payments, three before it and
  // three after, to give either side a chance of being first.
  const answers = await Promise.all([
    ...claims.slice(0, 3).map((claim) => step(owner, claim, 'reimburse')),
    house.request('POST /api/business-vat-invoices/batch-create-entries', owner, {
      invoice_ids: invoices.map(({ id }) => id),
    }),
    ...claims.slice(3).map((claim) => step(owner, claim, 'reimburse')),
  ])
  // Whoever comes second must still succeed: a payment then settles the debt, and the batch passes
  // over what is booked.
  expect(answers.map(({ status }) => status)).toEqual(Array(7).fill(200))
  const { rows } = await house.superuser.query(
    `select sum(line.debit)::text as cost from journal_entry_lines line join accounts on accounts.id = line.account_id
     where line.workspace_id = $1 and accounts.code = '5602'`,
    [owner.workspaceId],
  )
  // The database holds cents, so six invoices of 100 make 60000; a single one booked twice would
  // make it 70000.
  expect(rows).toEqual([{ cost: '60000' }])
})

it('lets people write on with their own draft, and nobody else', async () => {
  const { owner, admin, idOf, claimOf, step } = await company()
  const { body: draft } = await claimOf(owner)
  // This request replaces the title and the items together, so the three items of the draft shrink
  // to one and the total to 8.00, while the claim number stays.
  const change = (caller: Caller, title: string) =>
    house.request(`PUT /api/expense-claims/${draft.id}`, caller, {
      title,
      items: [{ category_id: idOf('办公费'), expense_date: '2026-12-20', amount: '8' }],
    })
  expect((await change(admin, '别人的')).status).toBe(403)
  expect((await change(owner, '纸张')).body).toMatchObject({
    claim_number: draft.claim_number,
    title: '纸张',
    total_amount: '8.00',
    items: [{ category_name: '办公费' }],
  })
  await step(owner, draft, 'submit')
  // Once submitted, the claim is closed even to its owner.
  expect((await change(owner, '晚了')).status).toBe(409)
})

it('writes over nothing that its owner has saved in another window', async () => {
  const { owner, claimOf } = await company()
  const { body: seen } = await claimOf(owner)
  // Sends the claim as this window first loaded it along in `seen`, which stays the same through
  // the test while the stored claim moves on.
  const change = (more: object) =>
    house.request(`PUT /api/expense-claims/${seen.id}`, owner, { ...seen, ...more, seen })
  const longer = { items: [...seen.items, { ...seen.items[0], amount: '9.00' }] }
  expect((await change(longer)).status).toBe(200)
  // The stored claim no longer matches `seen`, yet the repeat passes, since it asks for what is
  // stored already. A request sent twice does no harm.
  expect((await change(longer)).status, 'the same again').toBe(200)
  // This one wants something else on the basis of the old state, and would drop the added item.
  expect((await change({ title: '北京出差' })).body.message).toContain('已在其他窗口修改')
  const { body: kept } = await house.request(`GET /api/expense-claims/${seen.id}`, owner)
  // The three items and the added one are still there, under the old title.
  expect([kept.title, kept.items.length]).toEqual(['上海出差', 4])
})
