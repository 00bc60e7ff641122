/*
 * Exercises tax rules over HTTP, from drafting and approval to the tax that calculators and
 * returns work out, and checks the reminders sent before things run out. All tests share one house
 * with one database and one clock, so a rule left published or a clock left ahead would change the
 * results of later tests. Helpers build a valid draft, take it through its three steps and post
 * sales for a fresh company. Expected amounts rest on the rules already in the database, above all
 * the 1% rate for small-scale taxpayers, which applies again once a test's own rule is retired.
 */
import { describe, expect, it } from 'vitest'
import { chanceFrom } from '#domain/chance.ts'
import { addDays } from '#domain/dates.ts'
import { isInForce } from '#domain/tax/rules.ts'
import { runJobsDue } from '../../core/jobs/jobs.ts'
import { jobs } from '../../jobs.ts'
import { bookkeeperOf, type Company } from '../../testing/books.ts'
import { openHouse } from '../../testing/house.ts'
import { isChosen, rulesWithVersions } from './records.ts'

const house = await openHouse()
const { post } = bookkeeperOf(house)
const editor = await house.operator('rules:read', 'rules:manage')

/**
 * Registers the address and then confirms the tax location; the region test relies on the address
 * deciding which regional rules hold.
 */
async function companyAt(address = '浙江省杭州市西湖区文三路 1 号'): Promise<Company> {
  const owner = await house.owner()
  await house.request(`PATCH /api/workspaces/${owner.workspaceId}`, owner, { registered_address: address })
  await house.request(`POST /api/workspaces/${owner.workspaceId}/tax-location/confirm`, owner)
  return owner
}

const smallScale = [{ field: 'taxpayer_type', operator: 'eq', value: 'small_scale' }]

/**
 * A complete draft in which `more` overrides any default. The default sample expects 0 from a base
 * of 0, which fits every percentage; drafts with a fixed amount or a formula that are to be
 * approved bring their own sample.
 */
const draftOf = (rule_key: string, calculation: object, more: object = {}) => ({
  rule_key,
  rule_type: 'vat_rate',
  name: `规则 ${rule_key}`,
  description: null,
  conditions: smallScale,
  calculation,
  effective_from: '2026-01-01',
  effective_to: null,
  priority: 95,
  authority_title: '公告',
  authority_reference: '第一条',
  authority_url: 'https://www.chinatax.gov.cn/a',
  deterministic_fixtures: [{ name: '', base_amount: 0, context: {}, expected_amount: 0 }],
  change_reason: '测试',
  ...more,
})

const step = (id: string, name: string, version_number = 1, by = editor) =>
  house.request(`POST /api/admin/tax-rules/${id}/${name}`, by, { version_number })

/**
 * The order matters, since a draft can't be published directly. The answer's body is the assertion
 * message, so a failing step shows its reason.
 */
async function publish(id: string, version = 1) {
  for (const name of ['submit-review', 'approve', 'publish']) {
    const { status, body } = await step(id, name, version)
    expect(status, JSON.stringify(body)).toBe(200)
  }
}

/**
 * Publishes version 1, the number a newly created rule starts with.
 */
async function publishNew(...draft: Parameters<typeof draftOf>): Promise<string> {
  const { status, body } = await house.request('POST /api/admin/tax-rules', editor, draftOf(...draft))
  expect(status, JSON.stringify(body)).toBe(200)
  await publish(body.id)
  return body.id
}
const retire = (id: string) => house.request(`DELETE /api/admin/tax-rules/${id}`, editor)
/**
 * Finds rules that the tests didn't create, whose keys are known but whose ids aren't. Answers
 * undefined if no rule has the key.
 */
const ruleWithKey = async (key: string) =>
  (await house.request('GET /api/admin/tax-rules', editor)).body.find(
    (one: { rule_key: string }) => one.rule_key === key,
  )

const percent = (rate: number) => ({ type: 'percentage', rate })
const sampleOf = (base_amount: number, expected_amount: number) => ({
  deterministic_fixtures: [{ name: '样例', base_amount, context: {}, expected_amount }],
})

/**
 * `parts` divides the sales by the day from which each share counts, for periods in which the rate
 * changes.
 */
