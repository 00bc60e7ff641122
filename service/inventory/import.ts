/*
 * Reads a stock file into locations, items, levels and orders, in that order, because levels and
 * orders need the ids of what came before. The file refers to things by name or sku, and maps read
 * back from the database turn these into ids. Handing in the same file again adds no second copy,
 * though an item's title follows the file.
 */
import { eq, sql } from 'drizzle-orm'
import { z } from 'zod'
import { InventoryDecimalPattern } from '#domain/inventory/api.ts'
import { worthOf } from '#domain/money.ts'
import type { Db } from '../core/database/database.ts'
import { newId } from '../core/ids.ts'
import { inventoryItems, inventoryLevels, inventoryLocations, inventoryOrderLines, inventoryOrders } from './tables.ts'

/**
 * Trimming comes before the length check, so a name of mere spaces is refused.
 */
const Name = z.string().trim().min(1)
/**
 * The file may give a number or a string: 12 and "12" both become the text "12" before the pattern
 * is checked.
 */
const Quantity = z.coerce.string().regex(InventoryDecimalPattern)

/** What operators hand in: items and locations by name, and the orders that wait to be shipped. */
export const StockFile = z.strictObject({
  locations: z.array(Name).min(1),
  items: z.array(
    z.strictObject({
      sku: Name,
      title: Name,
      stock: z
        .array(
          z.strictObject({
            location: Name,
            quantity: Quantity,
            incoming: Quantity.default('0'),
            unit_cost: Quantity.optional(),
            currency: z.string().length(3).default('CNY'),
          }),
        )
        .default([]),
    }),
  ),
  orders: z
    .array(
      z.strictObject({
        number: Name,
        lines: z.array(
          z.strictObject({
            sku: Name,
            quantity: z.number().int().positive(),
            location: Name.optional(),
            variant: Name.optional(),
          }),
        ),
      }),
    )
    .default([]),
})

/** Adds what isn't there yet. Stock that moves have changed since, and orders under way, stay as they are. */
export async function importStock(db: Db, workspaceId: string, file: z.output<typeof StockFile>): Promise<void> {
  const now = new Date()
  // Called once for each row, so the ids differ while all rows of one import share the same time.
  const row = () => ({ workspaceId, id: newId(), createdAt: now })
  await db
    .insert(inventoryLocations)
    .values(file.locations.map((name) => ({ ...row(), name })))
    .onConflictDoNothing()
  // Read back instead of kept from the insert: a location that was already there keeps its old id,
  // and the new one made for it was never stored.
  const locations = new Map((await db.select().from(inventoryLocations)).map(({ id, name }) => [name, id]))
  const locationId = (name: string): string => known(locations, name, 'location')

  // Drizzle throws on an empty list of values, so a file without items must skip the insert.
  if (file.items.length > 0) {
    await db
      .insert(inventoryItems)
      .values(file.items.map(({ sku, title }) => ({ ...row(), sku, title })))
      .onConflictDoUpdate({
        target: [inventoryItems.workspaceId, inventoryItems.sku],
        set: { title: sql`excluded.title` },
      })
  }
  const items = new Map((await db.select().from(inventoryItems)).map(({ id, sku }) => [sku, id]))
  const itemId = (sku: string): string => known(items, sku, 'sku')
  // Without a unit cost neither cost nor currency is set, so the default CNY has no effect by
  // itself. A location that can't be found stops the import here, before any level is written.
  const levels = file.items.flatMap(({ sku, stock }) =>
    stock.map(({ location, quantity, incoming, unit_cost, currency }) => ({
      workspaceId,
      itemId: itemId(sku),
      locationId: locationId(location),
      quantity,
      incoming,
      ...(unit_cost && { cost: worthOf(quantity, unit_cost), currency }),
    })),
  )
  if (levels.length > 0) await db.insert(inventoryLevels).values(levels).onConflictDoNothing()

  // An order whose number is already stored is skipped with all its lines, so later changes to it
  // in the file have no effect. A number that stands twice in one file keeps its first entry.
  for (const { number, lines } of file.orders) {
    const [same] = await db.select().from(inventoryOrders).where(eq(inventoryOrders.displayId, number))
    if (same) continue
    const order = { ...row(), displayId: number }
    await db.insert(inventoryOrders).values(order)
    // Positions count from 1 in the order of the file. A line without a location ships from the
    // first one the file lists.
    await db.insert(inventoryOrderLines).values(
      lines.map(({ sku, quantity, location, variant }, position) => ({
        workspaceId,
        id: newId(),
        orderId: order.id,
        position: position + 1,
        itemId: itemId(sku),
        locationId: locationId(location ?? file.locations[0] ?? ''),
        variantTitle: variant,
        quantity,
      })),
    )
  }
}

/**
 * Throws rather than leaving a row out, so a misspelt name is heard of and doesn't quietly lose
 * stock.
 */
function known(ids: Map<string, string>, name: string, what: string): string {
  const id = ids.get(name)
  if (!id) throw new Error(`the file names the ${what} "${name}" but doesn't describe it`)
  return id
}
