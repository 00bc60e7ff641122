/*
 * Reads stock and open orders and changes nothing. Levels come from one SQL query as flat rows for
 * item and location, and are grouped into items with totals; open order lines are grouped into
 * orders in a like way. Both readers answer undefined when no location exists, which callers have
 * to tell apart from an empty result.
 */
import { eq, sql } from 'drizzle-orm'
import type { InventoryOverview, OutboundOrder } from '#domain/inventory/api.ts'
import type { Db } from '../core/database/database.ts'
import { inventoryItems, inventoryLocations, inventoryOrderLines, inventoryOrders } from './tables.ts'

/** What lies where; undefined for a company that keeps no stock. */
export async function readStock(db: Db): Promise<InventoryOverview | undefined> {
  const { id, name } = inventoryLocations
  const locations = await db.select({ id, name }).from(inventoryLocations).orderBy(name)
  // The levels are not queried when there are no locations.
  return locations.length > 0 ? overviewOf(locations, await levelsOf(db)) : undefined
}

/** The orders that wait to be shipped; undefined for a company that keeps no stock. */
export async function readOpenOrders(db: Db): Promise<OutboundOrder[] | undefined> {
  const [location] = await db.select().from(inventoryLocations).limit(1)
  return location && ordersOf(db)
}

/**
 * location_id is null for an item that has no level at any location.
 */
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
  // Reserved is worked out from the open order lines on each read: a line for 4 with 1 fulfilled
  // reserves 3 at the line's own location, even when the shipped piece was taken from another.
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
    // Keeps an item without a level in the list, but with no location and no share in the totals.
    if (!locationId) continue
    // Available is not cut off at 0: with 3 stocked and 4 reserved, -1 shows how much is missing.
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
  // Filters lines, not orders, so a partly shipped order shows only its open lines. displayId
  // breaks ties between orders created at the same time.
  const rows = await db
    .select({ line: inventoryOrderLines, order: inventoryOrders, title: inventoryItems.title })
    .from(inventoryOrderLines)
    .innerJoin(inventoryOrders, eq(inventoryOrders.id, inventoryOrderLines.orderId))
    .innerJoin(inventoryItems, eq(inventoryItems.id, inventoryOrderLines.itemId))
    .where(sql`${inventoryOrderLines.fulfilled} < ${inventoryOrderLines.quantity}`)
    .orderBy(inventoryOrders.createdAt, inventoryOrders.displayId, inventoryOrderLines.position)
  // Orders stay in the sequence of the query, as a Map iterates in insertion order.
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
