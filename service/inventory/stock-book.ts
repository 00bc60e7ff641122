/*
 * Keeps stock in database tables behind the StockSource interface. Reads turn level and order line
 * rows into the overview and the list of open orders, with undefined for a company that has no
 * locations. Bookings lock the rows they depend on, change the level's quantity and total cost,
 * append a move and, for a shipment, go on to book the cost. They need one transaction behind db:
 * the locks end with it, and it keeps level, move and voucher together if a later step fails.
 */
import { and, eq, isNotNull, ne, sql } from 'drizzle-orm'
import { accountingDay } from '#domain/dates.ts'
import type { InventoryOverview, OutboundOrder, ShipmentAnswer } from '#domain/inventory/api.ts'
import { type Cents, portionOf, toDecimal, worthOf } from '#domain/money.ts'
import { type Author, accountFor, writeVoucher } from '../bookkeeping/index.ts'
import type { Db } from '../core/database.ts'
import { newId } from '../core/ids.ts'
import { refuse } from '../core/refusal.ts'
import { workspaces } from '../core/tables.ts'
import type { StockSource } from './source.ts'
import {
  inventoryItems,
  inventoryLevels,
  inventoryLocations,
  inventoryMoves,
  inventoryOrderLines,
  inventoryOrders,
} from './tables.ts'

/** The service's own book of stock; it is filled by an operator's command. */
export const stockBook: StockSource = {
  overview: async (db) => {
    const locations = await db.select().from(inventoryLocations).orderBy(inventoryLocations.name)
    if (locations.length === 0) return undefined
    return overviewOf(
      locations.map(({ id, name }) => ({ id, name })),
      await levelsOf(db),
    )
  },

  openOrders: async (db) => {
    // One location is enough to tell that stock is kept. Without this check, a company with no
    // stock would look like one whose orders are all shipped.
    const [location] = await db.select().from(inventoryLocations).limit(1)
    return location && ordersOf(db)
  },

  receive: async (db, { workspaceId, userId }, receipt, now) => {
    const { inventory_item_id: itemId, location_id: locationId, quantity, unit_cost, currency } = receipt
    // Locks the level before its cost is read: the new cost is computed here and written back as a
    // whole, so it would overwrite a booking made in between.
    const level = await lockLevel(db, workspaceId, itemId, locationId)
    await checkCurrency(db, itemId, currency)
    // Pieces of unknown cost are taken to have cost as much as these.
    const isUnknown = level.cost === null && Number(level.quantity) > 0
    // Known cost, new goods and assumed cost add up: 10 pieces of unknown cost and 2 received at
    // 12.50 give 0 + 25.00 + 125.00 = 150.00 for 12 pieces. An empty level without a cost adds
    // nothing for the past.
    const cost =
      (level.cost ?? 0n) + worthOf(quantity, unit_cost) + (isUnknown ? worthOf(level.quantity, unit_cost) : 0n)
    // The database adds the quantity, and incoming stops at 0 when more arrives than was expected,
    // as with 7 received for 5.
    const [after] = await db
      .update(inventoryLevels)
      .set({
        quantity: sql`${inventoryLevels.quantity} + ${quantity}`,
        incoming: sql`greatest(${inventoryLevels.incoming} - ${quantity}, 0)`,
        cost,
        currency,
      })
      .where(levelAt(itemId, locationId))
      .returning()
    // The move records what these goods cost, without the worth assumed for earlier pieces.
    await db.insert(inventoryMoves).values({
      workspaceId,
      id: newId(now.getTime()),
      itemId,
      locationId,
      quantity,
      cost: worthOf(quantity, unit_cost),
      currency,
      supplierReference: receipt.supplier_reference,
      createdBy: userId,
      createdAt: now,
    })
    return { quantity, stocked_after: after ? plain(after.quantity) : null, unit_cost, currency }
  },

  ship: async (db, author, { order_id, location_id, items: [wanted] }, now) => {
    // Only the order line is locked, not its order or item. The order id has to match as well, so
    // a line of another order is not found.
    const [found] = await db
      .select({ line: inventoryOrderLines, order: inventoryOrders, item: inventoryItems })
      .from(inventoryOrderLines)
      .innerJoin(inventoryOrders, eq(inventoryOrders.id, inventoryOrderLines.orderId))
      .innerJoin(inventoryItems, eq(inventoryItems.id, inventoryOrderLines.itemId))
      .where(and(eq(inventoryOrderLines.id, wanted?.id ?? ''), eq(inventoryOrderLines.orderId, order_id)))
      .for('update', { of: inventoryOrderLines })
    if (!found || !wanted) throw refuse(422, 'invalid_data', '订单行不存在或已被删除，请刷新后重试')
    const { line, order, item } = found
    // A line for 4 pieces with 1 fulfilled lets at most 3 go. The lock keeps fulfilled as it was
    // read until it is raised below.
    const remaining = line.quantity - line.fulfilled
    if (wanted.quantity > remaining) {
      throw refuse(409, 'INVENTORY_QUANTITY', `这一行只剩 ${remaining} 件待出库，请刷新后重新填写数量`)
    }
    const locationId = location_id ?? line.locationId
    // The level is locked after the order line. Shipments that need the same two rows take them in
    // the same order, and so wait for each other instead of blocking crosswise.
    const level = await lockLevel(db, author.workspaceId, line.itemId, locationId)
    const quantity = String(wanted.quantity)
    if (Number(level.quantity) < wanted.quantity) {
      throw refuse(
        409,
        'INVENTORY_OUT_OF_STOCK',
        `该仓位现存 ${plain(level.quantity)} 件，不够出库 ${quantity} 件；请换仓位或先入库`,
      )
    }
    // Weighted average: the pieces take their share of the level's total cost, rounded to cents.
    // From 55.02 for 5 pieces, one takes 11.00; the next takes 11.01 of the 44.02 left for 4. An
    // unknown cost stays null and does not turn into 0.
    const cost = level.cost === null ? null : portionOf(level.cost, quantity, level.quantity)
    await db
      .update(inventoryLevels)
      .set({
        quantity: sql`${inventoryLevels.quantity} - ${quantity}`,
        cost: cost === null ? null : sql`${inventoryLevels.cost} - ${cost}`,
      })
      .where(levelAt(line.itemId, locationId))
    await db
      .update(inventoryOrderLines)
      .set({ fulfilled: sql`${inventoryOrderLines.fulfilled} + ${wanted.quantity}` })
      .where(eq(inventoryOrderLines.id, line.id))
    const moveId = newId(now.getTime())
    // Quantity is negative for goods that leave, while cost has no sign. The id is made beforehand
    // because the voucher names it as its origin.
    await db.insert(inventoryMoves).values({
      workspaceId: author.workspaceId,
      id: moveId,
      itemId: line.itemId,
      locationId,
      quantity: `-${quantity}`,
      cost,
      currency: level.currency,
      orderLineId: line.id,
      createdBy: author.userId,
      createdAt: now,
    })
    const description = `结转销售成本：${item.title} ${quantity} 件（订单 #${order.displayId}）`
    const cost_voucher = await bookCost(db, author, { moveId, description, cost, currency: level.currency }, now)
    return { shipment: { status: 'fulfilled' }, cost_voucher }
  },
}

