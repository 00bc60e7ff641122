/*
 * Drives the tax return endpoints from end to end: vouchers and invoices go into a company's
 * books, a draft is generated from them, people correct it, and it is confirmed. Saving and
 * confirming need the id that generating returns, so generating comes first, and doing it again
 * reads the books anew. The tests share one house, but each opens a company of its own, so no
 * figures mix. Amounts come back as strings with two decimals, which the expectations compare
 * literally. The last group looks at what returns cause elsewhere: closing checks, the types on
 * offer and the assistant.
 */
import { describe, expect, it } from 'vitest'
import { runCloseChecks } from '../../period/index.ts'
import { assistantOf } from '../../testing/assistant.ts'
import { bookkeeperOf, type Company, type Lines } from '../../testing/books.ts'
import { openHouse } from '../../testing/house.ts'
import { addInvoice } from '../../testing/invoices.ts'

const house = await openHouse()
const { book, post, postDraft, openBelow } = bookkeeperOf(house)

/**
 * A sale as its invoice states it: sales is the amount before tax, and the tax is worked out from
 * rate.
 */
interface Sold {
  day: string
  sales: number
  /** In percent. */
  rate: number
  isSpecial?: boolean
}

/**
 * Registers an output invoice only; nothing is posted to the books. The rate is in percent, so
 * sales of 230,000 at 1 carry a tax of 2,300. Unless isSpecial is set, the invoice is a common
 * one, which the small-scale exemption can cover.
 */
const invoice = (company: Company, { day, sales, rate, isSpecial = false }: Sold) =>
  addInvoice(house, company, {
    direction: 'output',
    name: '买方',
    day,
    amount: String(sales),
    tax: String((sales * rate) / 100),
    rate,
    type: isSpecial ? 'vat_special' : 'vat_common',
  })

/**
 * Insists on status 200 and shows the body when it is another, so a refusal fails here and not at
 * some later figure. Tests that expect a refusal send the request themselves.
 */
const generate = async (company: Company, form_type: string, period_number: number, fiscal_year = 2026) => {
  const asked = { form_type, fiscal_year, period_number }
  const { status, body } = await house.request('POST /api/tax-filing-forms/generate', company, asked)
  expect(status, JSON.stringify(body)).toBe(200)
  return body
}
/**
 * Returns the whole response without checking its status, since some tests expect a refusal. Only
 * the lines in form_data are sent; the others keep their values.
 */
const save = (company: Company, { id }: { id: string }, form_data: object) =>
  house.request(`PUT /api/tax-filing-forms/${id}`, company, { form_data })
/**
 * Like save, leaves the status to the caller: a refused confirmation is often the very thing under
 * test.
 */
const confirm = (company: Company, { id }: { id: string }) =>
  house.request(`PUT /api/tax-filing-forms/${id}/confirm`, company)
const list = async (company: Company, query = '') =>
  (await house.request(`GET /api/tax-filing-forms${query}`, company)).body

/**
 * Starts the books from balances as of the given day, as if other books had been kept until then.
 * The amount earned stands as bank money (1002) against revenue (5001), so debit and credit are
 * equal. The month is cut out of the day: '2026-09-15' gives 9.
 */
const takeOver = async (company: Company, day: string, earned: string) => {
  const { body } = await house.request('POST /api/rpc/import_opening_balances', company, {
    p_year: 2026,
    p_month: Number(day.slice(5, 7)),
    p_as_of_date: day,
    p_balances: [
      { accountCode: '1002', debitAmount: earned, creditAmount: '0' },
      { accountCode: '5001', debitAmount: '0', creditAmount: earned },
    ],
  })
  expect(body).toMatchObject({ success: true })
}

describe('a small-scale return', () => {
  // The expected lines tax at 3 % and then take off the reduction. 400,000 gives 12,000 less
  // 8,000, so 4,000 are due. In the third quarter 50,000 on a special invoice and 230,000 on
  // common ones make 280,000, below the limit: only the 50,000 are taxed, 1,500 less 1,000. Sales
  // of exactly 300,000 are exempt in 2025 and taxed in 2026, which pins down the side of the limit
  // that each year includes.
  it.each<[string, sold: Sold[], period: [year: number, quarter: number], lines: object]>([
    [
      'all of it at the limit and above',
      [{ day: '2026-02-01', sales: 400_000, rate: 1 }],
      [2026, 1],
      {
        taxable_sales_total: '400000.00',
        tax_amount: '12000.00',
        tax_exemption_sales: '0.00',
        tax_exemption_amount: '8000.00',
        tax_payable: '4000.00',
        tax_due: '4000.00',
        tax_rate: 0.03,
      },
    ],
    [
      'only what stands on special invoices below it',
      [
        { day: '2026-07-01', sales: 50_000, rate: 1, isSpecial: true },
        { day: '2026-09-30', sales: 230_000, rate: 1 },
      ],
      [2026, 3],
      {
        taxable_sales_total: '50000.00',
        tax_amount: '1500.00',
        tax_exemption_sales: '230000.00',
        tax_exemption_amount: '1000.00',
        tax_payable: '500.00',
      },
    ],
    [
      'a special invoice at 3 % without a reduction',
      [{ day: '2026-07-01', sales: 10_000, rate: 3, isSpecial: true }],
      [2026, 3],
      { tax_amount: '300.00', tax_exemption_amount: '0.00', tax_payable: '300.00' },
    ],
    [
      'nothing at the limit in 2025',
      [{ day: '2025-12-31', sales: 300_000, rate: 1 }],
      [2025, 4],
      { tax_exemption_sales: '300000.00', tax_due: '0.00' },
    ],
    [
      'everything at the limit in 2026',
      [{ day: '2026-03-31', sales: 300_000, rate: 1 }],
      [2026, 1],
      { tax_due: '3000.00' },
    ],
    [
      'no sales for which it has no line, but names them',
      [{ day: '2026-07-01', sales: 400_000, rate: 5 }],
      [2026, 3],
      { tax_due: '0.00', other_rate_sales: '400000.00', other_rate_tax: '20000.00' },
    ],
  ])('taxes %s', async (_, sold, [year, quarter], lines) => {
    const company = await house.owner()
    // The invoices of a case are added at once, so the expected lines can't depend on their order.
    await Promise.all(sold.map((one) => invoice(company, one)))
    const { form_data, rule } = await generate(company, 'vat_small_scale', quarter, year)
    // Matches only the lines that a case names; further lines in the form don't fail it.
    expect(form_data).toMatchObject(lines)
    expect(rule.authority_url).toMatch(/^https:/)
  })
})

// The sale of 400,000 puts the second quarter over the limit, so it is taxed there. The sale of
// 10,000 leaves the third quarter below it and exempt. Both get their special invoice one quarter
// later.
it('taxes no sale again when its special invoice comes in a later quarter', async () => {
  const company = await house.owner()
  const sale: Lines = [
    ['1122', '404000', ''],
    ['5001', '', '400000'],
    ['2221', '', '4000'],
  ]
  const small: Lines = [
    ['1122', '10100', ''],
    ['5001', '', '10000'],
    ['2221', '', '100'],
  ]
  await post(company, sale, '2026-06-28')
  await post(company, small, '2026-09-28')
  // Invoices a sale after the fact and tells the return which voucher the invoice belongs to. It
  // takes the first voucher of the first question, so each call has to answer its question before
  // the next invoice is added.
  const voucherOf = async (day: string, sales: number) => {
    const { id: invoice_id } = await invoice(company, { day, sales, rate: 1, isSpecial: true })
    // Days are compared as strings: '2026-07-02' sorts before '2026-10' and means the third
    // quarter, '2026-10-09' sorts after it and means the fourth.
    const quarter = (await generate(company, 'vat_small_scale', day < '2026-10' ? 3 : 4)).id
    const { questions } = (await house.request(`GET /api/tax-filing-forms/${quarter}/deals`, company)).body
    const answers = [{ invoice_id, entry_ids: [questions[0].vouchers[0].id] }]
    await house.request(`POST /api/tax-filing-forms/${quarter}/deals`, company, { answers })
  }
  await voucherOf('2026-07-02', 400_000)
  await voucherOf('2026-10-09', 10_000)
  // The second quarter owes 1 % of 400,000. The third owes nothing, because its special invoice
  // belongs to a sale that is taxed already. The fourth owes 1 % of 10,000, as that sale had been
  // exempt and its special invoice ends the exemption.
  const due = async (quarter: number) => (await generate(company, 'vat_small_scale', quarter)).form_data.tax_due
  // The third quarter was exempt, which special invoices never are.
  expect([await due(2), await due(3), await due(4)]).toEqual(['4000.00', '0.00', '100.00'])
})

