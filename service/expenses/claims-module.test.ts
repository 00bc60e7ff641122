/*
 * These tests put questions to the assistant's expense module over HTTP, in two houses. One has a
 * scripted model, whose answers have to be queued before the request that uses them up; the other
 * is opened without model settings, so its answers come from the text of files and the words of
 * the question. Both read the same sample invoice and must come to the same values. The steps of
 * the last test build on each other, since a submitted claim changes what is suggested afterwards.
 */
import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { type Caller, type House, openHouse } from '../testing/house.ts'
import { calls, says, scriptedModel } from '../testing/scripted-model.ts'

const { script, settings } = await scriptedModel()
const house = await openHouse(settings)
const owner = await house.owner()
const employee = await house.memberOf(owner.workspaceId, 'employee')
const ask = (body: object, path = '/api/agent/chat') => house.request(`POST ${path}`, employee, body)

it('helps employees with their claims, and with nothing else', async () => {
  // The amount is a number here and comes back as the text '128.5'; the buyer, the items and the
  // tax are left out to show that they come back empty instead of failing.
  const receipt = {
    expense_date: '2026-12-20',
    total_amount: 128.5,
    invoice_number: '24312000000012345678',
    seller_name: '滴滴出行',
    category: '差旅费',
    confidence: 0.9,
  }
  // One turn takes two answers from the queue: the call of the tool, then the closing words.
  script.push(calls('expense_claim-extract_receipt', receipt), says('已读取发票。'))
  const read = await ask({ question: '识别这张报销发票', module: 'expense_claim', mime_type: 'image/png' })
  expect(read.body).toMatchObject({
    prefilled_item: { expense_date: '2026-12-20', amount: '128.5', invoice_number: receipt.invoice_number },
    fields: { seller_name: '滴滴出行', buyer_name: '', items: [] },
    suggested_category_name: '差旅费',
    confidence: 0.9,
  })

  const advice = { category: '办公费', reasoning: '打印纸属于办公用品', confidence: 0.8 }
  script.push(calls('expense_claim-suggest_category', advice), says('建议归入办公费。'))
  const suggested = await ask({ question: '打印纸', module: 'expense_claim', expense_amount: 45 })
  expect(suggested.body).toMatchObject({ suggested_category_name: '办公费', reasoning: advice.reasoning, source: 'ai' })

  // An employee is refused without a module, with another module, and on the streaming path even
  // with the right one. No answers are queued for these requests.
  const refused = [
    await ask({ question: '银行余额多少' }),
    await ask({ question: '试用期多长', module: 'compliance_qa' }),
    await ask({ question: '识别这张报销发票', module: 'expense_claim' }, '/api/agent/chat/stream'),
  ]
  expect(refused.map(({ status }) => status)).toEqual([403, 403, 403])
})

const plainHouse = await openHouse()

async function upload(at: House, caller: Caller, name: string, type: string): Promise<string> {
  const body = new FormData()
  const folder = new URL('../file-formats/samples/', import.meta.url)
  body.set('file', new File([readFileSync(new URL(name, folder))], name, { type }))
  return (await at.request('POST /api/storage/upload', caller, body)).body.url
}
const recognise = async (at: House, caller: Caller, address: string) => {
  const question = { question: '识别这张报销发票', module: 'expense_claim', attachment_urls: [address] }
  return (await at.request('POST /api/agent/chat', caller, question)).body
}

/**
 * What the sample invoice says. Tests compare with it by toMatchObject, so further fields in an
 * answer don't matter.
 */
const exact = {
  prefilled_item: {
    expense_date: '2026-12-18',
    amount: '1130.00',
    description: '打印纸',
    invoice_number: '26312000000012345678',
  },
  fields: { seller_name: '上海纸墨办公用品有限公司', tax_rate: '13%', tax_amount: '130.00' },
}

it('takes an electronic invoice at its word, whatever a model has read there', async () => {
  const address = await upload(house, employee, 'invoice.xml', 'text/xml')
  // The model gives a wrong total and no invoice number. As the question has a single attachment,
  // its invoice is taken all the same, and 1130.00 comes out instead of 99999.
  script.push(calls('expense_claim-extract_receipt', { total_amount: 99999, confidence: 1 }), says('已读取。'))
  expect(await recognise(house, employee, address)).toMatchObject({ ...exact, attachment_url: address })
})

it('reads what carries text without a model, and knows how people have filed the like', async () => {
  const company = await plainHouse.owner()
  const post = (path: string, body?: object) => plainHouse.request(`POST /api/${path}`, company, body)
  const { categories } = (await post('expense-categories/initialize')).body
  const office = categories.find((one: { display_name: string }) => one.display_name === '办公费')
  const item = { category_id: office.id, expense_date: '2026-12-01', amount: '30', description: '打印纸' }
  // The same item twice, so that the habit found later rests on a count of 2.
  const { body: claim } = await post('expense-claims', { title: '办公用品', items: [item, item] })
  const invoice = await upload(plainHouse, company, 'invoice.xml', 'text/xml')
  // The claim is still a draft and has taught nothing yet. The source reads 'ai' even without a
  // model, because suggestionFor gives that for whatever isn't a habit.
  expect(await recognise(plainHouse, company, invoice)).toMatchObject({
    ...exact,
    suggested_category_id: office.id,
    suggestion_source: 'ai',
  })
  const usual = await post('agent/chat', { question: '打车去机场', module: 'expense_claim' })
  expect(usual.body).toMatchObject({ suggested_category_name: '交通费', reasoning: expect.stringContaining('交通费') })
  // From here on the two filed items count, and the same invoice is answered from habit.
  await post(`expense-claims/${claim.id}/submit`)
  expect(await recognise(plainHouse, company, invoice)).toMatchObject({
    ...exact,
    suggested_category_id: office.id,
    suggestion_source: 'habit',
    suggestion_evidence_count: 2,
  })
  const asked = await post('agent/chat', { question: 'A4打印纸', module: 'expense_claim' })
  expect(asked.body).toMatchObject({ suggested_category_name: '办公费', source: 'habit', evidence_count: 2 })

  const receipt = await upload(plainHouse, company, 'receipt.pdf', 'application/pdf')
  const read = await recognise(plainHouse, company, receipt)
  // The amount is found in this PDF but no day, which stays empty for the employee to fill in.
  expect(read).toMatchObject({ prefilled_item: { amount: '356.00', expense_date: '' }, attachment_url: receipt })
  const other = await recognise(
    plainHouse,
    company,
    await upload(plainHouse, company, 'contract.docx', 'application/msword'),
  )
  // A file without an invoice gives a plain sentence and no item to prefill.
  expect(other.answer).toContain('没有读到发票内容')
  expect(other.prefilled_item).toBeUndefined()
})
