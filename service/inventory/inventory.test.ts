/*
 * Drives the inventory routes from import to voucher. shop() loads one small stock file into an
 * owner's workspace and hands back readers for the overview and the open orders, which the tests
 * read before and after receipts and shipments. The figures build on each other: 3 cups in the
 * file, 4 on order and 2 in the default receipt lead to the later counts and costs, so changing
 * one shifts the expected values in several tests.
 */
import { expect, it } from 'vitest'
import { bookkeeperOf } from '../testing/books.ts'
import { type Caller, openHouse } from '../testing/house.ts'
import { importStock, StockFile } from './index.ts'

const house = await openHouse()
const { openBelow } = bookkeeperOf(house)
/**
 * The order asks for 4 cups while 3 lie in stock, which gives the overview a shortage to show. The
 * pots have no unit_cost, so shipping them leaves nothing to book.
 */
const file = StockFile.parse({
  locations: ['上海仓', '杭州仓'],
  items: [
    {
      sku: 'CUP',
      title: '保温杯',
      stock: [{ location: '上海仓', quantity: 3, incoming: 5, unit_cost: '10.005' }],
    },
    { sku: 'POT', title: '炒锅', stock: [{ location: '上海仓', quantity: 10 }] },
  ],
  orders: [
    {
      number: 'SO-1',
      lines: [
        { sku: 'CUP', quantity: 4 },
        { sku: 'POT', quantity: 2 },
      ],
    },
  ],
})

async function shop() {
  const owner = await house.owner()
  const load = () =>
    house.database.transact({ workspaceId: owner.workspaceId }, (db) => importStock(db, owner.workspaceId, file))
  // Loaded twice: the expected 5 cups after a receipt of 2 hold only if the second import adds
  // nothing to the 3 of the first.
  await load()
  await load()
  const read = async () => (await house.request('GET /api/inventory/overview', owner)).body
  const orders = async () => (await house.request('GET /api/inventory/outbound-orders', owner)).body.orders
  // Items come sorted by SKU, so the first is CUP. The tests also count on the first location
  // being the one that holds its 3 pieces.
  const { locations, inventoryItems } = await read()
  return { owner, read, orders, location: locations[0], cup: inventoryItems[0] }
}

/**
 * Each call gives a new key and so a separate booking; a test that wants a repeat sends the same
 * built receipt again.
 */
let key = 0
const newKey = () => `key-number-${++key}`

const receiptOf = (cup: { id: string }, location: { id: string }, change: object = {}) => ({
  idempotency_key: newKey(),
  inventory_item_id: cup.id,
  location_id: location.id,
  quantity: '2',
  unit_cost: '12.50',
  currency: 'CNY',
  ...change,
})

const vouchersOf = async (owner: Caller) => (await house.request('GET /api/journal-entries', owner)).body.entries

it('leaves open where the cost of goods stands that no account is named after, and follows the last choice', async () => {
  const { owner, orders } = await shop()
  await openBelow(owner, '5401.01', '电机')
  const others = await openBelow(owner, '5401.02', '家居')
  const [order] = await orders()
  const ship = async () => {
    // The second shipment looks for the newest voucher of the same goods by its creation time, so
    // the two must not share an instant.
    house.later(1000)
    const items = [{ id: order.lines[0].lineItemId, quantity: 1 }]
    await house.request('POST /api/inventory/shipments', owner, {
      idempotency_key: newKey(),
      order_id: order.orderId,
      items,
    })
    const [{ id }] = await vouchersOf(owner)
    return (await house.request(`GET /api/journal-entries/${id}`, owner)).body
  }
  const open = await ship()
  expect(open.lines[0]).toMatchObject({ account: { code: '5401' }, needs_part: true })
  const [, goods] = open.lines
  const lines = [
    { account_id: others, debit: goods.credit_amount, credit: '' },
    { account_id: goods.account_id, debit: '', credit: goods.credit_amount },
  ]
  const { entry_date: date, description } = open
  await house.request(`PUT /api/journal-entries/${open.id}`, owner, { date, description, lines })
  expect((await ship()).lines[0].account).toMatchObject({ code: '5401.02' })
})