/** Without the zeros that the database adds. */
const plain = (quantity: string): string => quantity.replace(/\.?0+$/, '')

const levelAt = (itemId: string, locationId: string) =>
  and(eq(inventoryLevels.itemId, itemId), eq(inventoryLevels.locationId, locationId))

/**
 * Creates a missing level before locking it, because a select for update locks only rows that
 * exist. Checking item and location first turns a stale id into a refusal that the user can act
 * on.
 */
async function lockLevel(db: Db, workspaceId: string, itemId: string, locationId: string) {
  const [item] = await db.select().from(inventoryItems).where(eq(inventoryItems.id, itemId))
  const [location] = await db.select().from(inventoryLocations).where(eq(inventoryLocations.id, locationId))
  if (!item || !location) throw refuse(422, 'invalid_data', '商品或仓位不存在，请刷新后重新选择')
  await db.insert(inventoryLevels).values({ workspaceId, itemId, locationId }).onConflictDoNothing()
  const [level] = await db.select().from(inventoryLevels).where(levelAt(itemId, locationId)).for('update')
  if (!level) throw new Error('the stock level is not visible')
  return level
}

/**
 * An item that is in stock has its cost in one currency across its locations. Levels with no
 * pieces or no cost are passed over, so the currency may change once the stock is used up.
 */
async function checkCurrency(db: Db, itemId: string, currency: string): Promise<void> {
  const [other] = await db
    .select()
    .from(inventoryLevels)
    .where(
      and(
        eq(inventoryLevels.itemId, itemId),
        isNotNull(inventoryLevels.cost),
        ne(inventoryLevels.currency, currency),
        sql`${inventoryLevels.quantity} > 0`,
      ),
    )
  if (other) {
    throw refuse(
      409,
      'INVENTORY_COST_CURRENCY_MISMATCH',
      `该商品的成本以 ${other.currency} 记录，不能再用 ${currency} 入库`,
    )
  }
}

/**
 * Null for cost or currency means that there is nothing to book.
 */
interface Cost {
  moveId: string
  description: string
  cost: Cents | null
  currency: string | null
}

