/*
 * Tests parties, links between companies, balance statements and transaction evidence through HTTP
 * requests, with direct queries where a request could not show the result. One house serves all
 * the tests, so each opens companies of its own and none relies on the rows of another. Its clock
 * is shared too: a test that moves it moves it for those that follow. The small helpers send one
 * request each, while linked and mainland prepare whole companies.
 */
import { createHash } from 'node:crypto'
import { expect, it } from 'vitest'
import { bankOf } from '../../testing/bank.ts'
import { bookkeeperOf } from '../../testing/books.ts'
import { type Caller, openHouse } from '../../testing/house.ts'
import { addInvoice } from '../../testing/invoices.ts'

const house = await openHouse()
const { request, owner, upload } = house

const addParty = async (company: Caller, legal_name: string, more: object = {}): Promise<string> => {
  const party = { legal_name, jurisdiction_code: 'HK', relationship_type: '共同控制', ...more }
  const { status, body } = await request('POST /api/related-parties', company, party)
  // The body serves as the message, so a refusal shows its code instead of a bare status.
  expect(status, JSON.stringify(body)).toBe(200)
  return body.id
}
const invite = async (company: Caller, party: string): Promise<string> =>
  (await request(`POST /api/related-parties/${party}/link-invitations`, company, { expires_in_days: 7 })).body
    .invite_token
const accept = (company: Caller, token: string, headers?: Record<string, string>) =>
  request(`POST /api/related-parties/link-invitations/${encodeURIComponent(token)}/accept`, company, {}, headers)
const partiesOf = async (company: Caller) => (await request('GET /api/related-parties', company)).body
/**
 * Currency, amount and fingerprint are untidy on purpose: lower case, a thousands comma and
 * capitals. A later test sends 120000.5 and the fingerprint in small letters, and has to get
 * 'equal'.
 */
const statement = (invitation_id: string, more: object = {}) => ({
  invitation_id,
  statement_period: '2026-11-30',
  currency: 'hkd',
  closing_amount: '120,000.50',
  statement_fingerprint: 'ABCDEF0123456789',
  ...more,
})
const submit = (company: Caller, party: string, body: object) =>
  request(`POST /api/related-parties/${party}/balance-statements`, company, body)

/** Two companies, each with the other among its parties, linked by an invitation of the first. */
async function linked() {
  const [first, second] = [await owner('HK'), await owner('HK')]
  const [inFirst, inSecond] = [await addParty(first, '乙公司'), await addParty(second, '甲公司')]
  // The acceptance names no party, so the link stays open at the second company until its first
  // statement says that it is inSecond. The first company has its party on the link from the
  // invitation on.
  const { body } = await accept(second, await invite(first, inFirst))
  return { first, second, inFirst, inSecond, link: body.link_id as string }
}

it('takes an invitation once, from another company, within seven days', async () => {
  const [first, second, third] = [await owner('HK'), await owner('HK'), await owner('HK')]
  const party = await addParty(first, '乙公司')
  // Inviting the same party again makes this token worthless, which the next refusal shows. Just
  // one invitation per party can wait, as the unique index party_links_invitation demands.
  const replaced = await invite(first, party)
  const token = await invite(first, party)
  expect((await accept(second, replaced)).body.code).toBe('LINK_INVITATION_NOT_FOUND')
  expect((await accept(first, token)).body.code).toBe('LINK_INVITATION_OWN')
  // The part after the dot does not work by itself: put behind the id of another company, it finds
  // nothing.
  expect((await accept(second, `${third.workspaceId}.${token.split('.')[1]}`)).status).toBe(404)
  // Four acceptances race for one token. Which of them wins is open, so the statuses are sorted:
  // one 200, and 410 for the other three. That one succeeds also shows that the refusals above did
  // not use the token up.
  const answers = await Promise.all([second, third, second, third].map((company) => accept(company, token)))
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 410, 410, 410])

  const late = await invite(first, party)
  // Seven days are 604,800,000 ms, just what expires_in_days asked for, so an invitation counts as
  // expired once its full term has passed.
  house.later(7 * 86_400_000)
  const admin = await house.memberOf(second.workspaceId, 'admin')
  expect((await accept(admin, late)).body.code).toBe('LINK_INVITATION_EXPIRED')
  // Put back, since the tests below use the same clock.
  house.later(-7 * 86_400_000)
})

