/*
 * Drives the whole page as a member would, against a served set of answers, and checks both what
 * appears and which requests went out. Every test goes through open, which joins the standard
 * lists with the test's own answers and returns the record of sent requests. That record grows
 * while the page works, so it is read after the actions it should reflect.
 */
import { screen, within } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import RelatedPartyCompliancePage from './related-party-compliance-page.tsx'

/**
 * A null link_id stands for a party without mutual recognition; the tests need one of each.
 */
const party = (id: string, legal_name: string, link_id: string | null) => ({
  id,
  legal_name,
  link_id,
  jurisdiction_code: 'HK',
  relationship_type: '共同控制',
  status: 'active',
})
const [first, second] = ['019b76f6-1f40-740f-b0ba-000000000001', '019b76f6-1f40-740f-b0ba-000000000002']
/**
 * Used twice: the first id is also the link of the first party, and both are the ids of the
 * evidence attached to transaction 6.
 */
const links = ['019b76f6-1f40-740f-b0ba-00000000000a', '019b76f6-1f40-740f-b0ba-00000000000b'] as const
const evidence = links.map((id) => ({
  id,
  source_type: 'vat_invoice',
  retention_until: '2036-12-31',
  content_sha256: `${id} hash`,
}))
/**
 * Only transaction 6 has evidence, and it has two pieces, enough to test their order on export.
 * Six transactions are one more than the table shows.
 */
const transaction = (id: number) => ({
  id: String(id),
  related_party_id: first,
  transaction_category: `服务${id}`,
  transaction_currency: 'HKD',
  transaction_amount: '88000.00',
  accounting_period: '2026-11-30',
  evidence_status: id === 6 ? 'linked' : 'missing',
  professional_review_status: 'draft',
  evidence_links: id === 6 ? evidence : [],
})
const approved = { id: 't1', recipient_name: '审计师', status: 'approved', can_review: false, can_approve: false }

/**
 * Enough for the page to load in full; a test replaces an answer by giving the same method and
 * path.
 */
const lists = {
  'GET /api/related-parties': () =>
    json({
      related_parties: [party(first, '香港公司', links[0]), party(second, '澳门公司', null)],
      open_link_id: null,
    }),
  'GET /api/controlled-transactions': () => json({ controlled_transactions: [1, 2, 3, 4, 5, 6].map(transaction) }),
  'GET /api/cross-border-data-transfers': () => json({ data_transfers: [approved] }),
}
/**
 * All three lists may be read with these, so a list that stays away in a test has another cause
 * than a missing right.
 */
const viewer = ['related_party:view', 'related_party:transactions_view', 'crossborder:view']

function open(permissions: string[], answers: Parameters<typeof serve>[0] = {}, jurisdiction = 'HK') {
  // The test's own answers are spread last and so win over the standard ones.
  const sent = serve({ ...lists, ...answers })
  const company = { jurisdiction_profile: { jurisdiction, functional_currency: 'HKD' }, capability_profile: {} }
  const page = (
    <>
      <RelatedPartyCompliancePage />
      <Toaster />
    </>
  )
  return { ...openScreen(page, permissions, { company }), sent }
}

it.each([
  ['CN', '当前内地工作区尚未启用跨境业务'],
  ['US', '本页不适用于当前公司'],
])('asks for nothing in %s, where business abroad is off or no matter of this page', (jurisdiction, notice) => {
  // The viewer may read everything, so it is the jurisdiction alone that keeps the requests from
  // being sent.
  const { sent } = open(viewer, {}, jurisdiction)
  expect(screen.getByText(notice)).toBeTruthy()
  expect(sent).toEqual([])
})

it('shows five transactions, and keeps the lists that came when another one fails', async () => {
  open(viewer, { 'GET /api/cross-border-data-transfers': () => json({}, 404) })
  const table = await screen.findByRole('table', { name: '受控交易' })
  // The header and five transactions make six rows, though six transactions were served.
  expect(within(table).getAllByRole('row')).toHaveLength(6)
  expect(await screen.findByRole('alert', { name: /^加载失败/ })).toBeTruthy()
})

it('says what a member may not see, and asks for none of it', () => {
  // The right to manage doesn't include the right to view, so none of the lists may be asked for.
  const { sent } = open(['related_party:manage'])
  expect(screen.getByText('没有查看关联方档案的权限。')).toBeTruthy()
  expect(screen.getByText('没有查看跨境传输台账的权限。')).toBeTruthy()
  expect(screen.getByRole('button', { name: '登记受控交易' })).toHaveProperty('disabled', true)
  expect(sent).toEqual([])
})

