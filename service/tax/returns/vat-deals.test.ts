/*
 * Checks how VAT returns of general taxpayers draw their sales and taxes from vouchers and
 * invoices, and when the user is asked which voucher books which invoice. The tests go through the
 * HTTP API of one shared house: they post vouchers, generate the return of a month, answer its
 * questions and generate it again. The figures must count a deal once, however many papers tell of
 * it. Since the house and its clock are shared, the tests keep apart by setting up a company of
 * their own.
 */
import { describe, expect, it } from 'vitest'
import { bookkeeperOf, type Company, type Lines } from '../../testing/books.ts'
import { openHouse } from '../../testing/house.ts'
import { addInvoice } from '../../testing/invoices.ts'

const house = await openHouse()
const { post, openBelow } = bookkeeperOf(house)

/**
 * By default tax is posted straight to 2221. With hasOutputTax there is an account for output tax,
 * two levels below, and its parent has to be opened first.
 */
const generalTaxpayer = async ({ hasOutputTax = false } = {}) => {
  const company = await house.owner()
  await house.request(`PATCH /api/workspaces/${company.workspaceId}`, company, { taxpayer_type: 'general' })
  if (hasOutputTax) {
    await openBelow(company, '2221.01', '应交增值税')
    await openBelow(company, '2221.01.01', '销项税额')
  }
  return company
}

/**
 * Generates the return anew at each call, so a test calls it again after posting or answering to
 * see the new figures. The pairs put the net amount before the tax in sold, and the input tax
 * before the part transferred out in bought.
 */
const month = async (company: Company, period_number: number) => {
  const asked = { form_type: 'vat_general', fiscal_year: 2026, period_number }
  const { status, body } = await house.request('POST /api/tax-filing-forms/generate', company, asked)
  // The response body is the message of the assertion, so a refusal shows its reason.
  expect(status, JSON.stringify(body)).toBe(200)
  const { body: deals } = await house.request(`GET /api/tax-filing-forms/${body.id}/deals`, company)
  const { sales_amount_total, output_vat_total, input_vat_total, input_vat_transferred_out } = body.form_data
  return {
    id: body.id,
    sold: [sales_amount_total, output_vat_total],
    bought: [input_vat_total, input_vat_transferred_out],
    questions: deals.questions,
    untaxed: deals.untaxed,
  }
}

const partner = async ({ workspaceId }: Company, name: string): Promise<string> => {
  // Written straight to the database as superuser. The name serves as the code as well.
  const { rows } = await house.superuser.query(
    `insert into partners (workspace_id, id, code, name, partner_type)
     values ($1, gen_random_uuid(), $2, $2, 'customer') returning id`,
    [workspaceId, name],
  )
  return rows[0].id
}

/** An invoice for a customer, with 13 % of tax. */
const issue = async (company: Company, partner_id: string, day: string, net: number): Promise<string> => {
  const invoiced = {
    direction: 'output',
    name: '买方',
    day,
    amount: String(net),
    tax: (net * 0.13).toFixed(2),
  } as const
  const { id } = await addInvoice(house, company, invoiced)
  // The partner is linked in a second step, as the invoice is added without one. Vouchers can then
  // be posted for the same partner.
  await house.superuser.query('update business_vat_invoices set partner_id = $2 where id = $1', [id, partner_id])
  return id
}

const taxOn = { shared: '2221', own: '2221.01.01' }

