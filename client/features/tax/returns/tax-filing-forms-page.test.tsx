/*
 * Runs the page of tax returns against a fake service and checks both what is shown and what is
 * sent. The helper open sets the clock, serves a default answer for the usual reads and takes
 * further or other answers from the test; its writes lists the calls that are not GET, in order.
 * Several answers look at a variable when they are called, which lets a test turn a failing
 * service into a working one, or slip in a colleague's change, while the dialog is open.
 */
import { screen, within } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { refresh } from '#client/core/cache/client.ts'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import TaxFilingFormsPage from './tax-filing-forms-page.tsx'

/**
 * The figures fit together: 1300.00 of output tax less 100.00 of input tax leaves 1200.00 due. The
 * book figure of 90.00 marks input_vat_total as corrected, and the period ends a week after the
 * day that open sets.
 */
const draft = {
  id: 'f1',
  form_type: 'vat_general',
  fiscal_year: 2026,
  period_type: 'monthly',
  period_number: 12,
  status: 'draft',
  form_data: {
    taxpayer_name: '杭州禾木',
    filing_period: '2026-12-01 至 2026-12-31',
    tax_rate: null,
    is_small_micro: false,
    output_vat_13: '1300.00',
    input_vat_total: '100.00',
    tax_due: '1200.00',
    paid_for_earlier: '70.00',
  },
  book_figures: { input_vat_total: '90.00' },
  rule: null,
  unconfirmed: [],
  created_at: '2026-12-24T02:00:00Z',
  updated_at: '2026-12-24T02:00:00Z',
}
/**
 * With this, none of the three parts about deals appears, so tests on other matters don't meet
 * their buttons and selects.
 */
const nothingOpen = { questions: [], answered: [], untaxed: { count: 0, total: '0.00', vouchers: [], invoices: [] } }
/**
 * Enough to generate, save and confirm. With tax:view alone the page is only for reading.
 */
const accountant = ['tax:view', 'tax:manage']

/**
 * The answers of a test are spread last, so they replace a default for the same route.
 */
function open(answers: Parameters<typeof serve>[0], permissions = accountant) {
  // Makes December 2026 the present month, which the last test relies on when it expects 12月.
  vi.setSystemTime('2026-12-24T04:00:00Z')
  const sent = serve({
    'GET /api/tax-filing-forms': () => json([draft]),
    'GET /api/tax-filing-forms/types': () => json({ types: ['vat_general', 'cit_quarterly'] }),
    'GET /api/tax-filing-forms/f1/deals': () => json(nothingOpen),
    ...answers,
  })
  const company = { taxpayer_type: 'general', jurisdiction_profile: { jurisdiction: 'CN' } }
  // A function and not a list, since sent grows with every call and a test may look more than
  // once.
  const writes = () =>
    sent.filter(({ method }) => method !== 'GET').map(({ method, path, body }) => [method, path, body])
  return { ...openScreen(<TaxFilingFormsPage />, permissions, { company }), writes }
}

// The service answers with the December VAT draft although a quarter was asked for. That is enough
// here: the request is checked for the chosen period, and the dialog for showing whatever came
// back.
it('generates the return of the chosen period and opens it', async () => {
  const { user, writes } = open({
    'GET /api/tax-filing-forms': () => json([]),
    'POST /api/tax-filing-forms/generate': () => json(draft),
  })
  await screen.findByRole('status', { name: '暂无申报表记录' })
  await user.click(screen.getByRole('combobox', { name: '申报表类型' }))
  await user.click(screen.getByRole('option', { name: /季度预缴/ }))
  await user.click(screen.getByRole('combobox', { name: '申报期间' }))
  await user.click(screen.getByRole('option', { name: '第3季度' }))
  await user.click(screen.getByRole('button', { name: '自动生成' }))
  const dialog = within(await screen.findByRole('dialog'))
  expect(dialog.getByRole('textbox', { name: '销项税额(13%)' })).toHaveProperty('value', '1300.00')
  // From book_figures, next to the corrected line, whose own figure is 100.00.
  expect(dialog.getByText('账簿 ¥90.00')).toBeTruthy()
  // The 70.00 is paid_for_earlier, a figure above zero that makes the form doubt one of its lines.
  expect(dialog.getByText(/^其中 ¥70.00 与以前期间申报表的应补税额相同/)).toBeTruthy()
  // The third quarter goes out as number 3, and the type of return tells that it is a quarter.
  expect(writes()).toEqual([
    ['POST', '/api/tax-filing-forms/generate', { form_type: 'cit_quarterly', fiscal_year: 2026, period_number: 3 }],
  ])
})

