/*
 * Tests what the inventory page does when a shipment doesn't go through plainly: the answer is
 * lost, or a colleague has shipped the goods first. Both tests press through the real page against
 * served routes; the first compares the keys in the requests, the second what is left on the
 * screen.
 */
import { screen, waitFor } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import InventoryPage from './inventory-page.tsx'

const level = { stockedQuantity: 9, reservedQuantity: 0, availableQuantity: 9, incomingQuantity: 0 }
const stock = { locations: [{ id: 'l1', name: '上海仓' }], inventoryItems: [], totals: level }
const line = {
  lineItemId: 'line',
  productTitle: '保温杯',
  quantity: 3,
  alreadyFulfilledQuantity: 0,
  remainingQuantity: 3,
}
it('sends a shipment whose answer was lost under the same key, also after the stock could not be read', async () => {
  // Governs only the two readings; shipments are answered from `refusals` either way.
  let isReachable = true
  const answer = (body: unknown) => () => {
    if (!isReachable) throw new TypeError('Failed to fetch')
    return json(body)
  }
  // The 504 leaves open whether the shipment was booked, while the 409 is a definite refusal. Once
  // both are used up, a bare 409 answers the third try.
  const refusals = [json({}, 504), json({ code: 'INVENTORY_OUT_OF_STOCK', message: '库存不足' }, 409)]
  const sent = serve({
    'GET /api/inventory/overview': answer(stock),
    'GET /api/inventory/outbound-orders': answer({ orders: [{ orderId: 'o1', lines: [line] }] }),
    'POST /api/inventory/shipments': () => refusals.shift() ?? json({}, 409),
  })
  const { user } = openScreen(<InventoryPage />, ['inventory:manage'])
  const press = async (name: string) => user.click(await screen.findByRole('button', { name }))
  const sees = (text: string) => screen.findByText(text, { exact: false })
  const ship = async () => {
    await sees('保温杯')
    await press('发起销售出库')
    await press('确认出库')
  }
  await ship()
  await sees('可能已经记入')
  await press('取消')
  // The failed reading takes the stock and the orders panel off the screen, so a key kept inside
  // them would be lost here.
  isReachable = false
  await press('刷新数据')
  await sees('暂时无法读取进销存数据')
  isReachable = true
  await press('刷新数据')
  await ship()
  await sees('库存不足')
  await press('取消')
  await ship()
  const keys = sent
    .filter(({ method }) => method === 'POST')
    .map(({ body }) => (body as { idempotency_key: string }).idempotency_key)
  expect(keys).toHaveLength(3)
  // The outcome of the first try was unknown, so the second repeats its key. The refusal then
  // settled the matter, and the third counts as a new shipment.
  expect(keys[1]).toBe(keys[0])
  expect(keys[2]).not.toBe(keys[0])
})

it('shows what is left once a colleague was faster', async () => {
  // The route reads this variable at each call, so emptying it later changes the next answer.
  let orders = [{ orderId: 'o1', lines: [line] }]
  serve({
    'GET /api/inventory/overview': () => json(stock),
    'GET /api/inventory/outbound-orders': () => json({ orders }),
    'POST /api/inventory/shipments': () => json({ code: 'INVENTORY_QUANTITY', message: '这一行只剩 0 件待出库' }, 409),
  })
  const { user } = openScreen(<InventoryPage />, ['inventory:manage'])
  await user.click(await screen.findByRole('button', { name: '发起销售出库' }))
  orders = []
  await user.click(screen.getByRole('button', { name: '确认出库' }))
  expect(await screen.findByText('这一行只剩 0 件待出库')).toBeTruthy()
  // `hidden: true` also finds buttons that an open dialog hides from the accessibility tree;
  // without it the check could pass while the row is still there.
  await waitFor(() => expect(screen.queryByRole('button', { name: '发起销售出库', hidden: true })).toBeNull())
})