// Runs once with a single account for all VAT and once with an account for output tax, since the
// return has to reach the same sales either way.
it.each(['shared', 'own'] as const)('owes the tax of what was sold or given away without income (%s)', async (kind) => {
  const company = await generalTaxpayer({ hasOutputTax: kind === 'own' })
  const tax = taxOn[kind]
  const van: Lines = [
    ['1002', '11300', ''],
    ['1606', '', '10000'],
    [tax, '', '1300'],
  ]
  const sold = await post(company, van, '2026-10-07')
  const samples: Lines = [
    ['5601', '930', ''],
    ['1405', '', '800'],
    [tax, '', '130'],
  ]
  await post(company, samples, '2026-10-08')
  // A machine that was bought, wages with the tax that is kept from them, surcharges, and stocks that were lost.
  const others: Lines[] = [
    [
      ['1601', '50000', ''],
      ['2221', '6500', ''],
      ['1002', '', '56500'],
    ],
    [
      ['2211', '9000', ''],
      ['2221', '', '90'],
      ['1002', '', '8910'],
    ],
    [
      ['5403', '156', ''],
      ['2221', '', '156'],
    ],
    [
      ['1901', '226', ''],
      ['1405', '', '200'],
      ['2221', '', '26'],
    ],
  ]
  // These entries all use the shared account, where only their other lines tell what kind of tax
  // they hold.
  for (const lines of kind === 'shared' ? others : []) await post(company, lines, '2026-10-09')
  const october = await month(company, 10)
  // The van gives 10000 with 1300 of tax. The samples cost 800, but their tax of 130 stands for
  // sales of 1000 at 13 %, so the sum is 11000 and 1430.
  expect(october.sold).toEqual(['11000.00', '1430.00'])
  // Of the shared entries the machine brings 6500 of input tax, and the lost stocks transfer 26
  // out. The 90 kept from wages and the 156 of surcharges must appear in neither pair.
  expect(october.bought).toEqual(kind === 'shared' ? ['6500.00', '26.00'] : ['0.00', '0.00'])

  expect(await bookkeeperOf(house).reverse(company, sold)).toBe(200)
  // With the van reversed only the samples are left: 130 / 0.13 = 1000.
  expect((await month(company, 10)).sold).toEqual(['1000.00', '130.00'])
})

// The output account is open but has no entry yet, while the account beside it takes a credit.
// That credit of 130, 13 % of the lost 1000, must show as transferred out and not as tax on a
// sale.
it('takes no input tax that is transferred out for a sale, before the first one is booked', async () => {
  const company = await generalTaxpayer({ hasOutputTax: true })
  await openBelow(company, '2221.01.02', '进项税额转出')
  const lost: Lines = [
    ['5711', '1130', ''],
    ['1405', '', '1000'],
    ['2221.01.02', '', '130'],
  ]
  await post(company, lost, '2026-10-09')
  const october = await month(company, 10)
  expect([october.sold, october.bought]).toEqual([
    ['0.00', '0.00'],
    ['0.00', '130.00'],
  ])
})

it('asks whether a voucher books an invoice of former books, and counts them once meanwhile', async () => {
  const company = await generalTaxpayer()
  const balances = [
    { accountCode: '1002', debitAmount: '1000', creditAmount: '0' },
    { accountCode: '3001', debitAmount: '0', creditAmount: '1000' },
  ]
  // The opening balances are as of 2026-08-31, so both invoices below date from the former books
  // while their vouchers fall in September.
  const takeover = { p_year: 2026, p_month: 8, p_as_of_date: '2026-08-31', p_balances: balances }
  expect((await house.request('POST /api/rpc/import_opening_balances', company, takeover)).body.success).toBe(true)
  const sale = { direction: 'output', name: '买方', day: '2026-08-31', amount: '1000', tax: '130' } as const
  const purchase = { name: '卖方', day: '2026-08-30', amount: '200', tax: '26' } as const
  const [sold, bought] = [await addInvoice(house, company, sale), await addInvoice(house, company, purchase)]
  const saleLines: Lines = [
    ['1122', '1130', ''],
    ['5001', '', '1000'],
    ['2221', '', '130'],
  ]
  const purchaseLines: Lines = [
    ['1405', '200', ''],
    ['2221', '26', ''],
    ['2202', '', '226'],
  ]
  const [saleVoucher, purchaseVoucher] = [
    await post(company, saleLines, '2026-09-03'),
    await post(company, purchaseLines, '2026-09-04'),
  ]
  const september = await month(company, 9)
  // Until the questions are answered, the vouchers are taken to book the August invoices, so
  // September counts neither of them.
  expect([september.sold, september.bought]).toEqual([
    ['0.00', '0.00'],
    ['0.00', '0.00'],
  ])
  const asked = september.questions.map(
    ({ invoice, vouchers }: { invoice: { id: string }; vouchers: { id: string }[] }) => [invoice.id, vouchers[0]?.id],
  )
  expect(asked).toEqual([
    [sold.id, saleVoucher],
    [bought.id, purchaseVoucher],
  ])
  // An empty list says that no voucher books the invoice. The sale voucher is then a deal of its
  // own and adds 1000 and 130 to September, whereas the purchase is confirmed as the old one and
  // stays out.
  const answers = [
    { invoice_id: sold.id, entry_ids: [] },
    { invoice_id: bought.id, entry_ids: [purchaseVoucher] },
  ]
  await house.request(`POST /api/tax-filing-forms/${september.id}/deals`, company, { answers })
  const told = await month(company, 9)
  expect([told.sold, told.bought, told.questions]).toEqual([['1000.00', '130.00'], ['0.00', '0.00'], []])
})