// Presses confirm twice. The first time the save is refused and no confirmation may follow; the
// second time both go through.
it('saves what was corrected before it confirms, and confirms nothing when that fails', async () => {
  let isFailing = true
  // What the service makes of the correction: 1300.00 less 50.00 leaves 1250.00 due.
  const saved = { ...draft, form_data: { ...draft.form_data, input_vat_total: '50.00', tax_due: '1250.00' } }
  // A later return that was confirmed earlier, so confirming December must bring the note that the
  // two no longer fit.
  const outdates = { form_type: 'vat_general', fiscal_year: 2027, period_type: 'monthly', period_number: 1 }
  const { user, writes } = open({
    'PUT /api/tax-filing-forms/f1': () =>
      isFailing ? json({ code: 'CONFLICT', message: '已更改' }, 409) : json(saved),
    'PUT /api/tax-filing-forms/f1/confirm': () => json({ ...saved, status: 'confirmed', outdates }),
  })
  await user.click(await screen.findByRole('button', { name: '查看' }))
  const dialog = within(screen.getByRole('dialog'))
  // There is nothing to save until something is typed.
  expect(dialog.queryByRole('button', { name: '保存修改' })).toBeNull()
  const input = dialog.getByRole('textbox', { name: '进项税额合计' })
  await user.clear(input)
  // Enter moves to the next open line and does not save or confirm.
  await user.type(input, '50{Enter}')
  expect(document.activeElement?.getAttribute('aria-label')).toBe('进项税额转出')
  await user.click(dialog.getByRole('button', { name: '确认申报表' }))
  // The button is enabled again once the save has ended. Without this wait, the missing
  // confirmation below would prove nothing, as it might still be on its way.
  await vi.waitFor(() => expect(dialog.getByRole('button', { name: '确认申报表' })).toHaveProperty('disabled', false))
  // Just the touched line is sent, written out from 50 to 50.00, with the figures that the person
  // had before them.
  const body = { form_data: { input_vat_total: '50.00' }, seen: draft.form_data }
  const correction = ['PUT', '/api/tax-filing-forms/f1', body]
  expect(writes()).toEqual([correction])
  // A refused save keeps what was typed, so the second attempt needs no new input.
  expect(input).toHaveProperty('value', '50.00')
  isFailing = false
  await user.click(dialog.getByRole('button', { name: '确认申报表' }))
  await dialog.findByText('已确认')
  expect(dialog.getByText(/^2027年 第1月.*不再衔接/)).toBeTruthy()
  // The refused save, the same save again, and then the confirmation, which has no body.
  expect(writes()).toMatchObject([correction, correction, ['PUT', expect.stringMatching(/f1.confirm/), undefined]])
  // Once confirmed, the inputs give way to buttons that copy the amounts.
  expect(dialog.queryByRole('textbox')).toBeNull()
  expect(dialog.getByRole('button', { name: '复制进项税额合计 50.00' })).toBeTruthy()
})

it('goes on with what a colleague has corrected meanwhile, and keeps what was typed', async () => {
  // Changes one line that is being typed in here and one that is not, since the two must behave
  // differently.
  const theirs = { ...draft.form_data, input_vat_total: '60.00', output_vat_13: '1500.00' }
  // The answer reads this array at each call, so replacing its element changes what the next
  // refresh brings.
  const stored = [draft]
  const { user } = open({ 'GET /api/tax-filing-forms': () => json(stored) })
  await user.click(await screen.findByRole('button', { name: '查看' }))
  const dialog = within(screen.getByRole('dialog'))
  const input = dialog.getByRole('textbox', { name: '进项税额合计' })
  await user.clear(input)
  await user.type(input, '50')
  stored[0] = { ...draft, form_data: theirs, updated_at: '2026-12-24T03:00:00Z' }
  await refresh(['tax_filing_forms'])
  // The line that is being typed in keeps its text and tells the colleague's figure beside it.
  await dialog.findByText('其他人已保存的内容：60.00')
  expect(input).toHaveProperty('value', '50')
  // A line that nobody touches here simply takes the new figure.
  expect(dialog.getByRole('textbox', { name: '销项税额(13%)' })).toHaveProperty('value', '1,500.00')
})