// One invoice of 100,000 is booked by two vouchers, 30,000 in March and 70,000 in April, so its
// tax has to be split between two quarters.
it('taxes in the later quarter what a special invoice of two quarters has booked there', async () => {
  const company = await house.owner()
  const { id: invoice_id } = await invoice(company, { day: '2026-04-30', sales: 100_000, rate: 1, isSpecial: true })
  // Creates the buyer directly in the database and puts it on the invoice. The returned row holds
  // just partner_id, so it can be passed on as it is to tag the vouchers with the same partner.
  const { rows } = await house.superuser.query(
    `with buyer as (
       insert into partners (workspace_id, id, code, name, partner_type)
       values ($1, gen_random_uuid(), 'C1', '买方', 'customer') returning id)
     update business_vat_invoices set partner_id = buyer.id from buyer where business_vat_invoices.id = $2
     returning partner_id`,
    [company.workspaceId, invoice_id],
  )
  // Posts a sale with 1 % tax: 30,000 of revenue become 30,300 receivable and 300 of tax.
  const sell = (sales: number, day: string, tags = {}) => {
    const lines: Lines = [
      ['1122', `${sales * 1.01}`, ''],
      ['5001', '', `${sales}`],
      ['2221', '', `${sales / 100}`],
    ]
    return post(company, lines, day, tags)
  }
  // Lifts the first quarter above the limit, so that the 30,000 of March are taxed there. Without
  // it that quarter would be exempt and the expectation for the second would lose its ground.
  await sell(400_000, '2026-03-10')
  const entry_ids = [await sell(30_000, '2026-03-30', rows[0]), await sell(70_000, '2026-04-30', rows[0])]
  const { id } = await generate(company, 'vat_small_scale', 2)
  await house.request(`POST /api/tax-filing-forms/${id}/deals`, company, { answers: [{ invoice_id, entry_ids }] })
  // 1 % of the 70,000 booked in April. 1000.00 would mean that the 30,000 of March were taxed
  // twice.
  expect((await generate(company, 'vat_small_scale', 2)).form_data.tax_due).toBe('700.00')
})

// The company turns from small-scale to general in the fourth quarter, and the change counts from
// December. The small-scale return then covers October and November only, and December has a
// general return of its own.
it('taxes each month of a quarter once when the company becomes a general taxpayer in between', async () => {
  const company = await house.owner()
  const become = (taxpayer_type: string) =>
    house.request(`PATCH /api/workspaces/${company.workspaceId}`, company, { taxpayer_type })
  await become('small_scale')
  // The calendar is set up while the company is still small-scale, which gives it the quarterly
  // VAT task that is looked up further down.
  await house.request('POST /api/tax-calendar/configs/initialize-defaults', company, {})
  await become('general')
  // 299,000 stay just below the limit and 500,000 lie far above it. If December leaked into the
  // quarter, the exemption would be gone and tax would be due.
  await book(company, '1002', '5001', '299000', '2026-11-05')
  await book(company, '1002', '5001', '500000', '2026-12-05')
  const quarter = await generate(company, 'vat_small_scale', 4)
  expect(quarter.form_data).toMatchObject({
    filing_period: '2026-10-01 至 2026-11-30',
    tax_exemption_sales: '299000.00',
    tax_due: '0.00',
  })
  const december = await generate(company, 'vat_general', 12)
  expect(december.form_data.sales_amount_total).toBe('500000.00')

  await confirm(company, quarter)
  await confirm(company, december)
  const { tasks } = (await house.request('GET /api/tax-calendar/tasks', company)).body
  // The quarterly task is told from monthly ones by '季度' (quarter) in its label, since both may
  // carry the rule id 'vat'.
  const { id } = tasks.find(
    (task: { rule_id: string; period_label: string }) => task.rule_id === 'vat' && task.period_label.includes('季度'),
  )
  await house.request(`PATCH /api/tax-calendar/tasks/${id}`, company, { status: 'done' })
  // Finishing the calendar task marks the return of that quarter as filed, and not the one of
  // December, although both are confirmed.
  expect(await list(company, '?status=filed')).toMatchObject([{ id: quarter.id }])

  // It was called a general taxpayer by mistake.
  await become('small_scale')
  // Rewrites the recorded former type directly, so that no small-scale time before the change
  // remains on record and the present type is the small-scale one.
  await house.superuser.query(`update former_taxpayer_types set taxpayer_type = 'general' where workspace_id = $1`, [
    company.workspaceId,
  ])
  // The quarter covers its three months again: 299,000 and 500,000 make 799,000, of which 1 % is
  // 7,990.
  expect((await generate(company, 'vat_small_scale', 4)).form_data.tax_due).toBe('7990.00')
})

// Each return has to fit the kind of taxpayer that the company was in its period, both when it is
// generated and when it is confirmed.
it('refuses a return of the kind of taxpayer that the company wasn’t at the time', async () => {
  const company = await house.owner()
  const become = (taxpayer_type: string) =>
    house.request(`PATCH /api/workspaces/${company.workspaceId}`, company, { taxpayer_type })
  // Drafted before any type is set, when a general return for November is still accepted. The
  // changes below make the draft one of the wrong kind.
  const early = await generate(company, 'vat_general', 11)
  await become('small_scale')
  await become('general')
  // Gives the status when the return is accepted and the message when it is refused, so that one
  // expectation can cover either outcome.
  const ask = async (form_type: string, fiscal_year: number, period_number: number) => {
    const asked = { form_type, fiscal_year, period_number }
    const { status, body } = await house.request('POST /api/tax-filing-forms/generate', company, asked)
    return status === 200 ? status : body.message
  }
  expect(await ask('vat_general', 2026, 11)).toMatch(/^2026年 第11月公司还不是一般纳税人.*（小规模纳税人）/)
  // A draft that was valid when it was made is checked again on confirmation.
  expect((await confirm(company, early)).body.code).toBe('TAX_FILING_FORM_OF_OTHER_TAXPAYER')
  expect(await ask('vat_small_scale', 2027, 1)).toMatch(/^2027年 第1季度公司已经是一般纳税人.*（一般纳税人）/)
  // The period of the change allows both kinds: the month of December as a general taxpayer, the
  // fourth quarter for the small-scale months before.
  expect([await ask('vat_general', 2026, 12), await ask('vat_small_scale', 2026, 4)]).toEqual([200, 200])
})