it('goes on asking for the other invoices of a voucher once one is known to be in it', async () => {
  const company = await generalTaxpayer()
  // The invoices come to 3000 net and the voucher to 5000, so both can be contained in it. Added
  // on top they would make 8000.
  const [first, second] = [
    await issue(company, await partner(company, '买方甲'), '2026-11-05', 1000),
    await issue(company, await partner(company, '买方乙'), '2026-11-05', 2000),
  ]
  const shop: Lines = [
    ['1122', '5650', ''],
    ['5001', '', '5000'],
    ['2221', '', '650'],
  ]
  const voucher = await post(company, shop, '2026-11-30')
  const asked = async () => {
    const { id, sold, questions } = await month(company, 11)
    return { id, sold, asked: questions.map(({ invoice }: { invoice: { id: string } }) => invoice.id) }
  }
  const before = await asked()
  expect(before).toMatchObject({ sold: ['5000.00', '650.00'], asked: [first, second] })
  const answers = [{ invoice_id: first, entry_ids: [voucher] }]
  await house.request(`POST /api/tax-filing-forms/${before.id}/deals`, company, { answers })
  // Answering for the first invoice neither changes the sales nor settles the second, which could
  // be in the same voucher.
  expect(await asked()).toMatchObject({ sold: ['5000.00', '650.00'], asked: [second] })
})