// The service refuses to confirm an outdated return. The page then generates it anew and shows the
// new figures instead of confirming them unseen.
it('shows what has changed since before anybody confirms it', async () => {
  const outdated = { code: 'TAX_FILING_FORM_OUTDATED', message: '有变化' }
  const { user, writes } = open({
    'PUT /api/tax-filing-forms/f1/confirm': () => json(outdated, 409),
    'POST /api/tax-filing-forms/generate': () =>
      json({ ...draft, form_data: { ...draft.form_data, tax_due: '1300.00' } }),
  })
  await user.click(await screen.findByRole('button', { name: '查看' }))
  const dialog = within(screen.getByRole('dialog'))
  await user.click(dialog.getByRole('button', { name: '确认申报表' }))
  await dialog.findByText('¥1,300.00')
  // The refused confirmation and one generation. A third call would mean that it had confirmed by
  // itself.
  expect(writes()).toHaveLength(2)
})

// Covers the three ways to answer: taking the proposal, saying that nothing is booked yet, and
// naming several vouchers for one invoice.
it('asks which vouchers book the invoices that it counts on a guess', async () => {
  const paper = (id: string, number: string) => ({
    id,
    number,
    day: '2026-12-03',
    about: '杭州茶庄',
    amount: '1130.00',
  })
  // A voucher for a part of the invoice's amount.
  const part = (id: string, amount: string) => ({ ...paper(id, `记-${id}`), amount })
  const question = {
    invoice: paper('i1', '26110001'),
    booked: [],
    vouchers: [paper('v1', '记-1'), paper('v2', '记-2')],
    proposed: ['v1'],
  }
  // Without a proposal the question stays open until somebody picks.
  const other = { ...question, invoice: paper('i2', '26110002'), proposed: [] }
  const parts = [part('v3', '600.00'), part('v4', '300.00'), part('v5', '50.00')]
  // Of 1130.00, v0 has booked 100.00 already. Picking 600.00 and 300.00 leaves 130.00, and the
  // third choice is there for that.
  const inParts = { ...other, invoice: paper('i3', '26110003'), booked: [part('v0', '100.00')], vouchers: parts }
  const { user, writes } = open({
    'GET /api/tax-filing-forms/f1/deals': () => json({ ...nothingOpen, questions: [question, other, inParts] }),
    'POST /api/tax-filing-forms/f1/deals': () => json({ ...draft, updated_at: '2026-12-24T02:01:00Z' }),
  })
  await user.click(await screen.findByRole('button', { name: '查看' }))
  const dialog = within(screen.getByRole('dialog'))
  // Only the first invoice has a proposal, so one of three is answered and the button speaks of
  // 已选的.
  await dialog.findByRole('button', { name: '确认已选的对应关系' })
  await user.selectOptions(dialog.getByRole('combobox', { name: /26110002/ }), '尚未入账，另行计算')
  await user.selectOptions(dialog.getByRole('combobox', { name: /26110003 由哪张/ }), 'v3')
  await user.selectOptions(dialog.getByRole('combobox', { name: /26110003 的第 2 张/ }), 'v4')
  expect(dialog.getAllByRole('combobox', { name: /26110003/ })).toHaveLength(3)
  await user.click(dialog.getByRole('button', { name: '确认以上对应关系' }))
  await vi.waitFor(() => expect(writes()).toHaveLength(1))
  // The proposal goes out without a click, the unbooked invoice has an empty list, and v0 stays in
  // front of the vouchers that were picked.
  const answers = [
    { invoice_id: 'i1', entry_ids: ['v1'] },
    { invoice_id: 'i2', entry_ids: [] },
    { invoice_id: 'i3', entry_ids: ['v0', 'v3', 'v4'] },
  ]
  expect(writes()).toEqual([['POST', '/api/tax-filing-forms/f1/deals', { answers }]])
})

// Opening the earlier return means generating it, and the answer takes the place of December in
// the same dialog.
it('leads to the earlier return that it carries on and that nobody has confirmed', async () => {
  const november = { form_type: 'vat_general', fiscal_year: 2026, period_type: 'monthly', period_number: 11 }
  const { user, writes } = open({
    'GET /api/tax-filing-forms': () => json([{ ...draft, unconfirmed: [november] }]),
    'POST /api/tax-filing-forms/generate': () => json({ ...draft, ...november, id: 'f0' }),
  })
  await user.click(await screen.findByRole('button', { name: '查看' }))
  expect(screen.getByText(/^“上期留抵税额”承接.*2026年 第11月\s*尚未确认/)).toBeTruthy()
  await user.click(screen.getByRole('button', { name: '打开2026年 第11月申报表' }))
  await within(screen.getByRole('dialog')).findByText('2026年 第11月')
  // The answer for November has no unconfirmed returns of its own, so the warning must go.
  expect(screen.queryByText(/尚未确认/)).toBeNull()
  expect(writes()).toEqual([
    ['POST', '/api/tax-filing-forms/generate', { form_type: 'vat_general', fiscal_year: 2026, period_number: 11 }],
  ])
})