const vat = (company: Company, start: string, end: string, total_sales: number | string, parts?: object[]) =>
  house.request('POST /api/tax/vat', company, {
    taxpayer_type: 'small_scale',
    period_start_date: start,
    period_end_date: end,
    financial_data: { total_sales },
    parts,
  })
/**
 * The period number counts in the form's own unit: 3 is July to September for vat_small_scale,
 * while 12 is December for vat_general.
 */
const generate = (company: Company, form_type: string, period_number: number) =>
  house.request('POST /api/tax-filing-forms/generate', company, { form_type, fiscal_year: 2026, period_number })
/**
 * Posts a balanced entry with the same amount on both sides; the 5001 line is what the returns
 * count as sales.
 */
const sell = (company: Company, amount: string, date: string) =>
  post(
    company,
    [
      ['1002', amount, ''],
      ['5001', '', amount],
    ],
    date,
  )

describe('a published rule', () => {
  it('holds in every company from its first day on, and not an hour before', async () => {
    const companies = [await companyAt(), await companyAt('四川省成都市锦江区春熙路 1 号')]
    const id = await publishNew('vat.test.coming.2', percent(0.02), {
      effective_from: '2026-12-25',
      ...sampleOf(100, 2),
    })
    const begin = house.clock.now
    const hasRule = async () => {
      // Each call makes new tokens, so no caller carries one that was issued at another setting of
      // the clock.
      const answers = await Promise.all(
        companies.map(async ({ id: person, workspaceId }) => {
          const caller = { id: person, workspaceId, token: await house.tokenFor(person) }
          return (await house.request('GET /api/tax-policies', caller)).body.policies
        }),
      )
      return answers.map((policies) =>
        policies.some((one: { rule_key: string }) => one.rule_key === 'vat.test.coming.2'),
      )
    }
    // The last second before the day and its first moment, in Chinese time. In UTC both fall on 24
    // December, so a day taken from UTC would fail the second check.
    house.clock.now = new Date('2026-12-24T23:59:59+08:00')
    expect(await hasRule()).toEqual([false, false])
    house.clock.now = new Date('2026-12-25T00:00:00+08:00')
    expect(await hasRule()).toEqual([true, true])
    house.clock.now = begin
    // With the clock set back, the day in the query alone has to bring up the coming rule.
    const ahead = await house.request('GET /api/tax-policies?day=2026-12-25', companies[0] as Company)
    expect(ahead.body.policies[0]).toMatchObject({ rule_key: 'vat.test.coming.2', conditions: smallScale })
    const payable = async (day: string) => (await vat(companies[0] as Company, day, day, 200_000)).body.vat_payable
    // 200,000 at 1% is 2,000 on the day before, and at 2% it is 4,000 from the first day on.
    expect([await payable('2026-12-24'), await payable('2026-12-25')]).toEqual(['2000.00', '4000.00'])
    await retire(id)
    expect(await payable('2026-12-25')).toBe('2000.00')
  })

  it('gives calculator and return the same tax, also where the rate changes within the quarter', async () => {
    const company = await companyAt()
    await sell(company, '400000', '2026-07-15')
    await sell(company, '100012.75', '2026-09-10')
    const { body: draft } = await generate(company, 'vat_small_scale', 3)
    // 400,000 + 100,012.75 = 500,012.75, of which 1% is 5,000.1275, rounded to 5,000.13.
    expect(draft.form_data.tax_payable).toBe('5000.13')

    // The new rate begins inside the quarter that has already been drafted, so the draft's figures
    // no longer match the rules and confirming it must be refused.
    const id = await publishNew('vat.test.rate.2', percent(0.02), { effective_from: '2026-09-01', ...sampleOf(100, 2) })
    const confirmed = await house.request(`PUT /api/tax-filing-forms/${draft.id}/confirm`, company)
    expect([confirmed.status, confirmed.body.code]).toEqual([409, 'TAX_FILING_FORM_OUTDATED'])

    // One sum for the whole quarter doesn't say how much was sold under each rate, so the refusal
    // names the two stretches to be told apart.
    const whole = await vat(company, '2026-07-01', '2026-09-30', '500012.75')
    expect([whole.status, whole.body.message]).toEqual([
      422,
      expect.stringContaining('2026-07-01 至 2026-08-31、2026-09-01 至 2026-09-30'),
    ])
    const told = await vat(company, '2026-07-01', '2026-09-30', '500012.75', [
      { start: '2026-07-01', total_sales: '400000' },
      { start: '2026-09-01', total_sales: '100012.75' },
    ])
    // 400,000 at 1% is 4,000 and 100,012.75 at 2% is 2,000.255, together 6,000.255, rounded to
    // 6,000.26.
    expect(told.body.vat_payable).toBe('6000.26')
    const { body: again } = await generate(company, 'vat_small_scale', 3)
    // The return splits the sales itself by the dates of the entries. Its tax_amount stays at 3%
    // of all sales, 15,000.3825, rounded to 15,000.38; only tax_payable follows the lower rates.
    expect(again.form_data).toMatchObject({ tax_amount: '15000.38', tax_payable: '6000.26' })
    expect(again.rule.version_id).toBe(told.body.rule.version_id)
    await retire(id)
  })

  it('keeps its line in the return of general taxpayers when its rate changes', async () => {
    const company = await companyAt()
    await house.request(`PATCH /api/workspaces/${company.workspaceId}`, company, { taxpayer_type: 'general' })
    // The first line carries sales and tax together, so the entry balances: 100,000 + 13,000 on
    // one side, the two parts on the other.
    const sellTaxed = (sales: number, tax: number, date: string) =>
      post(
        company,
        [
          ['1122', String(sales + tax), ''],
          ['5001', '', String(sales)],
          ['2221', '', String(tax)],
        ],
        date,
      )
    await sellTaxed(100_000, 13_000, '2026-12-10')
    // This tax is 12% of its sales, the rate that begins on 16 December, while the entry before it
    // still has 13% and the one after it 9%.
    await sellTaxed(50_000, 6000, '2026-12-20')
    await sellTaxed(1000, 90, '2026-12-20')
    // This rule was there before the test, so its version number is kept, both to save a successor
    // and to restore the rule at the end.
    const { id, version_number: before } = await ruleWithKey('vat.general.rate.13')
    const conditions = [{ field: 'taxpayer_type', operator: 'eq', value: 'general' }]
    const next = draftOf('vat.general.rate.13', percent(0.12), {
      conditions,
      priority: 60,
      effective_from: '2026-12-16',
      version_number: before,
      ...sampleOf(100, 12),
    })
    // The name still says 13% while the rate is 12%. Saving and submitting accept that; approval
    // is where it is refused.
    const outdated = await house.request(`PUT /api/admin/tax-rules/${id}`, editor, {
      ...next,
      name: '一般纳税人税率13%',
    })
    await step(id, 'submit-review', outdated.body.version_number)
    expect((await step(id, 'approve', outdated.body.version_number)).body.message).toContain('仍写着以前的 13%')
    await step(id, 'reject', outdated.body.version_number)
    // The rejected version isn't edited: a further one is saved after it, with the name from
    // draftOf, which has no "13%" in it.
    const { status, body: version } = await house.request(`PUT /api/admin/tax-rules/${id}`, editor, {
      ...next,
      version_number: outdated.body.version_number,
    })
    expect(status, JSON.stringify(version)).toBe(200)
    await publish(id, version.version_number)
    const { body } = await generate(company, 'vat_general', 12)
    // The line keeps its name and takes both rates: 13,000 + 6,000 = 19,000. The 90 at 9% stays in
    // its own line, and the rate shown is the newer one.
    expect(body.form_data).toMatchObject({
      output_vat_13: '19000.00',
      output_vat_13_rate: '0.12',
      output_vat_9: '90.00',
    })
    // Retiring would take the 13% rule away altogether, so the database is put back directly: the
    // forms go first, then the newer versions, and last the end date that the successor had set on
    // the earlier version.
    await house.superuser.query('delete from tax_filing_forms')
    await house.superuser.query('delete from tax_rule_versions where rule_id = $1 and version_number > $2', [
      id,
      before,
    ])
    await house.superuser.query(
      'update tax_rule_versions set selection_end_date = null where rule_id = $1 and version_number = $2',
      [id, before],
    )
  })

  it('makes income tax the same in calculator, quarterly and annual return', async () => {
    const company = await companyAt()
    await sell(company, '1000000', '2026-12-10')
    // With sales of 1,000,000 and no costs posted, taxable income stays under this limit, so the
    // rule applies and 7% gives 70,000.
    const size = [{ field: 'taxable_income', operator: 'lte', value: 2_000_000 }]
    const id = await publishNew('cit.test.young.7', percent(0.07), {
      rule_type: 'income_tax_rate',
      conditions: size,
      ...sampleOf(100, 7),
    })
    const calculated = await house.request('POST /api/tax/income-tax', company, {
      period: 'annual',
      period_end_date: '2026-12-31',
      financial_data: { total_revenue: '1000000' },
    })
    expect(calculated.body).toMatchObject({ tax_payable: '70000.00', is_small_micro: true })
    const quarterly = (await generate(company, 'cit_quarterly', 4)).body
    const annual = (await generate(company, 'cit_annual', 12)).body
    expect([quarterly.form_data.tax_amount, annual.form_data.tax_amount]).toEqual(['70000.00', '70000.00'])
    // Equal amounts could still come from different rules, so the version ids are compared too: a
    // set of size 1 means all three used the same version.
    const versions = [calculated.body, quarterly, annual].map(({ rule }) => rule.version_id)
    expect(new Set(versions).size).toBe(1)
    await retire(id)
  })

  it('holds in its region alone', async () => {
    const id = await publishNew('vat.test.zhejiang.2', percent(0.02), { jurisdiction: 'CN-ZJ', ...sampleOf(100, 2) })
    // Each call makes a new company, so the address is what differs between the two: 2% of 200,000
    // in Zhejiang, and the general 1% elsewhere.
    const payable = async (address: string) =>
      (await vat(await companyAt(address), '2026-12-01', '2026-12-31', 200_000)).body.vat_payable
    expect(await payable('浙江省杭州市西湖区文三路 1 号')).toBe('4000.00')
    expect(await payable('四川省成都市锦江区春熙路 1 号')).toBe('2000.00')
    await retire(id)
  })

  it.each([
    ['formula', { type: 'formula', formula: 'amount / (amount - 100000) * 3' }, 300_000, '4.50', '公式'],
    ['fixed', { type: 'fixed', rate: 100.5 }, 300_000, '100.50', '固定金额'],
  ])(
    'without a rate (%s) taxes in calculators, and returns refuse by its name',
    async (name, calculation, sales, tax, kind) => {
      const company = await companyAt()
      await sell(company, '300000', '2026-12-10')
      // The sample repeats the case calculated below. For the formula, 300,000 / (300,000 -
      // 100,000) * 3 = 4.5; the fixed amount is 100.50 whatever the sales.
      const expected = sampleOf(sales, Number(tax))
      const id = await publishNew(`vat.test.${name}.1`, calculation, expected)
      expect((await vat(company, '2026-12-01', '2026-12-31', sales)).body.vat_payable).toBe(tax)
      // A return has to state a rate, which neither kind has, so it names the rule and its kind
      // instead of showing a tax that it can't explain.
      const { status, body } = await generate(company, 'vat_small_scale', 4)
      expect([status, body.code]).toEqual([422, 'TAX_RULE_WITHOUT_RATE'])
      expect(body.message).toContain(`“规则 vat.test.${name}.1”按${kind}`)
      // Sales of 100,000 make the formula's divisor zero, which must end in a refusal. The fixed
      // amount has no divisor and still answers 200.
      const broken = await vat(company, '2026-12-01', '2026-12-31', 100_000)
      expect([broken.status, broken.body.code]).toEqual(
        name === 'formula' ? [422, 'TAX_RULE_FORMULA'] : [200, undefined],
      )
      await retire(id)
    },
  )

  it('is missed by name where it says the rate of the law', async () => {
    // The 1% rule remains, yet the return also needs the rate of the law, 3%, and must say by name
    // which rule it misses.
    const company = await companyAt()
    const standard = await ruleWithKey('vat.small-scale.rate.3')
    await retire(standard.id)
    const { status, body } = await generate(company, 'vat_small_scale', 4)
    expect([status, body.message]).toEqual([422, expect.stringContaining('小规模纳税人征收率3%')])
    // Retirement is undone directly in the database, because later tests expect this rule, and
    // reviving it through the API would leave another version behind.
    await house.superuser.query('update tax_rules set retired_at = null where id = $1', [standard.id])
  })
})

