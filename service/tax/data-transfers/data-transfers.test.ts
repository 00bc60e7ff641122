/*
 * Exercises the cross-border transfer endpoints through requests to a test house. The first test
 * takes one transfer from draft through review and approval to export, trying the wrong person or
 * the wrong moment before each right one, and then checks that another company reaches neither the
 * transfer nor its evidence. The second covers what registration refuses. Both start from the same
 * valid draft and create their own companies, so they share the house but no records.
 */
import { createHash } from 'node:crypto'
import { expect, it } from 'vitest'
import type { TransactionEvidence } from '#domain/tax/related-parties/api.ts'
import { type Caller, openHouse } from '../../testing/house.ts'

const house = await openHouse()
const { request } = house
const path = '/api/cross-border-data-transfers'
const draft = {
  origin_jurisdiction: 'HK',
  destination_jurisdiction: 'CN',
  recipient_name: '杭州禾木',
  purpose: '合并报表',
  data_categories: ['contract_metadata'],
  legal_basis_reference: 'SCC-2026-01',
  minimization_note: '仅含编号',
}
const step = (name: string, company: Caller, id: string, body: object = {}) =>
  request(`POST ${path}/${id}/${name}`, company, body)
/**
 * Looks at the first transfer in the list, which suffices because each company asked about here
 * has registered just one.
 */
const rightsOf = async (company: Caller) => {
  const [{ status, can_review, can_approve }] = (await request(`GET ${path}`, company)).body.data_transfers
  return [status, can_review, can_approve]
}

it('is approved only by who neither registered nor reviewed it, and then exported into the log', async () => {
  const creator = await house.owner('HK')
  // Three different people are needed: the owner registers, one admin reviews and the other
  // approves.
  const [reviewer, approver] = [
    await house.memberOf(creator.workspaceId, 'admin'),
    await house.memberOf(creator.workspaceId, 'admin'),
  ]
  const { id } = (await request(`POST ${path}`, creator, draft)).body
  expect(await rightsOf(creator)).toEqual(['draft', true, false])
  // The approver is the right person but comes too early. The status is checked before
  // independence, hence this code.
  expect((await step('approve', approver, id)).body.code).toBe('CHANGED_MEANWHILE')
  // Three reviews at once by the same admin: the update requires the status to be draft still, so
  // one succeeds and two get 409. Sorting makes the outcome independent of which one wins.
  const reviews = await Promise.all([reviewer, reviewer, reviewer].map((member) => step('review', member, id)))
  expect(reviews.map(({ status }) => status).sort()).toEqual([200, 409, 409])

  // Neither the one who registered nor the one who reviewed may approve. can_review is false for
  // both as well, since the transfer is no longer a draft.
  for (const member of [creator, reviewer]) {
    expect(await rightsOf(member)).toEqual(['reviewed', false, false])
    expect((await step('approve', member, id)).body.code).toBe('APPROVAL_NOT_INDEPENDENT')
  }
  const exported = { export_purpose: '年度审阅', export_destination: '审计师', evidence_link_ids: [] }
  // No evidence is requested, so the missing approval is the only reason left for a refusal.
  expect((await step('export', approver, id, exported)).body.code).toBe('TRANSFER_NOT_APPROVED')
  expect(await rightsOf(approver)).toEqual(['reviewed', false, true])
  expect((await step('approve', approver, id)).body).toEqual({ status: 'approved' })

  const evidence = await twoLinksIn(creator)
  // The ids are sent newest first, the order in which the index is expected to list them.
  const { body } = await step('export', approver, id, { ...exported, evidence_link_ids: evidence.map(({ id }) => id) })
  const log = (await request('GET /api/audit-logs?action=export', creator)).body
  // Earlier attempts to export were refused, so the entry is picked by its success and not by its
  // place.
  const { index, index_sha256 } = log.find(({ status }: { status: string }) => status === 'success').new_values
  expect(index.slice(-2)).toEqual(evidence.map((link) => expect.stringContaining(link.content_sha256)))
  // Works the fingerprint out from the logged lines alone, which proves that the log suffices to
  // check it later.
  expect(index_sha256).toBe(createHash('sha256').update(index.join('\n')).digest('hex'))
  expect(body).toEqual({ index_sha256 })

  const stranger = await house.owner('HK')
  // To another company the transfer doesn't exist, so the answer is 404 and not a lack of
  // permission.
  expect((await step('export', stranger, id, exported)).status).toBe(404)
  // The other company needs an approved transfer of its own, because the export checks the status
  // before it looks for evidence. Its owner may review the own draft, but approval takes a second
  // person.
  const { id: own } = (await request(`POST ${path}`, stranger, draft)).body
  await step('review', stranger, own)
  const other = await house.memberOf(stranger.workspaceId, 'admin')
  await step('approve', other, own)
  const foreign = await step('export', other, own, { ...exported, evidence_link_ids: evidence.map(({ id }) => id) })
  expect(foreign.body.code).toBe('EVIDENCE_NOT_FOUND')
})

/** Two files that stand as evidence, the newer one first. */
async function twoLinksIn(company: Caller): Promise<TransactionEvidence[]> {
  const party = { legal_name: '杭州禾木', jurisdiction_code: 'CN', relationship_type: '共同控制' }
  // Evidence hangs on a controlled transaction, which in turn needs a related party, so both are
  // created first.
  const transaction = {
    related_party_id: (await request('POST /api/related-parties', company, party)).body.id,
    transaction_category: '管理服务',
    direction: 'inbound',
    accounting_period: '2026-11-30',
    transaction_currency: 'HKD',
    transaction_amount: '100',
    pricing_basis: { professional_review_note: '' },
  }
  const { id } = (await request('POST /api/controlled-transactions', company, transaction)).body
  const links: TransactionEvidence[] = []
  // One after the other, so that their age is certain; unshift puts the later one in front. The
  // differing contents give differing fingerprints, which lets the first test notice a wrong
  // order.
  for (const content of ['一', '二']) {
    const { url } = await house.upload(company, 'a.txt', content)
    const source = { source_type: 'stored_upload', source_id: url, retention_until: '2034-01-01' }
    links.unshift((await request(`POST /api/controlled-transactions/${id}/evidence`, company, source)).body)
  }
  return links
}

it('registers only what leaves the company’s own jurisdiction', async () => {
  const company = await house.owner('HK')
  // Changes one field of a valid draft at a time, so each 422 can be traced to that field.
  const send = async (change: object) => (await request(`POST ${path}`, company, { ...draft, ...change })).status
  expect(await send({ destination_jurisdiction: 'HK' })).toBe(422)
  expect(await send({ origin_jurisdiction: 'MO' })).toBe(422)
  expect(await send({ data_categories: [] })).toBe(422)
})