// Two quarters that differ in taken_over: only the one with a takeover date may open the line for
// prepaid tax and ask for it.
it('asks what old books had prepaid, and only where there are some', async () => {
  // The book figures are emptied, because a corrected line would silence the question.
  const quarter = { ...draft, form_type: 'cit_quarterly', period_type: 'quarterly', period_number: 4, book_figures: {} }
  const taken = { ...quarter, id: 'f2', form_data: { ...draft.form_data, taken_over: '2026-11-01' } }
  const { user } = open({ 'GET /api/tax-filing-forms': () => json([quarter, taken]) })
  // Pairs the place of a row in the list with whether its return should ask.
  for (const [place, isAsked] of [false, true].entries()) {
    await user.click((await screen.findAllByRole('button', { name: '查看' }))[place] as HTMLElement)
    const dialog = within(screen.getByRole('dialog'))
    expect(!!dialog.queryByRole('textbox', { name: '已预缴所得税额' })).toBe(isAsked)
    expect(!!dialog.queryByText(/^账簿从 2026-11-01 开始。.*请填入“已预缴所得税额”/)).toBe(isAsked)
    // Closes the dialog, so that the next round finds just one.
    await user.keyboard('{Escape}')
  }
})

// The colleague confirms after the dialog was opened, so this side's attempt is refused. The
// dialog must then show the stored state and offer no inputs.
it('shows a draft as confirmed once a colleague has done so', async () => {
  let isConfirmed = false
  const { user } = open({
    'GET /api/tax-filing-forms': () =>
      json([isConfirmed ? { ...draft, status: 'confirmed', updated_at: '2026-12-24T03:00:00Z' } : draft]),
    'PUT /api/tax-filing-forms/f1/confirm': () => json({ code: 'TAX_FILING_FORM_NOT_DRAFT', message: '已确认' }, 409),
  })
  await user.click(await screen.findByRole('button', { name: '查看' }))
  const dialog = within(screen.getByRole('dialog'))
  // Set after the draft was loaded, which makes the dialog stale when its button is pressed.
  isConfirmed = true
  await user.click(dialog.getByRole('button', { name: '确认申报表' }))
  await dialog.findByText('已确认')
  expect(dialog.queryByRole('textbox')).toBeNull()
})

// The same draft as elsewhere, so missing inputs and buttons are due to the permission and not to
// the status.
it('lets who only looks change nothing', async () => {
  const { user } = open({}, ['tax:view'])
  await user.click(await screen.findByRole('button', { name: '查看' }))
  const dialog = within(screen.getByRole('dialog'))
  expect([dialog.queryByRole('textbox'), dialog.queryByRole('button', { name: '确认申报表' })]).toEqual([null, null])
  expect(screen.queryByRole('button', { name: '自动生成' })).toBeNull()
})

// Going from a yearly to a monthly type must not leave the year as the chosen period.
it('offers the workbook of a year’s return, and goes back to the present month after it', async () => {
  const { user } = open({
    'GET /api/tax-filing-forms/types': () => json({ types: ['vat_general', 'cit_annual'] }),
  })
  // Picks a type and returns what the period box shows afterwards, so both directions are checked
  // in the same way.
  const choose = async (type: RegExp) => {
    await user.click(await screen.findByRole('combobox', { name: '申报表类型' }))
    await user.click(screen.getByRole('option', { name: type }))
    return screen.getByRole('combobox', { name: '申报期间' }).textContent
  }
  expect(await choose(/年度纳税申报表/)).toContain('年度')
  expect(screen.getByRole('button', { name: '下载税局模板' })).toBeTruthy()
  // The choice falls back to December, the month of the clock, and the button for the template
  // goes with the yearly type.
  expect(await choose(/一般纳税人/)).toContain('12月')
  expect(screen.queryByRole('button', { name: '下载税局模板' })).toBeNull()
})