it('keeps the token nowhere, and tells neither company whose the other one is', async () => {
  const [first, second] = [await owner('HK'), await owner('HK')]
  const token = await invite(first, await addParty(first, '乙公司'))
  const [, secret = ''] = token.split('.')
  // The idempotency key makes this a request that may be repeated, so the search below also looks
  // through whatever was kept for it.
  await accept(second, token, { 'idempotency-key': 'accept-once' })
  // Turns each ordinary table of the public schema into XML and joins them into one text. A table
  // added later is searched without a change here.
  const { rows } = await house.superuser.query(`
    select string_agg(query_to_xml(format('select * from %I', relname), false, true, '')::text, '') as content
    from pg_class where relkind = 'r' and relnamespace = 'public'::regnamespace`)
  // Only the part after the dot is looked for, since the workspace id before it is bound to be in
  // many tables.
  expect(rows[0].content).not.toContain(secret)
  // The acceptance is logged at the inviting company as well. That entry names its own party, but
  // neither the user who accepted nor an address, as both belong to the other company.
  const logs = await house.superuser.query(
    `select user_id, address, entity_description as party from audit_logs where workspace_id = $1 and action = 'accept_invitation'`,
    [first.workspaceId],
  )
  expect(logs.rows).toEqual([{ user_id: null, address: '', party: '乙公司' }])
  expect(JSON.stringify(await partiesOf(second))).not.toContain(first.workspaceId)
})

it('compares statements without telling the amount, and remembers whose link it is', async () => {
  const { first, second, inFirst, inSecond, link } = await linked()
  expect((await partiesOf(first)).related_parties).toMatchObject([{ link_id: link }])
  // The same link looks different from each side: the second company has not said whose it is, so
  // its party has none and the link is listed as open.
  expect(await partiesOf(second)).toMatchObject({ related_parties: [{ link_id: null }], open_link_id: link })

  // Nothing from the other side exists yet for this day and currency, so there is nothing to
  // compare with.
  expect((await submit(first, inFirst, statement(link))).body).toEqual({ comparison: 'missing' })
  // 1 against 120,000.50 is 'different', and the answer holds nothing else, which toEqual makes
  // sure of.
  const wrong = await submit(second, inSecond, statement(link, { closing_amount: '1' }))
  expect(wrong.body).toEqual({ comparison: 'different' })
  const right = { closing_amount: '120000.5', statement_fingerprint: 'abcdef0123456789' }
  // A second statement for the same day and currency takes the place of the wrong one, so a
  // mistake can be corrected.
  expect((await submit(second, inSecond, statement(link, right))).body).toEqual({ comparison: 'equal' })
  // Currencies are compared apart: the first company stated HKD, so a statement in USD finds no
  // counterpart.
  expect((await submit(second, inSecond, statement(link, { currency: 'USD' }))).body.comparison).toBe('missing')

  // The statements named inSecond, which settled whose link it is, so it moved from open_link_id
  // to that party. From then on another party cannot be given for it.
  expect(await partiesOf(second)).toMatchObject({ related_parties: [{ link_id: link }], open_link_id: null })
  const another = await addParty(second, '丙公司')
  expect((await submit(second, another, statement(link))).body.code).toBe('PARTY_LINK_OF_ANOTHER')
})