describe('a general return', () => {
  // Opens the accounts that keep input tax, input tax transferred out and tax paid apart below
  // 2221.01. The parent has to exist before they can be opened. Output tax (2221.01.04) is left to
  // the tests that book it.
  const openVatAccounts = async (company: Company) => {
    await openBelow(company, '2221.01', '应交增值税')
    for (const [code, name] of [
      ['2221.01.01', '进项税额'],
      ['2221.01.02', '进项税额转出'],
      ['2221.01.03', '已交税金'],
    ] as const)
      await openBelow(company, code, name)
  }

  it('takes output tax by rate, booked input tax, and the credit with which the month began', async () => {
    const company = await house.owner()
    await openVatAccounts(company)
    // Input tax of October without any output tax, which leaves a credit of 10,000 for November to
    // begin with.
    await book(company, '2221.01.01', '1002', '10000', '2026-10-31')
    await invoice(company, { day: '2026-11-02', sales: 1_000_000, rate: 13, isSpecial: true })
    await book(company, '2221.01.01', '2202', '90000', '2026-11-05')
    await book(company, '5602', '2221.01.02', '5000', '2026-11-06')
    await book(company, '2221.01.03', '1002', '3000', '2026-11-07')
    // 130,000 of output less 90,000 of input, plus 5,000 transferred out, less the credit of
    // 10,000 make 35,000 payable. The 3,000 already paid leave 32,000 due.
    const november = await generate(company, 'vat_general', 11)
    expect(november).toMatchObject({
      period_type: 'monthly',
      form_data: {
        sales_amount_total: '1000000.00',
        output_vat_total: '130000.00',
        input_vat_total: '90000.00',
        input_vat_transferred_out: '5000.00',
        prior_period_credit: '10000.00',
        vat_payable: '35000.00',
        current_period_credit: '0.00',
        tax_due: '32000.00',
      },
    })
    // With output corrected to 60,000 the sum is 60,000 − 90,000 + 5,000 − 10,000 = −35,000, so
    // nothing is payable and 35,000 become a credit. The 9 for the prior credit is ignored; had it
    // counted, the credit would be 25,009.
    const { body: less } = await save(company, november, {
      output_vat_13: '60000',
      tax_prepaid: 0,
      prior_period_credit: 9,
    })
    expect(less.form_data).toMatchObject({ vat_payable: '0.00', current_period_credit: '35000.00', tax_due: '0.00' })
    await confirm(company, november)
    // December takes its opening credit from the confirmed return with its corrections, not from
    // the uncorrected books, by which November would have ended with tax to pay.
    expect((await generate(company, 'vat_general', 12)).form_data.prior_period_credit).toBe('35000.00')
  })

  // A payment in November may really settle October. The form raises that doubt only where a
  // payment equals what the confirmed October return left due, here 13 % of 50,000, which is
  // 6,500.
  it('doubts a payment in advance that is just what the month before had left to pay', async () => {
    const company = await house.owner()
    await openVatAccounts(company)
    await invoice(company, { day: '2026-10-02', sales: 50_000, rate: 13, isSpecial: true })
    await confirm(company, await generate(company, 'vat_general', 10))
    // 100 match nothing that October owed, so no doubt is raised.
    await book(company, '2221.01.03', '1002', '100', '2026-11-05')
    expect((await generate(company, 'vat_general', 11)).form_data).not.toHaveProperty('paid_for_earlier')
    await book(company, '2221.01.03', '1002', '6500', '2026-11-15')
    const november = await generate(company, 'vat_general', 11)
    // The prepaid line still counts both payments, 6,600 in all; the doubt names only the 6,500
    // and takes nothing off by itself.
    expect(november.form_data).toMatchObject({ tax_prepaid: '6600.00', paid_for_earlier: '6500.00' })
    // Once the prepaid line is corrected to 100, people have decided the matter and the doubt goes
    // away.
    const { body } = await save(company, november, { tax_prepaid: '100' })
    expect(body.form_data).not.toHaveProperty('paid_for_earlier')
  })

  it('lets two people correct different lines, and nobody write over a figure that they haven’t seen', async () => {
    const company = await house.owner()
    const { id, form_data: seen } = await generate(company, 'vat_general', 12)
    // Each correction sends along the figures that both people had in front of them. They are
    // never refreshed, so the second call comes with an outdated view on purpose.
    const correct = (form_data: object) =>
      house.request(`PUT /api/tax-filing-forms/${id}`, company, { form_data, seen })
    expect((await correct({ input_vat_total: '50' })).status).toBe(200)
    // The line holds 50.00 by now while the caller saw the earlier figure, so writing 60 would
    // wipe out a correction that they don't know of.
    expect(await correct({ input_vat_total: '60' })).toMatchObject({ status: 409, body: { code: 'CHANGED_MEANWHILE' } })
    // The same outdated view is fine here, since nobody has touched this line. The comparison is
    // by line, not for the whole form.
    const { form_data } = (await correct({ output_vat_13: '130' })).body
    expect(form_data).toMatchObject({ input_vat_total: '50.00', output_vat_13: '130.00' })
  })

  // Runs once with an account for input tax and once with everything on 2221, because the reversal
  // has to be recognised in both set-ups.
  it.each([true, false])('forgets input tax whose voucher was taken back (own account: %s)', async (hasOwnAccount) => {
    const company = await house.owner()
    if (hasOwnAccount) await openVatAccounts(company)
    const buy = (date: string) =>
      post(
        company,
        [
          ['1405', '1000', ''],
          [hasOwnAccount ? '2221.01.01' : '2221', '130', ''],
          ['1002', '', '1130'],
        ],
        date,
      )
    // Takes a voucher back by a reversal, which counts only once it is posted. The three steps
    // have to run one after another, so they are awaited in a loop. The id of the reversal is
    // returned so that it can be reversed too.
    const takeBack = async (id: string) => {
      const reversal = (await house.request(`POST /api/journal-entries/${id}/reverse`, company)).body
      for (const step of ['submit-review', 'approve', 'post'])
        await house.request(`POST /api/journal-entries/${reversal.id}/${step}`, company)
      return reversal.id
    }
    const input = async () => (await generate(company, 'vat_general', 12)).form_data.input_vat_total
    await buy('2026-12-05')
    const reversal = await takeBack(await buy('2026-12-05'))
    // Two purchases of 130 were posted and one was taken back, so one remains.
    expect(await input()).toBe('130.00')
    await takeBack(reversal)
    // Reversing the reversal brings the purchase back, and both count again: 260.
    expect(await input()).toBe('260.00')
  })

  // The company has only 2221 for its taxes. The sale of 10,000 shows no tax, so it counts in the
  // sales total while output tax stays at zero.
  it('takes input tax from the register until some is booked, and taxes no sale on its own account', async () => {
    const company = await house.owner()
    await book(company, '1002', '5001', '10000', '2026-11-05')
    for (const [type, tax] of [
      ['vat_special', 200],
      ['vat_special', -50],
      ['vat_common', 7],
    ] as const)
      await addInvoice(house, company, {
        name: '卖方',
        day: '2026-11-09',
        amount: String(tax * 10),
        tax: String(tax),
        type,
      })
    // Only special invoices give input tax, so the 7 on the common one are left out. The −50 are
    // not netted against the 200 but stand as tax transferred out.
    expect((await generate(company, 'vat_general', 11)).form_data).toMatchObject({
      sales_amount_total: '10000.00',
      output_vat_total: '0.00',
      input_vat_total: '200.00',
      input_vat_transferred_out: '50.00',
    })
    // The first booked input tax, 300 beside an expense. It is more than the 200 in the register
    // and takes their place instead of adding to them.
    await post(
      company,
      [
        ['5602', '5000', ''],
        ['2221', '300', ''],
        ['2202', '', '5300'],
      ],
      '2026-11-10',
    )
    // A payment of 800 tax with a late charge of 5 from the bank. It debits 2221 just as input tax
    // does, and must not be mistaken for it.
    await post(
      company,
      [
        ['2221', '800', ''],
        ['5603', '5', ''],
        ['1002', '', '805'],
      ],
      '2026-11-11',
    )
    // 300, not 500 with the register added, nor 1,100 with the payment.
    expect((await generate(company, 'vat_general', 11)).form_data.input_vat_total).toBe('300.00')
  })

  // Posts a sale from its lines and tags it with a partner only if one is given, as a partner
  // affects which invoice a voucher is matched to.
  const sell = (company: Company, day: string, lines: Lines, partner_id?: string) =>
    post(company, lines, day, partner_id ? { partner_id } : {})

  it('begins with the tax that the books have, at the rate that each voucher shows', async () => {
    const company = await house.owner()
    // The default rate of 6 % matters for the samples below, whose voucher shows no rate that can
    // be read from its amounts.
    await house.request(`PATCH /api/workspaces/${company.workspaceId}`, company, {
      taxpayer_type: 'general',
      default_vat_rate: 0.06,
    })
    await openVatAccounts(company)
    await openBelow(company, '2221.01.04', '销项税额')
    // A sale at two rates, an export, a sold van, samples given away, and what closes the month's taxes.
    await sell(company, '2026-11-05', [
      ['1122', '2220', ''],
      ['5001', '', '1000'],
      ['5001', '', '1000'],
      ['2221.01.04', '', '130'],
      ['2221.01.04', '', '90'],
    ])
    await book(company, '1122', '5001', '100000', '2026-11-06')
    await sell(company, '2026-11-07', [
      ['1002', '11300', ''],
      ['1606', '', '10000'],
      ['2221.01.04', '', '1300'],
    ])
    await sell(company, '2026-11-08', [
      ['5601', '860', ''],
      ['1405', '', '800'],
      ['2221.01.04', '', '60'],
    ])
    await book(company, '2221.01.04', '2221.01.03', '1580', '2026-11-30')
    // At 13 % stand 130 of the sale and 1,300 of the van, at 9 % the other 90. The samples' 60 on
    // 800 would be 7.5 %, which is no rate, so they fall to the default 6 %. Sales add up to 2,000
    // + 100,000 + 10,000 and 1,000 for the samples (60 / 0.06). The closing entry of 1,580 takes
    // nothing off the output tax.
    const { form_data } = await generate(company, 'vat_general', 11)
    expect(form_data).toMatchObject({
      output_vat_13: '1430.00',
      output_vat_9: '90.00',
      output_vat_6: '60.00',
      output_vat_13_booked: '1430.00',
      sales_amount_total: '113000.00',
    })
  })

  // Tax on 2221.02 is kept out of output tax and named separately as sales and tax at another
  // rate. The form has to show the 500 that arose, not the 100 that remain after the payment.
  it('names what is taxed by the simplified method, not what is paid of it', async () => {
    const company = await house.owner()
    await openVatAccounts(company)
    await openBelow(company, '2221.01.04', '销项税额')
    await openBelow(company, '2221.02', '简易计税')
    await sell(company, '2026-11-05', [
      ['1002', '10500', ''],
      ['5051', '', '10000'],
      ['2221.02', '', '500'],
    ])
    // Pays 400 of that tax and a charge of 5. The debit on 2221.02 must not reduce the 500.
    await sell(company, '2026-11-15', [
      ['2221.02', '400', ''],
      ['5603', '5', ''],
      ['1002', '', '405'],
    ])
    const form = await generate(company, 'vat_general', 11)
    expect(form.form_data).toMatchObject({
      output_vat_total: '0.00',
      other_rate_sales: '10000.00',
      other_rate_tax: '500.00',
    })
    const { body } = await house.request(`GET /api/tax-filing-forms/${form.id}/deals`, company)
    // The sale does tell of its tax, though not on the output account, so it is no untaxed sale.
    expect(body.untaxed.count).toBe(0)
  })

  // An invoice and its voucher may fall into different months. The sale counts in the earlier of
  // them and must not count again in the later one.
  it('adds what is invoiced and not booked, in the month of whichever comes first', async () => {
    const company = await house.owner()
    await openVatAccounts(company)
    await openBelow(company, '2221.01.04', '销项税额')
    const sale: Lines = [
      ['1122', '1130', ''],
      ['5001', '', '1000'],
      ['2221.01.04', '', '130'],
    ]
    await invoice(company, { day: '2026-09-20', sales: 1000, rate: 13 })
    await sell(company, '2026-10-08', sale)
    await invoice(company, { day: '2026-10-20', sales: 5000, rate: 9 })
    // Picks the 13 % line with its booked and invoiced parts, and the 9 % line. A part that
    // doesn't apply is missing from the form and shows as undefined.
    const output = async (month: number) => {
      const { output_vat_13, output_vat_13_booked, output_vat_13_invoiced, output_vat_9 } = (
        await generate(company, 'vat_general', month)
      ).form_data
      return [output_vat_13, output_vat_13_booked, output_vat_13_invoiced, output_vat_9]
    }
    // September has only the invoice, so its 130 are all from the register.
    expect(await output(9)).toEqual(['130.00', undefined, '130.00', '0.00'])
    // October books the same sale. The 130 booked are offset by −130 from the register, as
    // September had them already. The second invoice has no voucher yet and adds 9 % of 5,000,
    // which is 450.
    expect(await output(10)).toEqual(['0.00', '130.00', '-130.00', '450.00'])
  })

  // The voucher posts the whole 1,130 as revenue and no tax, while the invoice of the same amount
  // splits it into 1,000 and 130. The form has to find the 130.
  it('adds the tax of an invoice whose voucher has forgotten it', async () => {
    const company = await house.owner()
    await openVatAccounts(company)
    await openBelow(company, '2221.01.04', '销项税额')
    const { id } = await invoice(company, { day: '2026-11-05', sales: 1000, rate: 13 })
    const { rows } = await house.superuser.query(
      `insert into partners (workspace_id, id, code, name, partner_type) values ($1, gen_random_uuid(), 'K1', '买方', 'customer')
       returning id`,
      [company.workspaceId],
    )
    // Invoice and voucher get the same partner, so that more than the amount ties them together
    // and no question about them stands in the way.
    await house.superuser.query('update business_vat_invoices set partner_id = $2 where id = $1', [id, rows[0].id])
    await sell(
      company,
      '2026-11-06',
      [
        ['1122', '1130', ''],
        ['5001', '', '1130'],
      ],
      rows[0].id,
    )
    // Exactly 130: the invoice supplies the tax, and the gross revenue isn't taxed on top of it.
    expect((await generate(company, 'vat_general', 11)).form_data.output_vat_total).toBe('130.00')
  })

  // Two vouchers of the same amount could each book the invoice and no partner tells them apart.
  // The return proceeds on a guess, but can't be confirmed until somebody has answered.
  it('asks which voucher books an invoice where only the amount tells, before anybody confirms it', async () => {
    const company = await house.owner()
    const { id: invoiced } = await addInvoice(house, company, {
      direction: 'output',
      name: '买方',
      day: '2026-11-20',
      amount: '1000',
      tax: '130',
    })
    const lines: Lines = [
      ['1122', '1130', ''],
      ['5001', '', '1000'],
      ['2221', '', '130'],
    ]
    // Posted one after the other. The one of 19 November lies a day before the invoice, the one of
    // 2 October seven weeks, which makes the first the likelier match.
    const [first, second] = [await sell(company, '2026-11-19', lines), await sell(company, '2026-10-02', lines)]
    const form = await generate(company, 'vat_general', 11)
    // The guess joins the invoice with the November voucher, so their tax counts once.
    expect(form.form_data.output_vat_total).toBe('130.00')
    const deals = async () => (await house.request(`GET /api/tax-filing-forms/${form.id}/deals`, company)).body
    const { questions } = await deals()
    expect(questions).toMatchObject([{ invoice: { id: invoiced, amount: '1130.00' }, proposed: [first] }])
    // The vouchers to choose from come with the proposed one first.
    expect(questions[0].vouchers.map(({ id }: { id: string }) => id)).toEqual([first, second])
    expect((await confirm(company, form)).body.code).toBe('TAX_FILING_DEALS_OPEN')

    // Answers the question and returns the output tax of the form that comes back, recalculated. A
    // list names the vouchers, an empty list says that none books the invoice, and no list takes
    // the answer back.
    const answer = async (entry_ids?: string[]) => {
      const body = { answers: [{ invoice_id: invoiced, entry_ids }] }
      const { status, body: anew } = await house.request(`POST /api/tax-filing-forms/${form.id}/deals`, company, body)
      expect(status, JSON.stringify(anew)).toBe(200)
      return anew.form_data.output_vat_total
    }
    // Booked in October already, then not at all, then as it had been guessed.
    expect(await answer([second])).toBe('130.00')
    expect((await deals()).answered).toMatchObject([{ invoice: { id: invoiced }, vouchers: [{ id: second }] }])
    // If no voucher books the invoice, it is a further sale: 130 from the voucher and 130 from the
    // invoice.
    expect(await answer([])).toBe('260.00')
    expect(await answer()).toBe('130.00')
    // Taking the answer back opens the question again, which would block the confirmation. The
    // last answer settles it for good.
    expect((await deals()).questions).toHaveLength(1)
    await answer([first])
    expect((await confirm(company, form)).body.status).toBe('confirmed')
  })

  // The voucher credits revenue without a tax line, and no invoice matches it. The form can't tell
  // whether that is right, so it lists the voucher with count and total for people to judge.
  it('names sales that tell neither of their tax nor of an invoice', async () => {
    const company = await house.owner()
    const forgotten = await book(company, '1122', '5001', '100000', '2026-11-06')
    const form = await generate(company, 'vat_general', 11)
    const { body } = await house.request(`GET /api/tax-filing-forms/${form.id}/deals`, company)
    expect(body.untaxed).toMatchObject({ count: 1, total: '100000.00', vouchers: [{ id: forgotten }] })
  })

  // The 5,000 transferred out in October have nothing to do with the red invoice of November. They
  // must not be taken as covering its 65, as a mere comparison of totals to date would do.
  it('transfers the tax of a red purchase invoice out, whatever was before', async () => {
    const company = await house.owner()
    await openVatAccounts(company)
    await book(company, '5602', '2221.01.02', '5000', '2026-10-06')
    await addInvoice(house, company, { name: '卖方', day: '2026-11-09', amount: '-500', tax: '-65' })
    expect((await generate(company, 'vat_general', 11)).form_data.input_vat_transferred_out).toBe('65.00')
  })

  // On a shared account a credit may be output tax or input tax given back. The figures have to
  // stay the same whether they come from the invoices alone or from their posted vouchers.
  it('transfers it out also where all taxes share an account and the voucher is posted', async () => {
    const company = await house.owner()
    await house.request(`PATCH /api/workspaces/${company.workspaceId}`, company, { taxpayer_type: 'general' })
    const bought = (amount: string, tax: string, day: string) =>
      addInvoice(house, company, { name: '卖方', day, amount, tax })
    // Has the invoice create its entry and then posts the draft, because a draft doesn't count in
    // the books.
    const voucher = async ({ id }: { id: string }) => {
      const { body } = await house.request(`POST /api/business-vat-invoices/${id}/create-entry`, company)
      await postDraft(company, body.journal_entry_id)
    }
    const month = async () => {
      const { input_vat_total, input_vat_transferred_out } = (await generate(company, 'vat_general', 11)).form_data
      return [input_vat_total, input_vat_transferred_out]
    }
    const [blue, red] = [await bought('1000', '130', '2026-11-09'), await bought('-500', '-65', '2026-11-10')]
    // From the register alone: 130 deducted and the red 65 transferred out, not netted to 65.
    expect(await month()).toEqual(['130.00', '65.00'])
    await voucher(blue)
    await voucher(red)
    // Now both invoices are booked too, and neither tax is counted a second time.
    expect(await month()).toEqual(['130.00', '65.00'])
    // A van that was sold.
    await sell(company, '2026-11-12', [
      ['1002', '1130', ''],
      ['1606', '', '1000'],
      ['2221', '', '130'],
    ])
    // The van's 130 are credited to 2221 without any revenue account beside them. They are output
    // tax and must not appear as input tax transferred out.
    expect(await month()).toEqual(['130.00', '65.00'])
  })

  // Four purchases: 200 invoiced before it is booked, 30 booked before it is invoiced, 500 only
  // invoiced, and 100 with both in one month.
  it('deducts the tax of each purchase once, in whichever order invoice and voucher come', async () => {
    const company = await house.owner()
    const invoiced = (day: string, tax: number) =>
      addInvoice(house, company, { name: '卖方', day, amount: String(tax * 10), tax: String(tax), type: 'vat_special' })
    const booked = (day: string, tax: number) =>
      post(
        company,
        [
          ['5602', String(tax * 10), ''],
          ['2221', String(tax), ''],
          ['2202', '', String(tax * 11)],
        ],
        day,
      )
    await invoiced('2026-09-20', 200)
    await booked('2026-10-08', 200)
    await booked('2026-10-09', 30)
    await invoiced('2026-11-02', 30)
    await invoiced('2026-11-03', 500)
    await invoiced('2026-11-04', 100)
    await booked('2026-11-30', 100)
    const months = [9, 10, 11, 12]
    const input = async (month: number) => (await generate(company, 'vat_general', month)).form_data.input_vat_total
    // September takes the 200 from the invoice. October books 230, of which 200 are known already,
    // so 30 are new. November adds 500 and 100 but not the 30 invoiced late. December has nothing
    // left.
    expect(await Promise.all(months.map(input))).toEqual(['200.00', '30.00', '600.00', '0.00'])
  })

  // The books begin after 15 September, so sales before that day are known from invoices only. The
  // return for September has to join both parts of the month.
  it('tells of the days of old books by their invoices, each of which counts once', async () => {
    const company = await house.owner()
    await takeOver(company, '2026-09-15', '1000')
    const old = await invoice(company, { day: '2026-09-10', sales: 1000, rate: 13 })
    await invoice(company, { day: '2026-09-14', sales: 2000, rate: 13 })
    await invoice(company, { day: '2026-09-20', sales: 4000, rate: 13 })
    await addInvoice(house, company, { name: '卖方', day: '2026-09-12', amount: '500', tax: '65' })
    const month = async (number: number) => {
      const { sales_amount_total, output_vat_total, input_vat_total } = (await generate(company, 'vat_general', number))
        .form_data
      return [sales_amount_total, output_vat_total, input_vat_total]
    }
    // Sales of 1,000, 2,000 and 4,000 lie on both sides of the takeover and make 7,000, with 13 %
    // or 910 of tax. The purchase of 12 September gives the 65.
    expect(await month(9)).toEqual(['7000.00', '910.00', '65.00'])
    // Books one of the old invoices only now. December is checked beside September, so that the
    // sale would show if the late voucher counted it again in either month.
    const { body } = await house.request(`POST /api/business-vat-invoices/${old.id}/create-entry`, company)
    await postDraft(company, body.journal_entry_id)
    expect([await month(9), await month(12)]).toEqual([
      ['7000.00', '910.00', '65.00'],
      ['0.00', '0.00', '0.00'],
    ])
  })

  // Tax parked on 2221.02 (input tax awaiting certification) may not be deducted before it is
  // moved to the input tax account, even though the register has the invoice since October.
  it('deducts nothing that the books let wait', async () => {
    const company = await house.owner()
    await openVatAccounts(company)
    await openBelow(company, '2221.02', '待认证进项税额')
    await addInvoice(house, company, {
      name: '卖方',
      day: '2026-10-05',
      amount: '1000',
      tax: '130',
      type: 'vat_special',
    })
    await book(company, '2221.02', '2202', '130', '2026-10-05')
    await book(company, '2221.01.01', '2221.02', '130', '2026-11-05')
    const input = async (month: number) => (await generate(company, 'vat_general', month)).form_data.input_vat_total
    // The invoice alone gives October nothing, because the books hold its tax back. November gets
    // the 130 with the transfer.
    expect([await input(10), await input(11)]).toEqual(['0.00', '130.00'])
    // Credits the input account against another one below 2221.01, as in closing a month. That
    // only clears the account, and the deduction stays.
    await book(company, '2221.01.03', '2221.01.01', '130', '2026-11-30')
    expect(await input(11)).toBe('130.00')
    // The same credit against the waiting account does undo the deduction. What the entry means
    // depends on its other side.
    await book(company, '2221.02', '2221.01.01', '130', '2026-11-06')
    expect(await input(11)).toBe('0.00')
  })

  // On a shared account a debit balance isn't necessarily a credit to carry forward; only what can
  // be told as input or output tax may enter it.
  it('carries on no other tax from an account that all taxes share', async () => {
    const company = await house.owner()
    const credit = async () => (await generate(company, 'vat_general', 12)).form_data.prior_period_credit
    // A plain payment from the bank to 2221. Carried on as input tax, it would give a credit of
    // 5,000 that doesn't exist.
    await book(company, '2221', '1002', '5000', '2026-10-15')
    expect(await credit()).toBe('0.00')
    await post(
      company,
      [
        ['1405', '1000', ''],
        ['2221', '130', ''],
        ['1002', '', '1130'],
      ],
      '2026-10-20',
    )
    await post(
      company,
      [
        ['1002', '339', ''],
        ['5001', '', '300'],
        ['2221', '', '39'],
      ],
      '2026-11-20',
    )
    // 130 of input in October less 39 of output in November leave 91. The 5,000 paid stay out.
    expect(await credit()).toBe('91.00')
  })
})

