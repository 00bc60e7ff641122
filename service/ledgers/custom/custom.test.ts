/*
 * Tests custom ledgers through requests to one running house, as a client would use them. The
 * first test posts vouchers and previews a template over them, which saves nothing; the second
 * proposes, confirms and changes a ledger and then looks at it as other members and as an
 * outsider. Both share the same house and owner, and the second counts on finding no saved ledger
 * at its start.
 */
import { expect, it } from 'vitest'
import { type Caller, openHouse, voucherOf } from '../../testing/house.ts'

const house = await openHouse()
const owner = await house.owner()

/**
 * Each line is an account code, its debit and its credit. The steps are awaited one by one because
 * each builds on the state that the one before has left.
 */
const post = async (lines: [string, string, string][], date: string) => {
  const { body } = await house.request('POST /api/journal-entries', owner, await voucherOf(house, owner, lines, date))
  for (const step of ['submit-review', 'approve', 'post'])
    await house.request(`POST /api/journal-entries/${body.id}/${step}`, owner)
}

const templateOf = async (id: string) =>
  (await house.request('GET /api/custom-ledger-views/catalog/definitions', owner)).body.templates.find(
    (template: { id: string }) => template.id === id,
  ).definition
const listed = async (caller: Caller = owner) =>
  (await house.request('GET /api/custom-ledger-views', caller)).body.views

/**
 * Gives back the body alone, which holds either an action_plan to confirm or an error to match.
 */
const propose = async (proposal: object, caller: Caller = owner) =>
  (
    await house.request('POST /api/agent/tools/propose_custom_ledger_view/invoke', caller, {
      arguments: { sharingScope: 'private', ...proposal },
    })
  ).body
/**
 * Confirms as the owner, so a colleague's plan needs a request of its own.
 */
const confirm = ({ action_plan: { id } }: { action_plan: { id: string } }) =>
  house.request(`POST /api/agent/action-plans/${id}/confirm`, owner)

it('shows what a template stands for over the posted books', async () => {
  await post(
    [
      ['1002', '1130', ''],
      ['5001', '', '1000'],
      ['2221', '', '130'],
    ],
    '2026-11-02',
  )
  await post(
    [
      ['5602', '300.5', ''],
      ['1002', '', '300.5'],
    ],
    '2026-12-05',
  )
  // The bank account holds 1130 - 300.50 = 829.50. The monthly average spreads the expense of
  // 300.50 over the twelve months of the template's period, which gives 25.04. The five matched
  // rows are the three and two voucher lines, and two of them stand on the bank account.
  const view = await templateOf('cashflow_stability')
  const { body } = await house.request('POST /api/custom-ledger-views/preview', owner, { view })
  expect(body).toMatchObject({
    view: { name: '现金流稳定性' },
    metrics: [
      { id: 'cash_balance', label: '现金余额', value: '829.50', formattedValue: '¥829.50' },
      { id: 'expense', label: '费用支出（月均）', formattedValue: '¥25.04' },
      { id: 'receivable', value: '0.00' },
      { id: 'payable', value: '0.00' },
    ],
    rows: [{ account_code: '1002', account_name: '银行存款', balance: '¥829.50' }],
    gaps: [],
    sourceCoverage: [
      { source: 'general_ledger', label: '总账', supported: true, matchedRows: 5 },
      { source: 'bank_journal', label: '银行流水', supported: true, matchedRows: 2 },
    ],
  })
})

it('saves each change as the next version, once it is confirmed, and none over a version that its editor has not seen', async () => {
  const definition = await templateOf('strategic_operations')
  // The line break and the outer spaces in the name are there to show that it is saved as one
  // trimmed line.
  const proposed = await propose({ operation: 'create', name: ' 经营\n月报 ', definition })
  expect(proposed.action_plan.preview_payload.summary).toContain(
    '新建个性账本\n名称：经营 月报\n数据期间：2026-01-01 至 2026-12-31',
  )
  // A proposal alone saves nothing.
  expect(await listed()).toEqual([])
  const { viewId } = (await confirm(proposed)).body.action_plan.output_payload
  expect(await listed()).toEqual([
    { id: viewId, name: '经营 月报', latest_version: 1, latest_status: 'published', latest_definition: definition },
  ])

  const change = { operation: 'update', viewId, expectedVersion: 1, name: '月报', definition }
  const colleague = await house.memberOf(owner.workspaceId, 'admin')
  // Both proposals are made while version 1 is the latest, so neither is refused yet.
  const [own, theirs] = [await propose(change), await propose({ ...change, name: '另一份' }, colleague)]
  const confirmed = await Promise.all([
    confirm(own),
    house.request(`POST /api/agent/action-plans/${theirs.action_plan.id}/confirm`, colleague),
  ])
  // Either of the two may win, hence the sorting; the other must get a conflict.
  expect(confirmed.map(({ status }) => status).sort()).toEqual([200, 409])
  expect((await propose(change)).error).toMatch(/已被保存为第 2 版，您编辑的是第 1 版/)
  const versions = await house.request(`GET /api/custom-ledger-views/${viewId}/versions`, owner)
  // The refused save has left no version behind.
  expect(versions.body.versions.map(({ version }: { version: number }) => version)).toEqual([2, 1])

  const stranger = await house.owner()
  expect(await listed(stranger)).toEqual([])
  expect((await house.request(`GET /api/custom-ledger-views/${viewId}`, stranger)).status).toBe(404)
  // Version 2 is the latest, so this refusal can only come from the ledger being out of the
  // stranger's reach.
  expect((await propose({ ...change, expectedVersion: 2 }, stranger)).error).toMatch(/个性账本不存在/)
  const viewer = await house.memberOf(owner.workspaceId, 'viewer')
  expect(await listed(viewer)).toHaveLength(1)
  // The change still names the outdated version 1, yet the answer is about the permission, which
  // is therefore checked first.
  expect((await propose(change, viewer)).error).toMatch(/没有该操作的权限/)
})