it('fills in the number of the chosen party’s link, and tells how the statements compare', async () => {
  // Bears the first party's id, so the last check also proves that the statement goes to the party
  // chosen last.
  const path = `POST /api/related-parties/${first}/balance-statements`
  const { user, sent } = open([...viewer, 'related_party:balance_submit'], {
    [path]: () => json({ comparison: 'different' }),
  })
  // The parties must have come before the dialog is used, because choose takes its option at once
  // and doesn't wait for it.
  await screen.findByRole('table', { name: '关联方' })
  await user.click(screen.getByRole('button', { name: '提交对账摘要' }))
  const choose = async (name: string) => {
    await user.click(screen.getByRole('combobox', { name: /当前主体关联方/ }))
    await user.click(screen.getByRole('option', { name }))
  }
  // A function, so that each check reads the field as it stands then.
  const number = () => screen.getByLabelText<HTMLInputElement>(/关联邀请编号/).value
  await choose('香港公司')
  expect(number()).toBe(links[0])
  await choose('澳门公司')
  // A party without a link must clear the number; the first party's would otherwise be sent for
  // the second.
  expect(number()).toBe('')
  await choose('香港公司')
  await user.type(screen.getByLabelText(/^报表日/), '2026-11-30')
  await user.type(screen.getByLabelText(/期末余额/), '120000')
  await user.type(screen.getByLabelText(/摘要指纹/), 'abcdef0123456789')
  await user.click(screen.getByRole('button', { name: '提交并比较' }))
  expect(await screen.findByText('对账不一致')).toBeTruthy()
  expect(pathsOf(sent)).toContain(path)
})

it('takes as evidence what is chosen from a list, of the kind that is chosen', async () => {
  // Only a request for invoices gets a record, so the option can't appear unless the list follows
  // the chosen type.
  const { user, sent } = open([...viewer, 'related_party:evidence_attach'], {
    'GET /api/controlled-transactions/evidence-records': ({ path }) =>
      json({ records: path.includes('vat_invoice') ? [{ id: first, label: '2652001 · 供应商' }] : [] }),
    'POST /api/controlled-transactions/1/evidence': () => json({}),
  })
  // The first of these buttons belongs to transaction 1, the one whose evidence path is served
  // above.
  await user.click((await screen.findAllByRole('button', { name: /^关联证据/ }))[0] as HTMLElement)
  await user.click(screen.getByRole('combobox', { name: /^证据类型/ }))
  await user.click(await screen.findByRole('option', { name: '发票' }))
  await user.click(screen.getByRole('combobox', { name: /^记录/ }))
  await user.click(await screen.findByRole('option', { name: '2652001 · 供应商' }))
  await user.type(screen.getByLabelText(/^留存至/), '2036-12-31')
  await user.click(screen.getByRole('button', { name: '关联并冻结摘要' }))
  await vi.waitFor(() =>
    expect(sent.find(({ method }) => method === 'POST')?.body).toEqual({
      source_type: 'vat_invoice',
      source_id: first,
      retention_until: '2036-12-31',
    }),
  )
})

it('exports evidence in the order in which it was ticked, and begins afresh after a cancelled export', async () => {
  const { user, sent } = open([...viewer, 'crossborder:export'], {
    'POST /api/cross-border-data-transfers/t1/export': () => json({ index_sha256: 'x' }),
  })
  const begin = async () => user.click(await screen.findByRole('button', { name: '导出证据索引' }))
  const tick = async (place: number) => user.click(screen.getAllByRole('checkbox')[place] as HTMLElement)
  await begin()
  // This tick must be gone after the cancelled export. Were it kept, the ticks below would leave
  // only the second piece chosen.
  await tick(0)
  await user.click(screen.getByRole('button', { name: '取消' }))
  await user.click(await screen.findByRole('button', { name: '放弃更改' }))
  await begin()
  // Starting from nothing, the choice goes from the first, to first and second, to second alone,
  // to second and first. The piece ticked again moves to the end, which is the order expected in
  // the request.
  for (const place of [0, 1, 0, 0]) await tick(place)
  await user.type(screen.getByLabelText(/导出目的/), '年度审阅')
  await user.type(screen.getByLabelText(/接收方/), '审计师')
  await user.click(screen.getByRole('button', { name: '生成索引' }))
  // The dialog closes after the export has gone through, so the request is on record by then.
  await vi.waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  expect(sent.find(({ method }) => method === 'POST')?.body).toMatchObject({ evidence_link_ids: [links[1], links[0]] })
})