it('lets one of two statements sent at once see the other', async () => {
  const { first, second, inFirst, inSecond, link } = await linked()
  // Nine months, from 2026-01-01 to 2026-09-01, give nine separate races on one link. The fixed
  // zero before the month holds for one digit, so a tenth month would need other padding.
  const months = Array.from({ length: 9 }, (_, month) => ({ statement_period: `2026-0${month + 1}-01` }))
  await Promise.all(
    months.map(async (month) => {
      const both = [submit(first, inFirst, statement(link, month)), submit(second, inSecond, statement(link, month))]
      const outcomes = (await Promise.all(both)).map(({ body }) => body.comparison)
      // Whichever is written first finds nothing and the other finds it, in either order, hence
      // the sorting. Twice 'missing' would mean that neither saw the other, and both companies
      // would go on waiting.
      expect(outcomes.sort()).toEqual(['equal', 'missing'])
    }),
  )
})

it('gives a stranger neither the link nor a way to find the balance by trying', async () => {
  const { first, second, inFirst, inSecond, link } = await linked()
  await submit(first, inFirst, statement(link))
  const stranger = await owner('HK')
  const own = await addParty(stranger, '甲公司')
  // With a party of its own the stranger gets as far as the link, and is told that there is none.
  // With the party of someone else, as in the next line, it gets 404.
  expect((await submit(stranger, own, statement(link))).body.code).toBe('PARTY_LINK_NOT_FOUND')
  expect((await submit(stranger, inFirst, statement(link))).status).toBe(404)
  expect(await partiesOf(stranger)).toMatchObject({ related_parties: [{ id: own }], open_link_id: null })
  // Sent one after another, so that the order of the answers is certain. The amounts 1 to 11 are
  // answered and 12 and 13 get 429, so the balance cannot be found by counting up.
  const tries = []
  for (let amount = 1; amount <= 13; amount++) {
    tries.push((await submit(second, inSecond, statement(link, { closing_amount: String(amount) }))).status)
  }
  expect(tries).toEqual([...Array(11).fill(200), 429, 429])
})

it('brings a new link to the party of the old one, so that both sides go by the same number', async () => {
  const { first, second, inFirst, inSecond, link } = await linked()
  // This statement ties the old link to inSecond. Without it the new link would have no party to
  // follow and would stay open.
  await submit(second, inSecond, statement(link))
  // The newest link is chosen by linked_at, so the second one needs a later time. At equal times
  // the larger id would decide.
  house.later(1000)
  const { body } = await accept(second, await invite(first, inFirst))
  expect(body.link_id).not.toBe(link)
  for (const company of [first, second]) {
    expect(await partiesOf(company)).toMatchObject({ related_parties: [{ link_id: body.link_id }], open_link_id: null })
  }
})

it('keeps several inviters apart by the party that each is said to be, and lets a wrong choice be put right', async () => {
  const [group, first, second] = [await owner('HK'), await owner('HK'), await owner('HK')]
  const [one, two] = [await addParty(group, '甲公司'), await addParty(group, '乙公司')]
  // Each call adds a new party '集团' at the inviter, so the two invitations of first come from
  // different parties there. What they share is the company behind them.
  const inviteFrom = async (company: Caller) => invite(company, await addParty(company, '集团'))
  const acceptAs = async (related_party_id: string, token: string) =>
    (await request(`POST /api/related-parties/link-invitations/${token}/accept`, group, { related_party_id })).body
  const linkOf = async (party: string) =>
    (await partiesOf(group)).related_parties.find(({ id }: { id: string }) => id === party).link_id

  // The wrong choice: first is taken for party two, though it should be one.
  const mistaken = await acceptAs(two, await inviteFrom(first))
  expect(await linkOf(two)).toBe(mistaken.link_id)
  const token = await inviteFrom(second)
  // Party two now stands for first, so second cannot be accepted under the same party. The refusal
  // leaves the token usable, and it is accepted further down.
  expect((await acceptAs(two, token)).code).toBe('RELATED_PARTY_LINKED')
  house.later(1000)
  // Accepting first again, this time as party one, takes it away from party two. Only then can
  // second be accepted as two, so the order of these two lines matters.
  const right = await acceptAs(one, await inviteFrom(first))
  const other = await acceptAs(two, token)
  expect([await linkOf(one), await linkOf(two)]).toEqual([right.link_id, other.link_id])
  expect((await submit(group, one, statement(other.link_id))).body.code).toBe('PARTY_LINK_OF_ANOTHER')
})

