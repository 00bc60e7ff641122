/*
 * Tests the templates through the HTTP routes and checks the library's own consistency. One house
 * and one owner serve all tests. filled() gives each template a complete set of values, so a test
 * changes just the field it is about, and generate() sends them off.
 */
import { expect, it } from 'vitest'
import { type ContractTemplate, ContractTemplateCategories } from '#domain/legal/templates/template.ts'
import { openHouse } from '../../testing/house.ts'
import { clauses, templates } from './library/index.ts'

const house = await openHouse()
/**
 * This company has to be under mainland law, or the tests that expect no warnings would get the
 * one on law from elsewhere.
 */
const owner = await house.owner()

/** Something sound for each field, beginning with its own name where it is a text. */
const filled = ({ variables }: ContractTemplate, changes: object = {}) => ({
  ...Object.fromEntries(
    variables.map(({ name, type, options }) => [
      name,
      {
        text: options?.[0] ?? `甲${name}`,
        number: '12',
        date: name === 'ends' ? '2027-12-31' : '2027-01-01',
        boolean: true,
      }[type],
    ]),
  ),
  ...changes,
})
const generate = (template: ContractTemplate, changes: object = {}, more: object = {}) =>
  house.request('POST /api/contracts/generate', owner, {
    template_id: template.id,
    variables: filled(template, changes),
    ...more,
  })
/**
 * The cast hides a misspelt id, which then fails as soon as the template's variables are read.
 */
const named = (id: string) => templates.find((one) => one.id === id) as ContractTemplate

it('has a template in each category, and no label that stands in another one', () => {
  const categories = new Set(templates.map(({ category }) => category))
  expect(ContractTemplateCategories.filter(({ value }) => !categories.has(value))).toEqual([])
  for (const { variables } of templates) {
    const labels = variables.map(({ label }) => label)
    // Equal labels are passed over here, since a label always contains itself; the size of the set
    // below catches those.
    expect(labels.filter((label) => labels.some((other) => other !== label && other.includes(label)))).toEqual([])
    expect(new Set(labels).size).toBe(labels.length)
  }
})

it.each(templates.map((template) => [template.name, template] as const))('writes a whole %s', async (_, template) => {
  const ids = clauses.map(({ id }) => id)
  // Asks for every clause there is. The route keeps those that fit the type, so each template is
  // tried with all it can be offered.
  const { status, body } = await generate(template, {}, { clause_ids: ids })
  expect([status, body.warnings]).toEqual([200, []])
  // No field may be left unfilled. The one blank allowed is the guarantor's name, which 对甲方
  // follows.
  expect(body.content).not.toMatch(/\{\{|undefined|________________(?!对甲方)/)
  // The sample for a text contains the field's name, so this fails for a field that is asked for
  // but never written into the contract.
  for (const { name, type, options } of template.variables)
    if (type === 'text' && !options) expect(body.content).toContain(`甲${name}`)
  // The library's headings have no numbers; they are added when the contract is composed. The
  // pattern also fixes the order of title, first clause, 其他 and signatures.
  expect(body.content).toMatch(/^# .*## 第一条　.*## 第.+条　其他.*甲方（盖章）：\t乙方/s)
})

it('fills in one pass, and takes an untouched switch for a no', async () => {
  const sale = named('goods-sale')
  // The goods look like a field and a new heading. Neither may take effect: the braces stay as
  // typed and the line break becomes a space. The undefined overrides the true that filled() gives
  // the switch.
  const { body } = await generate(sale, { goods: '{{price}}\n## 第九条', special_invoice: undefined, price: '1200.5' })
  expect(body.content).toContain('出售{{price}} ## 第九条，')
  expect(body.content).toContain('增值税普通发票')
  expect(body.content).toContain('1,200.50元（大写：人民币壹仟贰佰元伍角整）')
})

// Each row spoils one field of a sound set. The lease ends a day before the 2027-01-01 on which
// filled() has it begin, and 699.995 has one decimal too many.
it.each([
  ['goods-sale', { price: '' }, '请填写合同总价（元）'],
  ['goods-sale', { price: '699.995' }, '合同总价（元）应为数字，最多两位小数'],
  ['goods-sale', { delivery_day: '2027-02-30' }, '交货日期：请选择有效的日期'],
  ['goods-sale', { payment: '以后再说' }, '付款方式：请从列表中选择'],
  ['premises-lease', { ends: '2026-12-31' }, '到期日期不能早于合同开始的日子'],
  ['cooperation-frame', { own_share: '101' }, '我方收益比例（%）不能超过 100'],
])('names the field of %s that is wrong: %o', async (id, changes, error) => {
  const variables = filled(named(id), changes)
  const { body } = await house.request('POST /api/contracts/validate', owner, { template_id: id, variables })
  expect(body).toEqual({ ok: false, errors: [error] })
  // Generating has to refuse whatever validating finds fault with.
  expect((await generate(named(id), changes)).status).toBe(422)
})

it('warns of what the law doesn’t protect, and of law from elsewhere', async () => {
  // The sample rate of 12 passes without a warning in the test of whole contracts, so 12.01 is
  // just above the ceiling.
  expect((await generate(named('company-loan'), { rate: '12.01' })).body.warnings).toEqual([
    expect.stringContaining('12.00%'),
  ])
  // Twenty years from 2027-01-01 is 2047-01-01, which is still allowed; the lease runs one day
  // longer.
  expect((await generate(named('premises-lease'), { ends: '2047-01-02' })).body.warnings).toEqual([
    expect.stringContaining('二十年'),
  ])
  const abroad = await house.owner('HK')
  const nda = named('mutual-secrecy')
  const { body } = await house.request('POST /api/contracts/generate', abroad, {
    template_id: nda.id,
    variables: filled(nda, { own_code: '' }),
  })
  // The whole list is compared, so the order counts too: foreign law first, blanks last.
  expect(body.warnings).toEqual([expect.stringContaining('中国内地法律'), expect.stringContaining('统一社会信用代码')])
})

it('offers the clauses that fit a type of contract', async () => {
  // early-repayment also ends a contract, but is for loans, and notices fits any contract, but is
  // of another clause type.
  const { body } = await house.request('GET /api/contract-clauses?contract_type=rental&clause_type=termination', owner)
  expect(body).toEqual([expect.objectContaining({ id: 'early-leaving', name: '提前退租' })])
})