describe('a version', () => {
  it.each([
    [
      'a fact that nothing fills in',
      { conditions: [{ field: 'montly_sales', operator: 'lt', value: 1 }] },
      'monthly_sales',
    ],
    [
      'a value outside the list',
      { conditions: [{ field: 'taxpayer_type', operator: 'eq', value: '"x"' }] },
      'small_scale',
    ],
    ['a text compared by size', { conditions: [{ field: 'category', operator: 'lt', value: 1 }] }, '不是数字'],
    ['three decimals', { calculation: { type: 'fixed', rate: 100.005 } }, '两位小数'],
    ['a rate above 1', { calculation: percent(3) }, '0 到 1'],
    ['a formula with other words', { calculation: { type: 'formula', formula: 'amount * rate' } }, '不受支持'],
    ['an end before its beginning', { effective_to: '2025-12-31' }, '失效日期'],
    ['a link that runs code', { authority_url: 'javascript:alert(1)' }, 'http'],
    ['a key of two parts', { rule_key: 'vat.test' }, '三段'],
    ['a place elsewhere', { jurisdiction: 'HK' }, '地区'],
  ])('is refused with %s', async (_, more, text) => {
    // The draft is valid apart from `more`, so the refusal has to come from that one fault. The
    // expected text shows that the message helps: for the misspelt montly_sales it must offer
    // monthly_sales.
    const draft = draftOf('vat.test.refused.1', percent(0.01), more)
    const { status, body } = await house.request('POST /api/admin/tax-rules', editor, draft)
    expect([status, JSON.stringify(body)]).toEqual([422, expect.stringContaining(text)])
  })

  it('is approved only when its sample comes out, in exact decimals', async () => {
    const start = async (base: number, expected: number) => {
      const draft = draftOf(
        `vat.test.sample.n${base * 100}-${expected * 1000}`,
        percent(0.010000000000000002),
        sampleOf(base, expected),
      )
      const { body } = await house.request('POST /api/admin/tax-rules', editor, draft)
      expect(body.calculation.rate).toBe(0.01)
      await step(body.id, 'submit-review')
      return step(body.id, 'approve')
    }
    // 33.5 at 1% is 0.335. This expectation passes although the result is shown as 0.34, so it
    // needn't be rounded beforehand; 0.5 is refused, with both amounts in the message.
    expect((await start(33.5, 0.335)).body.status).toBe('approved')
    const { status, body } = await start(33.5, 0.5)
    expect([status, body.message]).toEqual([422, expect.stringMatching(/0\.34 元，预期 0\.5 元/)])
  })

  it('is decided once, by people who have seen it', async () => {
    const { body: rule } = await house.request(
      'POST /api/admin/tax-rules',
      editor,
      draftOf('vat.test.steps.1', percent(0)),
    )
    // The refusal also tells the present status, and the draft stays a draft.
    expect((await step(rule.id, 'publish')).body).toMatchObject({
      status: 'draft',
      message: expect.stringContaining('草稿'),
    })
    await step(rule.id, 'submit-review')
    // Eight approvals at once must all succeed: whoever comes after the first finds the version
    // approved and gets the same answer, not an error.
    const approvals = await Promise.all(Array.from({ length: 8 }, () => step(rule.id, 'approve')))
    expect(approvals.map(({ body }) => body.status)).toEqual(Array(8).fill('approved'))

    const next = draftOf('vat.test.steps.1', percent(0.05), sampleOf(100, 5))
    // Neither save says which version it has seen, so both are accepted. The lock on the rule
    // makes them take turns and get different numbers; sorting is needed because either may come
    // first.
    const saves = await Promise.all(
      [1, 2].map(() => house.request(`PUT /api/admin/tax-rules/${rule.id}`, editor, next)),
    )
    expect(saves.map(({ body }) => body.version_number).sort()).toEqual([2, 3])
    // Version 3 is the newest by now, so having seen only version 2 is a conflict, and the answer
    // carries the number to look at.
    const unseen = await house.request(`PUT /api/admin/tax-rules/${rule.id}`, editor, { ...next, version_number: 2 })
    expect([unseen.status, unseen.body.version_number]).toEqual([409, 3])
    const stale = await step(rule.id, 'publish', 1)
    expect([stale.status, stale.body.message]).toEqual([409, expect.stringContaining('版本 3')])
    // A rule's key is fixed once it is created, and creating a second rule with the same key is a
    // conflict as well.
    expect(
      (await house.request(`PUT /api/admin/tax-rules/${rule.id}`, editor, { ...next, rule_key: 'a.b.c' })).status,
    ).toBe(422)
    expect((await house.request('POST /api/admin/tax-rules', editor, next)).status).toBe(409)
    // Reading rights alone don't allow a step, even with the right version number.
    const reader = await house.operator('rules:read')
    expect((await step(rule.id, 'submit-review', 3, reader)).status).toBe(403)
  })

  it('takes over from its first day on, and a retired rule comes back with its old ones', async () => {
    const key = 'vat.test.handover.1'
    const from = (effective_from: string, rate: number) =>
      draftOf(key, percent(rate), { effective_from, priority: 1, ...sampleOf(100, rate * 100) })
    const id = await publishNew(key, percent(0.01), from('2026-01-01', 0.01))
    // The rate follows the version number, 0.02 for version 2, so the calculation in force reveals
    // which version applies.
    const add = async (version: number, day: string) => {
      await house.request(`PUT /api/admin/tax-rules/${id}`, editor, from(day, version / 100))
      await publish(id, version)
    }
    // Version 3 is published after version 2 but begins before it, so ends must follow the order
    // of beginnings and not that of numbers.
    await add(2, '2027-04-01')
    await add(3, '2027-01-01')
    const { body: versions } = await house.request(`GET /api/admin/tax-rules/${id}/versions`, editor)
    // Each end is the day before the next beginning: version 1 gives way to 3 on 1 January and 3
    // to 2 on 1 April, while 2 stays open.
    expect(versions.map((one: Record<string, unknown>) => [one.version_number, one.selection_end_date])).toEqual([
      [3, '2027-03-31'],
      [2, null],
      [1, '2026-12-31'],
    ])
    expect(versions[2]).toMatchObject({ status: 'published', superseded_by_actor: '测试' })

    // Version 3 is the newest and gives the displayed number, but until 2027 version 1 still
    // calculates, at 1%.
    expect(await ruleWithKey(key)).toMatchObject({
      is_active: true,
      calculation_in_force: percent(0.01),
      version_number: 3,
    })
    house.later(1000)
    await retire(id)
    expect(await ruleWithKey(key)).toMatchObject({ is_active: false, status: 'retired' })
    expect((await step(id, 'publish', 3)).body.message).toContain('已停用')
    // statusOf counts a version created at the very moment of retirement as retired, so the clock
    // has to move on before version 4 is saved.
    house.later(1000)
    await add(4, '2028-01-01')
    // Version 4 begins only in 2028. The rule is active today because publishing it clears the
    // retirement and brings the earlier versions back.
    expect(await ruleWithKey(key)).toMatchObject({ is_active: true, retired_at: null, status: 'published' })
  })

  it('is the only one of its day, whatever is published, retired and revived in whatever order', async () => {
    const chance = chanceFrom(18)
    // Adding 1 before rounding down lets `most` itself come out: 10.4 becomes 10.
    const upTo = (most: number) => Math.floor(chance.between(0, most + 1))
    const key = 'vat.test.random.1'
    const begin = '2026-06-01'
    const next = () => {
      const effective_from = addDays(begin, upTo(10))
      // An end 0 days after the beginning makes a version that holds for a single day; null leaves
      // it open.
      const effective_to = upTo(3) === 0 ? addDays(effective_from, upTo(4)) : null
      return { effective_from, effective_to, priority: 1 }
    }
    // A second, simple model of the rule to check the real one against. Version n stands at place
    // n - 1, and retiring removes nothing from it, because the next publication revives the old
    // versions.
    const published = [next()]
    const id = await publishNew(key, percent(0), published[0])
    for (let act = 0; act < 12; act++) {
      house.later(1000)
      // Retirement may strike a rule that is already retired, and the outcome must be the same.
      const isRetired = upTo(3) === 0
      if (isRetired) await retire(id)
      else {
        const version = next()
        await house.request(`PUT /api/admin/tax-rules/${id}`, editor, draftOf(key, percent(0), version))
        published.push(version)
        await publish(id, published.length)
      }
      const versions = await house.database.transact({}, rulesWithVersions)
      const own = versions.find(([first]) => first?.ruleId === id) ?? []
      // Starts a day before the earliest possible beginning and runs to day 15, one past the
      // latest possible end, 10 + 4 = 14. So days before and after everything are checked too.
      for (let later = -1; later < 16; later++) {
        const day = addDays(begin, later)
        // The latest beginning counts, and of equal ones the one that was written last.
        const latest = published.reduce<number | undefined>((best, { effective_from: from }, place) => {
          const isBetter = best === undefined || from >= (published[best]?.effective_from ?? '')
          return from <= day && isBetter ? place : best
        }, undefined)
        const end = latest === undefined ? undefined : published[latest]?.effective_to
        // Once the latest version has ended, nothing holds: an earlier open one doesn't come back.
        // The end day itself still counts, and the dates compare correctly as text.
        const expected = isRetired || latest === undefined || (end && end < day) ? [] : [latest + 1]
        // Compares the whole list, so two versions holding on one day would fail as surely as
        // none.
        const found = own.filter((version) => isChosen(version) && isInForce(version, day))
        expect(found.map(({ versionNumber }) => versionNumber)).toEqual(expected)
      }
    }
  })

  it('names the rules that can hold beside it', async () => {
    const reduced = await ruleWithKey('vat.small-scale.rate.1')
    // Equality here, but mere containment below: exactly one rule goes before the 1% rate, while
    // others than the 3% rate may follow it. The rule for general taxpayers is not among them, as
    // it can't hold for the same company.
    expect(reduced.preceded_by).toEqual(['小规模纳税人月销售额未达到10万元免征'])
    expect(reduced.followed_by).toContain('小规模纳税人征收率3%')
    expect(reduced.followed_by).not.toContain('一般纳税人税率13%')
  })
})

