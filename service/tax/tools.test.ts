/*
 * Drives the assistant's tax and compliance tools through `invoke` and compares their replies with
 * what the pages' own routes would show. Calculations and queries answer at once, while a tool
 * that writes returns a proposal, which takes effect through `confirm`. Within a test the calls
 * build on each other, as when a transaction needs its party's id or a workpaper moves from one
 * status to the next.
 */
import { expect, it } from 'vitest'
import { assistantOf } from '../testing/assistant.ts'
import { type Caller, openHouse } from '../testing/house.ts'

const house = await openHouse()
const { invoke, confirm } = assistantOf(house)

it('works out taxes as the page does, and keeps nothing of it', async () => {
  const company = await house.owner()
  const address = `/api/workspaces/${company.workspaceId}`
  const december = { start_date: '2025-12-01', end_date: '2025-12-31', total_sales: '120000' }
  const ofSmallOnes = { ...december, taxpayer_type: 'small_scale' }
  // The two refusals come in turn: first the taxpayer type is asked for, and once it is given, the
  // confirmed tax location.
  expect((await invoke(company, 'tax.calculate_vat', december)).error).toBe('请选择纳税人类型')
  expect((await invoke(company, 'tax.calculate_vat', ofSmallOnes)).error).toMatch(/税务所在地/)
  await house.request(`PATCH ${address}`, company, {
    registered_address: '浙江省杭州市西湖区文三路 1 号',
    taxpayer_type: 'small_scale',
  })
  await house.request(`POST ${address}/tax-location/confirm`, company)
  // The same input that was refused at first now works, since the taxpayer type is taken from the
  // company. Sales of 120,000 are above the month's 100,000 limit and are taxed in full: 120,000 ×
  // 1% = 1,200.
  const { text, data } = await invoke(company, 'tax.calculate_vat', december)
  expect(text).toMatch(/^2025-12-01 至 2025-12-31 应纳增值税 ¥1,200.00：.*\n\n依据：.*2023年第19号/)
  expect(data.vat_payable).toBe('1200.00')

  // Export sales are part of total sales, so one yuan above 120,000 is already refused.
  const tooMuch = { ...december, export_sales: '120001' }
  expect((await invoke(company, 'tax.calculate_vat', tooMuch)).error).toMatch(/超过了销售额/)

  // A profit of 100,000 at 5% gives 5,000. Headcount and assets are not given, and the reply must
  // say that it assumed a small company.
  const year = { period: 'annual', period_end_date: '2026-12-31', total_revenue: '100000', total_expenses: '0' }
  expect((await invoke(company, 'tax.calculate_income_tax', year)).text).toMatch(
    /^应纳企业所得税 ¥5,000.00：.*税负 5%。\n\n按小型微利企业计算：未给出从业人数或资产总额/,
  )
  // Both calculations above succeeded, yet the list of saved ones stays empty.
  expect((await house.request('GET /api/tax-calculations', company)).body).toEqual([])
  expect((await invoke(company, 'tax.reference.query', { tax: 'income_tax' })).text).toContain('小型微利')
})

it('tells of the calendar what its pages show, and adds to it', async () => {
  const company = await house.owner()
  await house.request('POST /api/tax-calendar/configs/initialize-defaults', company, {})
  const { text } = await invoke(company, 'tax.compliance_calendar.query', { start_date: '2026-12-01' })
  expect(text).toMatch(/^- 2026-12-\d\d .*：(未完成|已逾期)/)
  const task = { title: '寄合同', due_date: '2026-12-28' }
  await confirm(company, await invoke(company, 'compliance.events.create', task))
  // With the same day as start and end, the task of that day is still found, so both ends are
  // inclusive.
  const all = await invoke(company, 'compliance.calendar.query', { start_date: '2026-12-28', end_date: '2026-12-28' })
  expect(all.text).toBe('- 2026-12-28 寄合同（自定义）：未完成')
  // A custom task stays with the person who made it: even an admin of the same company does not
  // see it.
  const colleague = await house.memberOf(company.workspaceId, 'admin')
  const others = await invoke(colleague, 'compliance.calendar.query', { start_date: '2026-12-28' })
  expect(others.text).not.toContain('寄合同')
})