describe('an invoice that is booked in parts', () => {
  // Posts income with 13 % of tax for a partner: a net of 6000 gives 6780.00 receivable and 780.00
  // of tax.
  const sell = (company: Company, partner_id: string, day: string, net: number) =>
    post(
      company,
      [
        ['1122', (net * 1.13).toFixed(2), ''],
        ['5001', '', String(net)],
        ['2221', '', (net * 0.13).toFixed(2)],
      ],
      day,
      { partner_id },
    )
  type Paper = { id: string }
  type Question = { invoice: Paper; booked: Paper[]; vouchers: Paper[]; proposed: string[] }
  const idsOf = (papers: readonly Paper[]) => papers.map(({ id }) => id)
  const asked = async (company: Company, number: number) => {
    const { id, sold, questions } = await month(company, number)
    // Reduces the papers to their ids and sorts the vouchers, so that a comparison doesn't hang on
    // the order in which the API lists them.
    const about = questions.map(({ invoice, booked, vouchers, proposed }: Question) => ({
      invoice: invoice.id,
      booked: idsOf(booked),
      vouchers: idsOf(vouchers).sort(),
      proposed,
    }))
    return { id, sold: sold[0], about }
  }
  // Takes the vouchers by invoice id and gives back only the status, since some answers are meant
  // to be refused.
  const answer = async (company: Company, form: string, answers: Record<string, string[]>) => {
    const body = { answers: Object.entries(answers).map(([invoice_id, entry_ids]) => ({ invoice_id, entry_ids })) }
    return (await house.request(`POST /api/tax-filing-forms/${form}/deals`, company, body)).status
  }

  it('counts once, and is asked about until each part is known', async () => {
    const company = await generalTaxpayer()
    const buyer = await partner(company, '买方')
    const [large, small] = [
      await issue(company, buyer, '2026-11-05', 10_000),
      await issue(company, buyer, '2026-11-06', 2000),
    ]
    await sell(company, buyer, '2026-11-06', 2000)
    // Sorted by id to match what asked returns, so the first element needn't be the voucher of
    // 6000.
    const parts = [
      await sell(company, buyer, '2026-11-05', 6000),
      await sell(company, buyer, '2026-11-20', 3000),
    ].sort()
    const november = await asked(company, 11)
    // The parts come to 9000 of the invoiced 10000. As they don't add up, they are offered but not
    // proposed.
    const question = { invoice: large, booked: [], vouchers: parts, proposed: [] }
    // Sales are the two invoices, 10000 and 2000. The parts of 6000 and 3000 are inside the large
    // one and add nothing.
    expect(november).toMatchObject({ sold: '12000.00', about: [question] })
    // The small invoice has a voucher of exactly its own amount and raises no question, so
    // vouchers can't be assigned to it here.
    expect(await answer(company, november.id, { [small]: parts })).toBe(409)
    expect(await answer(company, november.id, { [large]: parts })).toBe(200)
    expect(await asked(company, 11)).toMatchObject({ sold: '12000.00', about: [] })

    // Moves the shared clock on by a minute, so that what follows comes after the first answer.
    // Nothing here sets it back.
    house.clock.now = new Date(house.clock.now.getTime() + 60_000)
    const rest = await sell(company, buyer, '2026-11-21', 1000)
    const again = await asked(company, 11)
    // Now 6000 + 3000 + 1000 reaches the invoiced 10000, so the last voucher is proposed as the
    // missing part.
    expect(again).toMatchObject({ sold: '12000.00', about: [{ invoice: large, vouchers: [rest], proposed: [rest] }] })
    expect(again.about[0].booked.sort()).toEqual(parts)
    // An answer has to name the whole set of vouchers: the new one alone is refused, and with the
    // known parts it passes.
    expect(await answer(company, november.id, { [large]: [rest] })).toBe(409)
    expect(await answer(company, november.id, { [large]: [...parts, rest] })).toBe(200)
    expect(await asked(company, 11)).toMatchObject({ sold: '12000.00', about: [] })
  })

  it('is asked about again when a later month books more of it', async () => {
    const company = await generalTaxpayer()
    const buyer = await partner(company, '买方')
    const invoice = await issue(company, buyer, '2026-10-05', 10_000)
    const first = await sell(company, buyer, '2026-10-05', 6000)
    const october = await asked(company, 10)
    // October counts the full invoice of 10000, although only 6000 of it is booked there.
    expect(october).toMatchObject({ sold: '10000.00', about: [{ invoice, vouchers: [first] }] })
    await answer(company, october.id, { [invoice]: [first] })
    const second = await sell(company, buyer, '2026-11-05', 4000)
    const november = await asked(company, 11)
    // The first voucher is known from October's answer, and 4000 is just what is missing, hence
    // the proposal. Meanwhile November counts nothing, because October already has the whole
    // invoice.
    const question = { invoice, booked: [first], vouchers: [second], proposed: [second] }
    expect(november).toMatchObject({ sold: '0.00', about: [question] })
    // Naming only the first voucher says that the second is a separate sale, which puts its 4000
    // into November. The answer after it adds the second voucher and takes the 4000 out again.
    await answer(company, november.id, { [invoice]: [first] })
    expect(await asked(company, 11)).toMatchObject({ sold: '4000.00', about: [] })
    await answer(company, november.id, { [invoice]: [first, second] })
    expect(await asked(company, 11)).toMatchObject({ sold: '0.00', about: [] })
    // Answers given through November's return must leave October's sales as they were.
    expect(await asked(company, 10)).toMatchObject({ sold: '10000.00', about: [] })
  })

  it('can have taken the voucher of another one that isn’t booked', async () => {
    const company = await generalTaxpayer()
    const buyer = await partner(company, '买方')
    const [large, small] = [
      await issue(company, buyer, '2026-11-05', 10_000),
      await issue(company, buyer, '2026-11-06', 2000),
    ]
    // Together the vouchers make up the large invoice, 6000 + 4000. The second bears the day of
    // the small invoice, so both invoices are asked about.
    const parts = [await sell(company, buyer, '2026-11-05', 6000), await sell(company, buyer, '2026-11-06', 4000)]
    const { id, about } = await asked(company, 11)
    expect(about.map(({ invoice }: { invoice: string }) => invoice)).toEqual([large, small])
    // Both answers go in one request. With all vouchers taken by the large invoice, the small one
    // counts from its paper alone, and sales are 10000 + 2000.
    expect(await answer(company, id, { [large]: parts, [small]: [] })).toBe(200)
    expect(await asked(company, 11)).toMatchObject({ sold: '12000.00', about: [] })
  })
})

