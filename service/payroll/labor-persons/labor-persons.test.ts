/*
 * Takes one labour person through a whole life: added by name through the assistant, completed by
 * PATCH, paid, looked at by a viewer and at last deactivated. The steps share one workspace and
 * each builds on what the earlier ones left there, so they can't be reordered.
 */
import { expect, it } from 'vitest'
import { assistantOf } from '../../testing/assistant.ts'
import { openHouse } from '../../testing/house.ts'

const house = await openHouse()
const owner = await house.owner()
const number = '11010519491231002X'

const { invoke, confirm } = assistantOf(house)

it('keeps who does single pieces of work, lets what is missing be completed, and pays them through the assistant', async () => {
  expect((await confirm(owner, await invoke(owner, 'labor_persons.create', { name: '韩梅' }))).status).toBe('completed')
  const [person] = (await house.request('GET /api/labor-persons', owner)).body.records
  expect(await invoke(owner, 'labor_persons.query', {})).toMatchObject({
    data: { labor_persons: [{ name: '韩梅', has_id_card_no: false }] },
  })
  const path = `/api/labor-persons/${person.id}`
  const whole = { ...person, id_card_no: number, bank_account: '6225880000001234' }
  expect((await house.request(`PATCH ${path}`, owner, whole)).body).toMatchObject({ id_card_no: number })

  const payment = { labor_person_id: person.id, payee_name: '韩梅', period: '2026-12', gross_amount: '3000' }
  // Invoking a write tool only proposes. The payment is stored when the plan is confirmed further
  // down, and the refused attempt for another name in between leaves this plan usable.
  const proposed = await invoke(owner, 'labor_fee_payments.create', payment)
  expect(proposed.action_plan.preview_payload.summary).toBe(
    '登记劳务报酬\n期间：2026-12\n含税金额：¥3,000.00\n收款人姓名：韩梅\n身份证号：****002X',
  )
  expect(await invoke(owner, 'labor_fee_payments.create', { ...payment, payee_name: '张三' })).toMatchObject({
    error: '所选劳务人员是“韩梅”，与收款人姓名不同，请重新选择收款人',
  })
  expect((await confirm(owner, proposed)).status).toBe('completed')
  const { body } = await house.request('GET /api/labor-fee-payments', owner)
  // The number came from the directory, as the payment sent none. The tax is (3000 − 800) × 20% =
  // 440.
  expect(body.records).toMatchObject([{ id_card_no: number, withholding_tax: '440.00', status: 'draft' }])

  const viewer = await house.memberOf(owner.workspaceId, 'viewer')
  expect((await house.request('GET /api/labor-persons', viewer)).body.records).toMatchObject([
    { id_card_no: '****002X', bank_account: '****1234' },
  ])
  expect(await invoke(viewer, 'labor_fee_payments.create', payment)).toMatchObject({
    error: expect.stringContaining('权限'),
  })
  expect((await house.request(`DELETE ${path}`, owner)).status).toBe(200)
  // Deactivating keeps the row, so the list is asked for active persons only.
  expect((await house.request('GET /api/labor-persons?status=active', owner)).body.records).toEqual([])
})