it('lets nobody review what they have written themselves', async () => {
  const company = await house.owner('HK')
  const colleague = await house.memberOf(company.workspaceId, 'admin')
  // Proposes and confirms in one go. It gives back the error text if the proposal is refused, else
  // the output of the confirmed action, so callers match a string for refusals and read fields for
  // successes.
  const write = async (caller: Caller, tool: string, given: object) => {
    const answer = await invoke(caller, tool, given)
    return answer.error ?? (await confirm(caller, answer)).output_payload
  }
  const party = { legal_name: '深圳甲公司', jurisdiction_code: 'CN', relationship_type: '共同控制' }
  const { id: related_party_id } = await write(company, 'related_parties.create', party)
  const { id: transaction_id } = await write(company, 'controlled_transactions.create', {
    related_party_id,
    transaction_category: '管理服务',
    direction: 'outbound',
    accounting_period: '2026-11-30',
    transaction_currency: 'HKD',
    transaction_amount: '100',
    pricing_basis: { professional_review_note: '' },
  })
  expect(await write(company, 'controlled_transactions.review', { transaction_id })).toMatch(/登记人不能复核/)
  const proposed = await invoke(colleague, 'controlled_transactions.review', { transaction_id })
  // The missing evidence is a warning in the preview and no obstacle: the review is confirmed, and
  // the query then shows both facts side by side.
  expect(proposed.action_plan.preview_payload.warnings).toEqual(['这笔交易还没有关联证据'])
  await confirm(colleague, proposed)
  expect((await invoke(company, 'controlled_transactions.query', {})).text).toBe(
    '- 2026-11-30 管理服务，HKD 100.00：缺少证据，专业复核完成',
  )

  const { id: workpaper_id } = await write(company, 'hk_workpapers.create', {
    year_of_assessment: '2025-26',
    accounts_period_end: '2026-03-31',
    profit_before_tax_hkd: '1,000',
    tax_adjustments_hkd: '0',
    assessable_profits_or_adjusted_loss_hkd: '1000',
    loss_brought_forward_hkd: '0',
    two_tier_election: 'not_elected',
  })
  // This year lies too far from a period that ends on 2026-03-31. The refused change is not kept,
  // as the query at the end still shows 2025-26.
  const changes = { year_of_assessment: '2020-21' }
  expect(await write(company, 'hk_workpapers.update', { workpaper_id, changes })).toMatch(/相差过大/)
  // This makes the colleague the last to have changed the workpaper, which frees its creator to
  // review it.
  await write(colleague, 'hk_workpapers.update', { workpaper_id, changes: { loss_brought_forward_hkd: '1' } })
  expect(await write(company, 'hk_workpapers.review', { workpaper_id })).toEqual({ status: 'under_review' })
  // The same change now fails for another reason: the status is looked at before the years are
  // compared.
  expect(await write(company, 'hk_workpapers.update', { workpaper_id, changes })).toMatch(/已进入复核/)
  // Whoever has changed it last counts as its maker.
  expect(await write(colleague, 'hk_workpapers.review', { workpaper_id })).toMatch(/最后编制或修改底稿的人不能/)
  // Reviewing goes by steps: the first call led to "under_review", and this second one leads to
  // "ready_for_signer".
  expect(await write(company, 'hk_workpapers.review', { workpaper_id })).toEqual({ status: 'ready_for_signer' })
  expect((await invoke(company, 'hk_workpapers.query', {})).text).toBe(
    '- 2025-26 年度，账目期末 2026-03-31：待授权签署，还缺少审计财务报表、税项计算表',
  )
})
