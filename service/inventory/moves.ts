/*
 * Moves goods into and out of stock and keeps quantity, cost and books in step. Both directions
 * lock the stock level of an item at a location, change its quantity and total cost, and append a
 * move; a shipment locks its order line before that and ends with a voucher for the cost. The
 * voucher carries the id of the move as its origin, and later shipments follow that link back to
 * the account last used for the same goods. The locks last as long as the transaction behind db,
 * so a whole booking has to run in one.
 */
import { and, desc, eq, isNotNull, ne, sql } from 'drizzle-orm'
import type { z } from 'zod'
import { type ChartRole, codePattern } from '#domain/bookkeeping/chart-roles.ts'
import type { NewReceipt, NewShipment, ReceiptAnswer, ShipmentAnswer } from '#domain/inventory/api.ts'
import { type Cents, portionOf, toDecimal, worthOf } from '#domain/money.ts'
import { type Author, draftAccountFor, writeVoucher } from '../bookkeeping/index.ts'
import { accounts, voucherLines, vouchers } from '../bookkeeping/tables.ts'
import { bookCurrencyOf } from '../core/companies/book-currency.ts'
import { companyDay } from '../core/companies/company-day.ts'
import type { Db } from '../core/database/database.ts'
import { newId } from '../core/ids.ts'
import { refuse } from '../core/refusal.ts'
import {
  inventoryItems,
  inventoryLevels,
  inventoryLocations,
  inventoryMoves,
  inventoryOrderLines,
  inventoryOrders,
} from './tables.ts'

/** Puts goods where they are kept, with what they have cost. */
export async function receive(
  db: Db,
  { workspaceId, userId }: Author,
  receipt: z.output<typeof NewReceipt>,
  now: Date,
): Promise<ReceiptAnswer['receipt']> {
  const { inventory_item_id: itemId, location_id: locationId, quantity, unit_cost, currency } = receipt
  // The lock comes before the cost is read, so no other booking at this level can change it before
  // the update.
  const level = await lockLevel(db, workspaceId, itemId, locationId)
  await checkCurrency(db, itemId, currency)
  // With 10 pieces of unknown cost, receiving 2 at 12.50 gives 25.00 for these and 125.00 for the
  // earlier ones, so the level then holds 12 pieces worth 150.00.
  const cost = worthOf(quantity, unit_cost)
  // Pieces of unknown cost are taken to have cost as much as these.
  const earlier = level.cost ?? worthOf(level.quantity, unit_cost)
  // More may arrive than was expected: receiving 7 with 5 incoming leaves 0, not -2.
  const [after] = await db
    .update(inventoryLevels)
    .set({
      quantity: sql`${inventoryLevels.quantity} + ${quantity}`,
      incoming: sql`greatest(${inventoryLevels.incoming} - ${quantity}, 0)`,
      cost: earlier + cost,
      currency,
    })
    .where(levelAt(itemId, locationId))
    .returning()
  // Holds only the cost of these goods; a worth assumed for earlier pieces goes into the level
  // alone.
  await db.insert(inventoryMoves).values({
    workspaceId,
    id: newId(now.getTime()),
    itemId,
    locationId,
    quantity,
    cost,
    currency,
    supplierReference: receipt.supplier_reference,
    createdBy: userId,
    createdAt: now,
  })
  return { quantity, stocked_after: after ? plain(after.quantity) : null, unit_cost, currency }
}

/** Takes goods out for a line of an order, and books what they had cost. */
export async function ship(
  db: Db,
  author: Author,
  { order_id, location_id, items: [wanted] }: z.output<typeof NewShipment>,
  now: Date,
): Promise<ShipmentAnswer> {
  const found = wanted && (await lockOrderLine(db, order_id, wanted.id))
  if (!wanted || !found) throw refuse(422, 'invalid_data', '订单行不存在或已被删除，请刷新后重试')
  const { line, order, item } = found
  // The order line is locked, so fulfilled cannot change between this check and the update below.
  const remaining = line.quantity - line.fulfilled
  if (wanted.quantity > remaining) {
    throw refuse(409, 'INVENTORY_QUANTITY', `这一行只剩 ${remaining} 件待出库，请刷新后重新填写数量`)
  }
  // The caller may take the goods from another location than the line names; the line itself keeps
  // its own.
  const locationId = location_id ?? line.locationId
  const quantity = String(wanted.quantity)
  const { cost, currency } = await takeOut(db, author.workspaceId, line.itemId, locationId, wanted.quantity)
  await db
    .update(inventoryOrderLines)
    .set({ fulfilled: sql`${inventoryOrderLines.fulfilled} + ${wanted.quantity}` })
    .where(eq(inventoryOrderLines.id, line.id))
  const moveId = newId(now.getTime())
  // Goods that leave have a negative quantity but a cost without a sign, so the direction shows in
  // the quantity alone.
  await db.insert(inventoryMoves).values({
    workspaceId: author.workspaceId,
    id: moveId,
    itemId: line.itemId,
    locationId,
    quantity: `-${quantity}`,
    cost,
    currency,
    orderLineId: line.id,
    createdBy: author.userId,
    createdAt: now,
  })
  const description = `结转销售成本：${item.title} ${quantity} 件（订单 #${order.displayId}）`
  const cost_voucher = await bookCost(db, author, { moveId, item, description, cost, currency }, now)
  return { shipment: { status: 'fulfilled' }, cost_voucher }
}

