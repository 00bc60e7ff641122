import { expect, it } from 'vitest'
import { openHouse } from '../testing/house.ts'
import { calls, says, scriptedModel } from '../testing/scripted-model.ts'

const { script, settings } = await scriptedModel()
const house = await openHouse(settings)
const owner = await house.owner()
const employee = await house.memberOf(owner.workspaceId, 'employee')
const ask = (body: object, path = '/api/agent/chat') => house.request(`POST ${path}`, employee, body)

it('helps employees with their claims, and with nothing else', async () => {
  const receipt = {
    expense_date: '2026-12-20',
    total_amount: 128.5,
    invoice_number: '24312000000012345678',
    seller_name: '滴滴出行',
    category: '差旅费',
    confidence: 0.9,
  }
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

  const refused = [
    await ask({ question: '银行余额多少' }),
    await ask({ question: '试用期多长', module: 'compliance_qa' }),
    await ask({ question: '识别这张报销发票', module: 'expense_claim' }, '/api/agent/chat/stream'),
  ]
  expect(refused.map(({ status }) => status)).toEqual([403, 403, 403])
})