describe('a quarterly income tax return', () => {
  // Each quarterly return is cumulative: it taxes the profit since January and takes off what the
  // confirmed quarters before it have owed.
  it('runs from January, less what confirmed quarters have owed', async () => {
    const company = await house.owner()
    await book(company, '1002', '5001', '2000000', '2026-02-05')
    const first = await generate(company, 'cit_quarterly', 1)
    expect(first.form_data).toMatchObject({ tax_due: '100000.00', tax_rate: 0.05, is_small_micro: true })
    // Only confirmed quarters are taken off, so without this step the second quarter would owe the
    // whole 875,000.
    await confirm(company, first)
    await book(company, '1002', '5001', '1500000', '2026-05-05')
    const second = await generate(company, 'cit_quarterly', 2)
    // 2,000,000 and 1,500,000 make 3,500,000, too much for the 5 % rate. The 25 % apply to all of
    // it, not just to the part of the second quarter: 875,000 less 100,000 leave 775,000.
    expect(second.form_data).toMatchObject({
      taxable_income: '3500000.00',
      tax_amount: '875000.00',
      tax_prepaid_prior_quarters: '100000.00',
      tax_due: '775000.00',
      is_small_micro: false,
    })
  })

  it('keeps the other lines when one is corrected, and the rule follows', async () => {
    const company = await house.owner()
    await post(
      company,
      [
        ['1002', '900000', ''],
        ['5401', '500000', ''],
        ['5602', '100000', ''],
        ['5001', '', '1500000'],
      ],
      '2026-02-05',
    )
    const elsewhere = await generate(company, 'cit_quarterly', 1)
    // What another program has filed.
    await save(company, elsewhere, { operating_revenue: '900000' })
    await confirm(company, elsewhere)
    const second = await generate(company, 'cit_quarterly', 2)
    // The correction belongs to the first quarter alone. The second reads the books again and has
    // the full profit of 900,000.
    expect(second.form_data).toMatchObject({ total_profit: '900000.00', tax_prepaid_prior_quarters: '15000.00' })
    const { body } = await save(company, second, { operating_revenue: '1400000' })
    // 1,400,000 less costs of 600,000 give 800,000, taxed at 5 % with 40,000, less 15,000 prepaid.
    expect(body.form_data).toMatchObject({ total_profit: '800000.00', tax_amount: '40000.00', tax_due: '25000.00' })
    // What the books said is kept only for the corrected line, so its presence also marks a line
    // as corrected.
    expect(body.book_figures).toEqual({ operating_revenue: '1500000.00' })
    // The prepaid tax follows from confirmed returns here and can't be overwritten. It can where
    // old books were taken over within the year.
    const { body: same } = await save(company, second, { tax_prepaid_prior_quarters: '1' })
    expect(same.form_data.tax_prepaid_prior_quarters).toBe('15000.00')
    const { body: more } = await save(company, second, { operating_revenue: '9000000' })
    // A profit of 8,400,000 is no longer that of a small company, so a single corrected line
    // changes the rate as well.
    expect(more.form_data).toMatchObject({ tax_rate: 0.25, is_small_micro: false })
  })
})