/**
 * Locks the order line but not the joined order and item, so other lines of the same order are not
 * held up here. A line id that belongs to another order finds nothing.
 */
async function lockOrderLine(db: Db, orderId: string, lineId: string) {
  const [found] = await db
    .select({ line: inventoryOrderLines, order: inventoryOrders, item: inventoryItems })
    .from(inventoryOrderLines)
    .innerJoin(inventoryOrders, eq(inventoryOrders.id, inventoryOrderLines.orderId))
    .innerJoin(inventoryItems, eq(inventoryItems.id, inventoryOrderLines.itemId))
    .where(and(eq(inventoryOrderLines.id, lineId), eq(inventoryOrderLines.orderId, orderId)))
    .for('update', { of: inventoryOrderLines })
  return found
}

/** Answers with what the pieces had cost, at the average of all that lay there. */
async function takeOut(
  db: Db,
  workspaceId: string,
  itemId: string,
  locationId: string,
  pieces: number,
): Promise<{ cost: Cents | null; currency: string | null }> {
  const level = await lockLevel(db, workspaceId, itemId, locationId)
  if (Number(level.quantity) < pieces) {
    throw refuse(
      409,
      'INVENTORY_OUT_OF_STOCK',
      `该仓位现存 ${plain(level.quantity)} 件，不够出库 ${pieces} 件；请换仓位或先入库`,
    )
  }
  // The share is rounded to cents and the rest stays in the level: of 55.02 for 5 pieces, one
  // takes 11.00 and leaves 44.02 for 4. Taking all pieces takes the whole cost, so no cents are
  // left behind. Null means an unknown cost and stays null.
  const cost = level.cost === null ? null : portionOf(level.cost, String(pieces), level.quantity)
  await db
    .update(inventoryLevels)
    .set({
      quantity: sql`${inventoryLevels.quantity} - ${pieces}`,
      cost: cost === null ? null : sql`${inventoryLevels.cost} - ${cost}`,
    })
    .where(levelAt(itemId, locationId))
  return { cost, currency: level.currency }
}

/** Without the zeros that the database adds. */
const plain = (quantity: string): string => quantity.replace(/\.?0+$/, '')

const levelAt = (itemId: string, locationId: string) =>
  and(eq(inventoryLevels.itemId, itemId), eq(inventoryLevels.locationId, locationId))

/**
 * A row that does not exist cannot be locked, so an empty level is inserted first;
 * onConflictDoNothing leaves a level that is already there as it is. Item and location are checked
 * beforehand, so unknown ids are refused before anything is written.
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
 * Looks at all locations of the item. Levels that are empty or without a cost do not count, so an
 * item that is sold out can be received in a new currency.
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
 * Written to the voucher by bookCost and searched for by lastAccount; the two have to agree.
 */
const origin = 'inventory_move'

interface Cost {
  moveId: string
  item: { id: string; title: string }
  description: string
  cost: Cents | null
  currency: string | null
}

/** Where the same goods were booked last, as somebody may have corrected it. */
async function lastAccount(db: Db, itemId: string, role: ChartRole): Promise<string | undefined> {
  // Reads the accounts of a voucher as they stand now: after a debit was moved from 5401 to
  // 5401.02, the next shipment gets 5401.02. Only accounts whose code fits the role count.
  // Undefined when no such voucher line exists yet.
  const [last] = await db
    .select({ id: accounts.id })
    .from(inventoryMoves)
    .innerJoin(vouchers, and(eq(vouchers.originId, inventoryMoves.id), eq(vouchers.originType, origin)))
    .innerJoin(voucherLines, eq(voucherLines.entryId, vouchers.id))
    .innerJoin(accounts, eq(accounts.id, voucherLines.accountId))
    .where(and(eq(inventoryMoves.itemId, itemId), sql`${accounts.code} ~ ${codePattern(role)}`))
    .orderBy(desc(vouchers.createdAt))
    .limit(1)
  return last?.id
}

async function bookCost(
  db: Db,
  author: Author,
  { moveId, item, description, cost, currency }: Cost,
  now: Date,
): Promise<ShipmentAnswer['cost_voucher']> {
  // A cost of zero gives no voucher either, as 0n is falsy. The goods have left the stock by then;
  // only the voucher is left out.
  if (!cost || !currency) return { state: 'no_cost' }
  const amount = toDecimal(cost)
  // A cost in another currency than that of the books is not converted but reported without a
  // voucher.
  if ((await bookCurrencyOf(db)) !== currency) return { state: 'foreign_cost', amount, currency }
  const accountOf = async (role: 'costOfSales' | 'goods') =>
    (await draftAccountFor(db, role, item.title, await lastAccount(db, item.id, role))).id
  const lines = [
    { account_id: await accountOf('costOfSales'), debit: amount, credit: '' },
    { account_id: await accountOf('goods'), debit: '', credit: amount },
  ]
  const voucher = { date: await companyDay(db, now), description, lines }
  const cause = { type: origin, id: moveId }
  await writeVoucher(db, author, voucher, { source: 'business', origin: cause, isUnfinished: true }, now)
  return { state: 'generated', amount, currency }
}