it('counts an advance when it is taxed, and not again when it is earned', async () => {
  const company = await generalTaxpayer({ hasOutputTax: true })
  const advance: Lines = [
    ['1002', '11300', ''],
    ['2203', '', '10000'],
    ['2221.01.01', '', '1300'],
  ]
  await post(company, advance, '2026-10-07')
  const earn = (amount: string, day: string): Promise<string> =>
    post(
      company,
      [
        ['2203', amount, ''],
        ['5001', '', amount],
      ],
      day,
    )
  // October's 4000 comes out of the taxed advance and leaves 6000 of it, so October still shows
  // just the 10000 of the advance.
  await earn('4000', '2026-10-31')
  await earn('6500', '2026-11-30')
  expect((await month(company, 10)).sold).toEqual(['10000.00', '1300.00'])
  const november = await month(company, 11)
  // Of the 6500 earned, 6000 uses up the advance. The other 500 has never been taxed, so it counts
  // as sales with no tax and is listed as untaxed.
  expect([november.sold, november.untaxed.total]).toEqual([['500.00', '0.00'], '500.00'])
  await post(company, advance, '2026-12-01')
  const delivery: Lines = [
    ['2203', '10000', ''],
    ['1122', '5650', ''],
    ['5001', '', '15000'],
    ['2221.01.01', '', '650'],
  ]
  await post(company, delivery, '2026-12-20')
  // The new advance brings 10000 and 1300. The delivery earns 15000, of which 10000 was that
  // advance, so it adds 5000 and its tax of 650.
  expect((await month(company, 12)).sold).toEqual(['15000.00', '1950.00'])
})

it('takes forgotten tax out of the income that holds it', async () => {
  const company = await generalTaxpayer({ hasOutputTax: true })
  const partner_id = await partner(company, '买方')
  await issue(company, partner_id, '2026-11-06', 10_000)
  const lines: Lines = [
    ['1122', '11300', ''],
    ['5001', '', '11300'],
  ]
  await post(company, lines, '2026-11-07', { partner_id })
  const november = await month(company, 11)
  // The whole 11300 was booked as income, but the invoice shows 1300 of it to be tax. Sales are
  // therefore 10000, and nothing is left as untaxed.
  expect([november.sold, november.untaxed.count]).toEqual([['10000.00', '1300.00'], 0])
})

it.each(['shared', 'own'] as const)('owes tax that a second voucher takes out of income (%s)', async (kind) => {
  const company = await generalTaxpayer({ hasOutputTax: kind === 'own' })
  const sale: Lines = [
    ['1002', '2260', ''],
    ['5001', '', '2260'],
  ]
  await post(company, sale, '2026-11-11')
  expect((await month(company, 11)).untaxed.count).toBe(1)
  // Moves 260 from income to tax. What remains of the sale is 2260 - 260 = 2000, and 260 is 13 %
  // of that.
  const correction: Lines = [
    ['5001', '260', ''],
    [taxOn[kind], '', '260'],
  ]
  await post(company, correction, '2026-11-12')
  const november = await month(company, 11)
  expect([november.sold, november.untaxed.count]).toEqual([['2000.00', '260.00'], 0])
  await post(company, sale, '2026-11-13')
  // A second sale of the same amount has no correction of its own, so it must be listed as untaxed
  // again.
  expect((await month(company, 11)).untaxed.count).toBe(1)
})

it('takes no other voucher for an invoice than those that it offers', async () => {
  const company = await generalTaxpayer()
  const invoiced = { direction: 'output', name: '买方', day: '2026-11-06', amount: '1000', tax: '130' } as const
  const { id: invoice_id } = await addInvoice(house, company, invoiced)
  const untaxed = await post(
    company,
    [
      ['1002', '90', ''],
      ['5001', '', '90'],
    ],
    '2026-11-07',
  )
  // The rent has the same total as the invoice, 1130, but it is an expense and no income, so it
  // must not be offered for a sale.
  const rent = await post(
    company,
    [
      ['5602', '1130', ''],
      ['1002', '', '1130'],
    ],
    '2026-11-07',
  )
  const { id } = await month(company, 11)
  const answer = (...entry_ids: string[]) =>
    house.request(`POST /api/tax-filing-forms/${id}/deals`, company, { answers: [{ invoice_id, entry_ids }] })
  expect((await answer(rent)).body.code).toBe('TAX_FILING_DEAL_NOT_OFFERED')
  // Here even an empty answer is refused, unlike in the tests where the invoice has been asked
  // about.
  expect((await answer()).body.code).toBe('TAX_FILING_DEAL_NOT_OFFERED')
  // The income without tax is accepted for the invoice, although its 90 is far from 1130. It then
  // no longer counts as untaxed, and the rent stays refused.
  expect((await answer(untaxed)).status).toBe(200)
  expect((await answer(rent)).status).toBe(409)
  expect((await month(company, 11)).untaxed.count).toBe(0)
})