async function bookCost(
  db: Db,
  author: Author,
  { moveId, description, cost, currency }: Cost,
  now: Date,
): Promise<ShipmentAnswer['cost_voucher']> {
  // Also true for a cost of 0n, which gives no voucher either.
  if (!cost || !currency) return { state: 'no_cost' }
  const amount = toDecimal(cost)
  const [company] = await db.select({ profile: workspaces.jurisdictionProfile }).from(workspaces)
  // Nothing is converted: the shipment stands, and the answer tells the amount that was not
  // booked.
  if (company?.profile.functional_currency !== currency) return { state: 'foreign_cost', amount, currency }
  // The accounts are looked up by role alone, whatever the item is.
  const [expense, goods] = [await accountFor(db, 'costOfSales'), await accountFor(db, 'goods')]
  const lines = [
    { account_id: expense.id, debit: amount, credit: '' },
    { account_id: goods.id, debit: '', credit: amount },
  ]
  const voucher = { date: accountingDay(now), description, lines }
  const origin = { type: 'inventory_move', id: moveId }
  await writeVoucher(db, author, voucher, { source: 'auto_generated', origin }, now)
  return { state: 'generated', amount, currency }
}

interface Level extends Record<string, unknown> {
  item_id: string
  title: string
  sku: string
  location_id: string | null
  stocked: number
  reserved: number
  incoming: number
}

async function levelsOf(db: Db): Promise<Level[]> {
  // The left join keeps items that have no level; they come with a null location_id and zeros.
  // Reserved sums the open pieces of order lines for the same item and location, so it shows only
  // where a level row exists. The casts to float8 give numbers that overviewOf can add, where a
  // numeric would reach it as text.
  const { rows } = await db.execute<Level>(sql`
    select item.id as item_id, item.title, item.sku, level.location_id, coalesce(level.quantity, 0)::float8 as stocked,
      coalesce(level.incoming, 0)::float8 as incoming,
      coalesce((
        select sum(line.quantity - line.fulfilled) from inventory_order_lines line
        where line.item_id = item.id and line.location_id = level.location_id and line.fulfilled < line.quantity
      ), 0)::float8 as reserved
    from inventory_items item left join inventory_levels level on level.item_id = item.id
    order by item.sku, level.location_id`)
  return rows
}

function overviewOf(locations: InventoryOverview['locations'], levels: Level[]): InventoryOverview {
  const items = new Map<string, InventoryOverview['inventoryItems'][number]>()
  const totals = { stockedQuantity: 0, reservedQuantity: 0, availableQuantity: 0, incomingQuantity: 0 }
  for (const { item_id: id, title, sku, location_id: locationId, stocked, reserved, incoming } of levels) {
    const item = items.get(id) ?? { id, title, sku, locationLevels: [] }
    items.set(id, item)
    // An item without a level stays in the list, with no locations.
    if (!locationId) continue
    // Available may fall below 0: 3 stocked and 4 reserved give -1.
    const level = {
      stockedQuantity: stocked,
      reservedQuantity: reserved,
      availableQuantity: stocked - reserved,
      incomingQuantity: incoming,
    }
    item.locationLevels.push({ locationId, ...level })
    for (const name of Object.keys(totals) as (keyof typeof totals)[]) totals[name] += level[name]
  }
  return { locations, inventoryItems: [...items.values()], totals }
}

async function ordersOf(db: Db): Promise<OutboundOrder[]> {
  // Lines that are fully shipped drop out, and an order goes with its last open line.
  const rows = await db
    .select({ line: inventoryOrderLines, order: inventoryOrders, title: inventoryItems.title })
    .from(inventoryOrderLines)
    .innerJoin(inventoryOrders, eq(inventoryOrders.id, inventoryOrderLines.orderId))
    .innerJoin(inventoryItems, eq(inventoryItems.id, inventoryOrderLines.itemId))
    .where(sql`${inventoryOrderLines.fulfilled} < ${inventoryOrderLines.quantity}`)
    .orderBy(inventoryOrders.createdAt, inventoryOrders.displayId, inventoryOrderLines.position)
  // A Map keeps the order of first insertion, so the sorted rows still give sorted orders.
  const orders = new Map<string, OutboundOrder>()
  for (const { line, order, title } of rows) {
    const known = orders.get(order.id) ?? { orderId: order.id, displayId: order.displayId, lines: [] }
    orders.set(order.id, known)
    known.lines.push({
      lineItemId: line.id,
      productTitle: title,
      ...(line.variantTitle && { variantTitle: line.variantTitle }),
      quantity: line.quantity,
      alreadyFulfilledQuantity: line.fulfilled,
      remainingQuantity: line.quantity - line.fulfilled,
    })
  }
  return [...orders.values()]
}