describe('a draft', () => {
  it('is read anew with what people have changed; beside a confirmed return stands a new one', async () => {
    const company = await house.owner()
    await book(company, '1002', '5001', '1000', '2026-02-05')
    const draft = await generate(company, 'cit_quarterly', 1)
    // Only the cost is a real correction. The total profit is calculated, so the 5 is dropped, and
    // the revenue equals the books, so it isn't pinned and can follow them later.
    await save(company, draft, { operating_cost: '300', total_profit: '5', operating_revenue: '1000.00' })
    await book(company, '1002', '5001', '500', '2026-02-06')
    // The revenue has grown to 1,500 and the corrected cost of 300 still holds, hence 1,200. If
    // the 1,000 had been taken as a correction, it would be 700. The draft keeps its id.
    const anew = await generate(company, 'cit_quarterly', 1)
    expect(anew).toMatchObject({
      id: draft.id,
      form_data: { total_profit: '1200.00' },
      book_figures: { operating_cost: '0.00' },
    })
    expect((await confirm(company, draft)).body).toMatchObject({ status: 'confirmed', form_data: anew.form_data })
    // A confirmed return isn't reopened. Generating its period again makes a separate draft that
    // takes over the earlier corrections.
    const replacing = await generate(company, 'cit_quarterly', 1)
    expect(replacing).toMatchObject({
      status: 'draft',
      form_data: { operating_cost: '300.00', total_profit: '1200.00' },
      book_figures: { operating_cost: '0.00' },
    })
    expect(await list(company, '?fiscal_year=2026&form_type=cit_quarterly')).toHaveLength(2)
    // The new draft doesn't push the confirmed return aside; that one remains the valid one until
    // the draft is confirmed too.
    expect(await list(company, '?status=confirmed')).toMatchObject([{ id: draft.id }])
    expect(await list(company, '?fiscal_year=2025')).toEqual([])
  })

  it('names the next return that its correction makes wrong', async () => {
    const company = await house.owner()
    // Generates, corrects and confirms a return in one go, and gives what the confirmation says it
    // outdates. The clock moves on in between, so that repeated confirmations for one period
    // differ in time.
    const correct = async (type: string, period: number, line: string, amount: string) => {
      const form = await generate(company, type, period)
      await save(company, form, { [line]: amount })
      house.later(1)
      return (await confirm(company, form)).body.outdates
    }
    // Nothing later is confirmed yet, so there is nothing to outdate.
    expect(await correct('vat_general', 9, 'input_vat_total', '26000')).toBeUndefined()
    // One after the other, since November starts from the credit of a confirmed October.
    for (const month of [10, 11]) await confirm(company, await generate(company, 'vat_general', month))
    // The credit falls from 26,000 to 7,000. Only October is named, the next in line, although
    // November rests on it in turn.
    expect(await correct('vat_general', 9, 'input_vat_total', '7000')).toMatchObject({ period_number: 10 })
    // With the old figure restored, October's opening credit is right again and the warning ends.
    expect(await correct('vat_general', 9, 'input_vat_total', '26000')).toBeUndefined()

    await correct('cit_quarterly', 4, 'operating_revenue', '100')
    await confirm(company, await generate(company, 'cit_annual', 12))
    // The same holds across kinds of return: the annual return takes its prepaid tax from the
    // quarters.
    expect(await correct('cit_quarterly', 4, 'operating_revenue', '200')).toMatchObject({ form_type: 'cit_annual' })
  })

  it('is not confirmed with figures that no longer hold', async () => {
    const company = await house.owner()
    await book(company, '1002', '5001', '1000', '2026-02-05')
    // Both are generated before the first is confirmed, so the second knows of no prepaid tax.
    const [first, second] = [await generate(company, 'cit_quarterly', 1), await generate(company, 'cit_quarterly', 2)]
    expect((await confirm(company, first)).status).toBe(200)
    // Confirming the first quarter gave the second a prepaid tax of 50, 5 % of 1,000, which its
    // draft lacks.
    expect((await confirm(company, second)).body.code).toBe('TAX_FILING_FORM_OUTDATED')
    expect((await generate(company, 'cit_quarterly', 2)).form_data.tax_prepaid_prior_quarters).toBe('50.00')
    // Generating again has updated the same draft, so the id from before can now be confirmed.
    expect((await confirm(company, second)).status).toBe(200)
  })

  it('names the returns that it rests on and that nobody has confirmed, as far as the books go back', async () => {
    const company = await house.owner()
    // The kind and period of the earlier returns that a generated one rests on and that are still
    // unconfirmed.
    const behind = async (type: string, period: number) =>
      (await generate(company, type, period)).unconfirmed.map(
        ({ form_type, period_number }: { form_type: string; period_number: number }) => [form_type, period_number],
      )
    // There are no vouchers yet, so no earlier period is missed.
    expect(await behind('vat_general', 8)).toEqual([])
    await book(company, '1002', '5001', '1000', '2026-05-05')
    expect(await behind('vat_general', 5)).toEqual([])
    // The books begin in May, so June misses May but no month before it.
    expect(await behind('vat_general', 6)).toEqual([['vat_general', 5]])
    // The first quarter lies before the first voucher and isn't asked for.
    expect(await behind('cit_quarterly', 4)).toEqual([
      ['cit_quarterly', 2],
      ['cit_quarterly', 3],
    ])
    await confirm(company, await generate(company, 'cit_quarterly', 2))
    // The confirmed second quarter drops out, and the annual return asks for the fourth as well.
    expect(await behind('cit_annual', 12)).toEqual([
      ['cit_quarterly', 3],
      ['cit_quarterly', 4],
    ])
  })

  it('takes from people what old books had prepaid, and carries it on', async () => {
    const company = await house.owner()
    await takeOver(company, '2026-08-31', '300000')
    const third = await generate(company, 'cit_quarterly', 3)
    // 5 % of the 300,000 that the old books earned. What was prepaid on it isn't in the balances,
    // so the form says from when the books are its own.
    expect(third.form_data).toMatchObject({ taken_over: '2026-09-01', tax_due: '15000.00' })
    // Here the prepaid tax may be corrected, because no confirmed return in these books can tell
    // it.
    const { body: told } = await save(company, third, { tax_prepaid_prior_quarters: '12000' })
    expect(told.form_data).toMatchObject({ tax_prepaid_prior_quarters: '12000.00', tax_due: '3000.00' })
    expect(told.book_figures).toEqual({ tax_prepaid_prior_quarters: '0.00' })
    expect((await generate(company, 'cit_quarterly', 3)).form_data.tax_due).toBe('3000.00')
    await confirm(company, told)
    await book(company, '1002', '5001', '100000', '2026-11-05')
    const last = await generate(company, 'cit_quarterly', 4)
    // The year's profit is 400,000 and its tax 20,000. Prepaid are the 12,000 that people told and
    // the 3,000 of the third quarter, which leaves 5,000.
    expect(last.form_data).toMatchObject({ tax_prepaid_prior_quarters: '15000.00', tax_due: '5000.00' })
    await confirm(company, last)
    // The 15,000 and the 5,000 of the last quarter. The amount paid under the old books isn't lost
    // on the way to the annual return.
    expect((await generate(company, 'cit_annual', 12)).form_data.tax_prepaid).toBe('20000.00')
  })

  it('asks for no returns of quarters that old books told of, when they were taken over in mid-year', async () => {
    const company = await house.owner()
    await takeOver(company, '2026-08-31', '1000')
    // A draft for a quarter before the takeover exists now, and even so the first quarter must not
    // be asked for below.
    await generate(company, 'cit_quarterly', 1)
    const periods = async (type: string, period: number) =>
      (await generate(company, type, period)).unconfirmed.map(
        ({ period_number }: { period_number: number }) => period_number,
      )
    // The takeover falls into the third quarter, so that one is the first to be expected.
    expect(await periods('cit_quarterly', 4)).toEqual([3])
    expect(await periods('vat_small_scale', 3)).toEqual([])
    // What the old books earned is known from their balances, what they sold in the quarter is not.
    const begin = async (type: string, period: number) => (await generate(company, type, period)).form_data.books_begin
    // The date is given only where the return lacks something: the third quarter's sales before
    // September. The fourth quarter lies wholly within the new books.
    expect(await begin('cit_quarterly', 4)).toBeUndefined()
    expect(await begin('vat_small_scale', 3)).toBe('2026-09-01')
    expect(await begin('vat_small_scale', 4)).toBeUndefined()
  })

  it('is not confirmed by who hasn’t seen what a colleague has changed', async () => {
    const company = await house.owner()
    const seen = await generate(company, 'vat_general', 12)
    house.later(1)
    const { body: changed } = await save(company, seen, { input_vat_total: '5' })
    // Sends the time of the version that the caller has in front of them. It is encoded because a
    // timestamp may hold characters with a meaning of their own in a query.
    const confirmAs = ({ id, updated_at }: typeof seen) =>
      house.request(`PUT /api/tax-filing-forms/${id}/confirm?seen=${encodeURIComponent(updated_at)}`, company)
    // The colleague's save has given the form a later time, so the older one no longer fits; the
    // version with the change can be confirmed.
    expect((await confirmAs(seen)).body.code).toBe('TAX_FILING_FORM_OUTDATED')
    expect((await confirmAs(changed)).body.status).toBe('confirmed')
  })

  it('is one for its period, loses no line to another hand, and is confirmed once', async () => {
    const company = await house.owner()
    // Eight requests at once must end with a single draft, so every response carries the same id.
    const drafts = await Promise.all(Array.from({ length: 8 }, () => generate(company, 'vat_general', 12)))
    const [draft] = drafts
    expect(new Set(drafts.map(({ id }) => id)).size).toBe(1)
    const changes = { output_vat_13: '1', output_vat_9: '2', output_vat_6: '3', input_vat_total: '4', tax_prepaid: '5' }
    // Five people each correct another line at the same moment. If a save wrote back the whole
    // form as it had read it, some lines would be lost.
    await Promise.all(Object.entries(changes).map(([line, amount]) => save(company, draft, { [line]: amount })))
    expect(Object.keys((await list(company))[0].book_figures).sort()).toEqual(Object.keys(changes).sort())
    const confirmed = await Promise.all(Array.from({ length: 5 }, () => confirm(company, draft)))
    // Exactly one confirmation goes through, and the others find the form no longer a draft.
    expect(confirmed.map(({ status }) => status).sort()).toEqual([200, 409, 409, 409, 409])
    expect((await save(company, draft, changes)).body.code).toBe('TAX_FILING_FORM_NOT_DRAFT')
  })

  it('refuses what is no amount, no period, and companies elsewhere', async () => {
    const company = await house.owner()
    const draft = await generate(company, 'vat_general', 12)
    // An amount has at most two decimals. The message names the line by its label, so that people
    // can find it.
    const { status, body } = await save(company, draft, { output_vat_13: '1.234' })
    expect([status, body.message]).toEqual([422, expect.stringContaining('销项税额(13%)')])
    const ask = (caller: Company, period_number: number) =>
      house.request('POST /api/tax-filing-forms/generate', caller, {
        form_type: 'cit_quarterly',
        fiscal_year: 2026,
        period_number,
      })
    // Quarters run from 1 to 4, so 5 is no period. A company in Hong Kong is refused for its
    // jurisdiction even with a valid quarter.
    expect((await ask(company, 5)).status).toBe(422)
    expect((await ask(await house.owner('HK'), 1)).body.code).toBe('JURISDICTION_TAX_MISMATCH')
  })
})