/**
 * The review note is left empty here, and the list is later expected to show '待专业复核' in its place.
 */
const addTransaction = async (company: Caller, party: string, more: object = {}): Promise<string> => {
  const transaction = {
    related_party_id: party,
    transaction_category: '管理服务',
    direction: 'outbound',
    accounting_period: '2026-11-30',
    transaction_currency: 'HKD',
    transaction_amount: '88000',
    pricing_basis: { professional_review_note: '' },
    ...more,
  }
  const { status, body } = await request('POST /api/controlled-transactions', company, transaction)
  expect(status, JSON.stringify(body)).toBe(200)
  return body.id
}
/**
 * Tests above that take a link out of linked() hide this helper inside their own body.
 */
const link = (company: Caller, transaction: string, source_type: string, source_id: string) =>
  request(`POST /api/controlled-transactions/${transaction}/evidence`, company, {
    source_type,
    source_id,
    retention_until: '2036-12-31',
  })
/**
 * A company opened without a place has business abroad switched off, and adding a party would be
 * refused. Those opened with 'HK' above need no such switch.
 */
async function mainland() {
  const company = await owner()
  const capability_profile = { cross_border_enabled: true }
  const { status } = await request(`PATCH /api/workspaces/${company.workspaceId}`, company, { capability_profile })
  expect(status).toBe(200)
  return company
}

const listed = async (company: Caller, type: string, q = '') => {
  const query = `source_type=${type}&q=${encodeURIComponent(q)}`
  return (await request(`GET /api/controlled-transactions/evidence-records?${query}`, company)).body.records
}

it('takes as evidence what people call a record by, with the fingerprint that the service has of it', async () => {
  const company = await mainland()
  const transaction = await addTransaction(company, await addParty(company, '香港公司'))
  const entry = await bookkeeperOf(house).book(company, '1002', '3001', '100')
  const { entry_number } = (await request(`GET /api/journal-entries/${entry}`, company)).body
  const invoice = await addInvoice(house, company, { name: '供应商', day: '2026-12-01', amount: '100' })
  const bank = bankOf(house)
  const line = await bank.addLine(company, await bank.openAccount(company), 'debit', '100')
  const file = await upload(company, '合同.txt', '服务合同')
  const draft = { title: '服务合同', partyA: '测试公司', counterpartyName: '香港公司' }
  const asked = { arguments: { draft }, idempotency_key: crypto.randomUUID() }
  // The contract is made the way the agent makes one: the tool returns a plan, and confirming the
  // plan carries it out. The id of the contract is therefore found in the output of the plan.
  const plan = await request('POST /api/agent/tools/apply_contract_upsert/invoke', company, asked)
  const saved = await request(`POST /api/agent/action-plans/${plan.body.action_plan.id}/confirm`, company)
  const signed = await request(`GET /api/contracts/${saved.body.action_plan.output_payload.contract_id}`, company)
  // Each row holds the type, the text a person would enter, the id it has to lead to, and a text
  // that its label shows. For the upload that text is a whole address with a host and a query, and
  // for the bank line it is the plain id.
  for (const [type, text, id, seen] of [
    ['contract_version', 'HT-2026-0001 v1', signed.body.versions[0].id, '香港公司'],
    ['journal_entry', entry_number, entry, entry_number],
    ['vat_invoice', invoice.number, invoice.id, '供应商'],
    ['bank_transaction', line, line, '100.00'],
    ['stored_upload', `http://localhost${file.url}?until=1`, file.fileId, '合同'],
  ]) {
    expect(await listed(company, type, seen)).toEqual([{ id, label: expect.stringContaining(seen) }])
    expect(await listed(company, type, '没有这条')).toEqual([])
    const { body } = await link(company, transaction, type, text)
    expect(body).toMatchObject({ source_id: id, content_sha256: expect.stringMatching(/^[\da-f]{64}$/) })
    // Linked by its text first and by its id now: both lead to the same source, which a
    // transaction takes once.
    expect((await link(company, transaction, type, id)).body.code).toBe('EVIDENCE_LINKED_ALREADY')
  }
  // Its period is ten months before that of the other transaction, and still it has to be listed
  // first, because missing evidence goes before newer periods.
  const empty = await addTransaction(company, (await partiesOf(company)).related_parties[0].id, {
    accounting_period: '2026-01-31',
  })
  const { controlled_transactions: list } = (await request('GET /api/controlled-transactions', company)).body
  expect(list.map(({ id, evidence_status }: Record<string, string>) => [id, evidence_status])).toEqual([
    [empty, 'missing'],
    [transaction, 'linked'],
  ])
  expect(list[1]).toMatchObject({
    transaction_amount: '88000.00',
    pricing_basis: { professional_review_note: '待专业复核' },
  })
  const contract = list[1].evidence_links.find((one: { source_id: string }) => one.source_id === file.fileId)
  // For an uploaded file the fingerprint is the SHA-256 of its content, so anyone holding the file
  // can work it out again.
  expect(contract.content_sha256).toBe(createHash('sha256').update('服务合同').digest('hex'))
})