it('tells those who keep the rules once of what runs out', async () => {
  const { rows } = await house.superuser.query('select email from users where id = $1', [editor.id])
  const mails = async () =>
    (
      await house.superuser.query('select subject, text from outbox where recipient = $1 order by subject', [
        rows[0].email,
      ])
    ).rows
  // Fills in due dates for all of 2027, so what is missing at the end of that year lies in 2028.
  const monthly_periods = Array.from({ length: 12 }, (_, index) => ({
    month: index + 1,
    due_date: `2027-${String(index + 1).padStart(2, '0')}-15`,
  }))
  await house.request('POST /api/admin/tax-calendar/bulk-import', editor, { year: 2027, monthly_periods })
  const runOn = async (day: string) => {
    // The jobs run three times a day, twice within a minute, so a reminder that isn't remembered
    // as sent would show up as a second mail.
    for (const time of ['00:10', '09:00', '09:01']) {
      house.clock.now = new Date(`${day}T${time}:00+08:00`)
      await runJobsDue(house.service, jobs)
    }
  }
  // The day before the reminders are due, nothing may be sent yet.
  await runOn('2027-11-30')
  expect(await mails()).toEqual([])
  await runOn('2027-12-01')
  // One number in the list means one mail, and the 4 counts its lines that end in 到期.
  expect((await mails()).map(({ text }) => text.match(/.*到期$/gm).length)).toEqual([4])
  // The two days together may add only one mail, about the missing due dates. It comes first
  // because the mails are sorted by subject. The clock stays in December 2027 afterwards, which a
  // test added below would have to reckon with.
  await runOn('2027-12-15')
  await runOn('2027-12-16')
  const [days, ...others] = await mails()
  expect(others).toHaveLength(1)
  expect(days.text).toContain('2028 年尚未配置截止日的月份：1、2、3')
})