describe('beyond its page', () => {
  // Runs the closing checks for the month that ends on endDate and picks one by its key. If there
  // is no such check, both values are undefined.
  const vatCheck = async (company: Company, endDate: string, key = 'vat_return') => {
    const period = { startDate: `${endDate.slice(0, 7)}-01`, endDate }
    const checks = await house.database.transact(company, (db) => runCloseChecks(db, period, house.clock.now))
    const check = checks.find(({ checkKey }) => checkKey === key)
    return [check?.status, check?.message]
  }

  it('is asked for when the period is closed, and again once the books have changed', async () => {
    const company = await house.owner()
    await book(company, '1002', '5001', '400000', '2026-11-05')
    // December ends the quarter, so its return is missing ('尚未确认', not yet confirmed). November
    // doesn't, and passes.
    expect(await vatCheck(company, '2026-12-31')).toEqual(['fail', expect.stringContaining('尚未确认')])
    expect((await vatCheck(company, '2026-11-30'))[0]).toBe('pass')
    await confirm(company, await generate(company, 'vat_small_scale', 4))
    expect((await vatCheck(company, '2026-12-31'))[0]).toBe('pass')
    // A single yuan in a month that the confirmed return covers is enough: its figures no longer
    // match the books ('有变化', changed).
    await book(company, '1002', '5001', '1', '2026-11-06')
    expect(await vatCheck(company, '2026-12-31')).toEqual(['fail', expect.stringContaining('有变化')])
    // The company becomes a general taxpayer from December, so the small-scale time now ends with
    // November. The changed return is therefore asked about at the end of November, and December
    // lacks a general return.
    for (const taxpayer_type of ['small_scale', 'general'])
      await house.request(`PATCH /api/workspaces/${company.workspaceId}`, company, { taxpayer_type })
    expect(await vatCheck(company, '2026-11-30')).toEqual(['fail', expect.stringContaining('有变化')])
    expect(await vatCheck(company, '2026-12-31')).toEqual(['fail', expect.stringContaining('尚未确认')])
  })

  // Sales of 200,000 are below the limit, so the 2,000 booked as tax needn't be paid. They remain
  // a liability until they are moved to income.
  it('tells of tax that small companies have booked and needn’t pay, until it is income', async () => {
    const company = await house.owner()
    const relief = async () => (await vatCheck(company, '2026-12-31', 'vat_relief'))[1]
    const sale: Lines = [
      ['1002', '202000', ''],
      ['5001', '', '200000'],
      ['2221', '', '2000'],
    ]
    await post(company, sale, '2026-11-05')
    await confirm(company, await generate(company, 'vat_small_scale', 4))
    // The check speaks up after the return is confirmed, which is what settles that the tax is
    // waived.
    expect(await relief()).toContain('¥2,000.00 仍在“应交税费”')
    // Moves the tax from 2221 to 5301 as income, after which nothing is left to tell of.
    await book(company, '2221', '5301', '2000', '2026-12-20')
    expect(await relief()).toBe('没有待结转的减免增值税')
  })

  it('tells of income tax that the books lack when a quarter is closed', async () => {
    const company = await house.owner()
    await book(company, '1002', '5001', '100000', '2026-11-05')
    const told = async (day: string) => (await vatCheck(company, day, 'income_tax_booked'))[1]
    // Without a confirmed return there is no tax figure to hold the books against, so the check
    // stays quiet.
    expect(await told('2026-12-31')).toBe('没有待计提的企业所得税')
    await confirm(company, await generate(company, 'cit_quarterly', 4))
    // 5 % of 100,000 are owed and none is booked. In November, which ends no quarter, the same gap
    // isn't mentioned.
    expect(await told('2026-12-31')).toContain('还有 ¥5,000.00 未计提')
    expect(await told('2026-11-30')).toBe('没有待计提的企业所得税')
    // Books the expense (5801) against taxes payable, and the gap is closed.
    await book(company, '5801', '2221', '5000', '2026-12-22')
    expect(await told('2026-12-31')).toBe('没有待计提的企业所得税')
  })

  it('is still offered for a year in which the company was another kind of taxpayer', async () => {
    const company = await house.owner()
    const become = (taxpayer_type: string) =>
      house.request(`PATCH /api/workspaces/${company.workspaceId}`, company, { taxpayer_type })
    const types = async (year: number) =>
      (await house.request(`GET /api/tax-filing-forms/types?fiscal_year=${year}`, company)).body.types
    // No type of taxpayer has been set yet, so both kinds of VAT return are offered.
    expect(await types(2026)).toEqual(['vat_small_scale', 'vat_general', 'cit_quarterly', 'cit_annual'])
    await become('small_scale')
    expect(await types(2026)).toEqual(['vat_small_scale', 'cit_quarterly', 'cit_annual'])
    await become('general')
    // The year of the change offers both kinds, as its small-scale months still need a return. The
    // year after offers the general one only.
    expect(await types(2026)).toEqual(['vat_small_scale', 'vat_general', 'cit_quarterly', 'cit_annual'])
    expect(await types(2027)).toEqual(['vat_general', 'cit_quarterly', 'cit_annual'])
  })

  it('is found by the assistant', async () => {
    const company = await house.owner()
    const ask = () => assistantOf(house).invoke(company, 'tax_filing_forms.query', {})
    // Asked before anything is generated, the assistant says that no return matches, which shows
    // that the later hit comes from the new draft.
    expect(JSON.stringify(await ask())).toContain('没有符合条件的申报表')
    await invoice(company, { day: '2026-07-01', sales: 400_000, rate: 1 })
    await generate(company, 'vat_small_scale', 3)
    // The answer puts the return into words: period, form, the tax due of 1 % on 400,000, and that
    // it is a draft.
    expect(JSON.stringify(await ask())).toContain(
      '2026年 第3季度 增值税纳税申报表（小规模纳税人）：应补（退）¥4,000.00，草稿',
    )
  })
})