it('takes no record that the member may not see, nor one of another company', async () => {
  const company = await mainland()
  const transaction = await addTransaction(company, await addParty(company, '香港公司'))
  const entry = await bookkeeperOf(house).book(company, '1002', '3001', '100')
  const file = await upload(company, '合同.txt', '只属于上传的人')
  const officer = await house.memberOf(company.workspaceId, 'tax_specialist')
  // Leaves the role of the officer with two permissions, to attach evidence and to view
  // transactions. The refusals below thus come from the records themselves and not from the route.
  await house.superuser.query(
    `update workspace_roles set permissions = '{related_party:evidence_attach,related_party:transactions_view}'
     where workspace_id = $1 and id = (select role_id from workspace_members where workspace_id = $1 and user_id = $2)`,
    [company.workspaceId, officer.id],
  )
  // A type that the member may not see gives an empty list, not a refusal.
  for (const type of ['journal_entry', 'stored_upload']) expect(await listed(officer, type)).toEqual([])
  // The same code as for a record of another company further down, so the answer does not tell
  // that the entry exists.
  expect((await link(officer, transaction, 'journal_entry', entry)).body.code).toBe('EVIDENCE_NOT_FOUND')
  expect((await link(officer, transaction, 'stored_upload', file.url)).body.code).toBe('EVIDENCE_NOT_FOUND')
  const stranger = await mainland()
  const own = await addTransaction(stranger, await addParty(stranger, '香港公司'))
  expect((await link(stranger, own, 'journal_entry', entry)).body.code).toBe('EVIDENCE_NOT_FOUND')
  expect((await link(stranger, own, 'stored_upload', file.fileId)).body.code).toBe('EVIDENCE_NOT_FOUND')
  // Here the transaction belongs to the other company too, so the request already fails on that.
  expect((await link(stranger, transaction, 'stored_upload', file.url)).status).toBe(404)
})

it('keeps such records only where business abroad is switched on', async () => {
  // One company opened without a place and one in the US, neither with the switch that mainland
  // turns on.
  for (const company of [await owner(), await owner('US')]) {
    const party = { legal_name: '香港公司', jurisdiction_code: 'HK', relationship_type: '共同控制' }
    expect((await request('POST /api/related-parties', company, party)).body.code).toBe('WORKSPACE_CAPABILITY_DISABLED')
  }
})