it('says so when a company has no stock', async () => {
  const owner = await house.owner()
  // The house is shared, so this needs an owner whose workspace no other test has filled.
  expect((await house.request('GET /api/inventory/overview', owner)).body.state).toBe('not_configured')
})

it('receives the same goods once, however often and at once the request comes', async () => {
  const { owner, read, cup, location } = await shop()
  const receipt = receiptOf(cup, location)
  const answers = await Promise.all(
    Array.from({ length: 20 }, () => house.request('POST /api/inventory/receipts', owner, receipt)),
  )
  expect(answers.map(({ body }) => body.reused).sort()).toEqual([false, ...Array(19).fill(true)])
  expect(answers[0]?.body.receipt).toEqual({ quantity: '2', stocked_after: '5', unit_cost: '12.50', currency: 'CNY' })
  // 3 + 2 stocked less 4 on order leaves 1 available; of the 5 incoming, 2 have arrived.
  expect((await read()).inventoryItems[0].locationLevels[0]).toMatchObject({
    stockedQuantity: 5,
    reservedQuantity: 4,
    availableQuantity: 1,
    incomingQuantity: 3,
  })
  expect((await house.request('POST /api/inventory/receipts', owner, { ...receipt, quantity: '3' })).status).toBe(422)
  const foreign = receiptOf(cup, location, { currency: 'USD' })
  expect((await house.request('POST /api/inventory/receipts', owner, foreign)).body.code).toBe(
    'INVENTORY_COST_CURRENCY_MISMATCH',
  )
})

it('ships what is there and no more, and drafts the cost at the weighted average', async () => {
  const { owner, orders, cup, location } = await shop()
  await house.request('POST /api/inventory/receipts', owner, receiptOf(cup, location))
  const [order] = await orders()
  const [cups, pots] = order.lines
  const ship = (line: { lineItemId: string }, quantity: number) =>
    house.request('POST /api/inventory/shipments', owner, {
      idempotency_key: newKey(),
      order_id: order.orderId,
      items: [{ id: line.lineItemId, quantity }],
    })
  // 5 cups lie there by now, but the order line waits for only 4, so the line's limit refuses and
  // not the stock.
  expect((await ship(cups, 5)).body.code).toBe('INVENTORY_QUANTITY')
  // Eight separate keys, so no request is a repeat. The line has 4 to go: half of the requests
  // succeed, and one cup stays in stock.
  const answers = await Promise.all(Array.from({ length: 8 }, () => ship(cups, 1)))
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 200, 200, 200, 409, 409, 409, 409])
  // 3 at 10.005 and 2 at 12.50 make 55.02, of which 11.00 stay.
  const costs = answers.filter(({ status }) => status === 200).map(({ body }) => body.cost_voucher)
  // Each piece takes its rounded share of what is left: 55.02 / 5 gives 11.00, 44.02 / 4 gives
  // 11.01, 33.01 / 3 gives 11.00 and 22.01 / 2 gives 11.01.
  expect(costs.map(({ state, amount }) => `${state} ${amount}`).sort()).toEqual([
    'generated 11.00',
    'generated 11.00',
    'generated 11.01',
    'generated 11.01',
  ])
  const vouchers = await vouchersOf(owner)
  expect(vouchers).toHaveLength(4)
  expect(vouchers[0]).toMatchObject({ status: 'draft', source_type: 'business' })
  expect(vouchers[0].lines.map(({ account }: { account: { code: string } }) => account.code)).toEqual(['5401', '1405'])

  // Goods without a cost ship without a voucher, which leaves the count at 4. With both lines
  // fulfilled, the order drops off the list.
  expect((await ship(pots, 2)).body).toEqual({ shipment: { status: 'fulfilled' }, cost_voucher: { state: 'no_cost' } })
  expect(await orders()).toEqual([])
  expect(await vouchersOf(owner)).toHaveLength(4)
})

it('tells the assistant what the page shows', async () => {
  const { owner } = await shop()
  const { body } = await house.request('POST /api/agent/tools/inventory.overview/invoke', owner, {
    arguments: { search: 'CUP' },
  })
  // Available is 3 - 4 = -1: a shortage shows as a negative number, not as 0.
  expect(body.text).toBe('- CUP 保温杯：上海仓 在库 3，预留 4，可用 -1，在途 5')
})
