/*
 * Holds the PostgreSQL tables for stock. Items and locations stand on their own, a level joins one
 * of each, and an order's lines point to the item wanted and the location that holds it back. A
 * move points to the level it changed, so that level must be there first, and may name an order
 * line. Each primary key begins with the workspace, and the links between these tables carry it
 * along, so a row can't point into the stock of another workspace.
 */
import { sql } from 'drizzle-orm'
import {
  check,
  foreignKey,
  index,
  integer,
  numeric,
  pgTable,
  primaryKey,
  text,
  uniqueIndex,
  uuid,
} from 'drizzle-orm/pg-core'
import { cents, createdAt, reference, users, workspaceId } from '../core/tables.ts'

/**
 * Leaves fourteen digits before the point and four after it; a finer value is rounded by the
 * database. It is a function so that each column gets a builder of its own. The default is a
 * string because Drizzle hands numerics over as strings.
 */
const quantity = () => numeric({ precision: 18, scale: 4 }).notNull().default('0')
/**
 * The id has no default, so whoever inserts a row brings it along. A name may recur in another
 * workspace, but not within one.
 */
export const inventoryLocations = pgTable(
  'inventory_locations',
  { workspaceId: workspaceId(), id: uuid().notNull(), name: text().notNull(), createdAt: createdAt() },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('inventory_locations_name').on(table.workspaceId, table.name),
  ],
)

/**
 * The code is unique per workspace, the title isn't: two items may share a title as long as their
 * codes differ.
 */
export const inventoryItems = pgTable(
  'inventory_items',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    sku: text().notNull(),
    title: text().notNull(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('inventory_items_sku').on(table.workspaceId, table.sku),
  ],
)

/** What lies where. What it has cost is kept as a whole, so that no average can drift. */
export const inventoryLevels = pgTable(
  'inventory_levels',
  {
    workspaceId: workspaceId(),
    itemId: uuid().notNull(),
    locationId: uuid().notNull(),
    quantity: quantity(),
    incoming: quantity(),
    /** Null while no cost is known. */
    cost: cents(),
    currency: text(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.itemId, table.locationId] }),
    reference('inventory_levels_item', [table.workspaceId, table.itemId], inventoryItems),
    reference('inventory_levels_location', [table.workspaceId, table.locationId], inventoryLocations),
    check('inventory_levels_not_below_zero', sql`${table.quantity} >= 0 and ${table.incoming} >= 0`),
  ],
)

/**
 * The order itself holds just its number, unique per workspace; items and quantities are in its
 * lines, which are deleted along with it.
 */
export const inventoryOrders = pgTable(
  'inventory_orders',
  { workspaceId: workspaceId(), id: uuid().notNull(), displayId: text().notNull(), createdAt: createdAt() },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('inventory_orders_number').on(table.workspaceId, table.displayId),
  ],
)

/**
 * Counts whole pieces, unlike the levels with their four decimals. The check keeps fulfilled from
 * passing the quantity and so also rules out a quantity below zero. The partial index holds open
 * lines alone: with 3 of 5 fulfilled a line is in it, with 5 of 5 it drops out.
 */
export const inventoryOrderLines = pgTable(
  'inventory_order_lines',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    orderId: uuid().notNull(),
    position: integer().notNull(),
    itemId: uuid().notNull(),
    /** Where the goods are held back for the order. */
    locationId: uuid().notNull(),
    variantTitle: text(),
    quantity: integer().notNull(),
    fulfilled: integer().notNull().default(0),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('inventory_order_lines_position').on(table.workspaceId, table.orderId, table.position),
    index('inventory_order_lines_open')
      .on(table.workspaceId, table.itemId, table.locationId)
      .where(sql`fulfilled < quantity`),
    reference('inventory_order_lines_order', [table.workspaceId, table.orderId], inventoryOrders).onDelete('cascade'),
    reference('inventory_order_lines_item', [table.workspaceId, table.itemId], inventoryItems),
    reference('inventory_order_lines_location', [table.workspaceId, table.locationId], inventoryLocations),
    check('inventory_order_lines_fulfilled', sql`${table.fulfilled} between 0 and ${table.quantity}`),
  ],
)

/** Every receipt and shipment, with what it was worth. */
export const inventoryMoves = pgTable(
  'inventory_moves',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    itemId: uuid().notNull(),
    locationId: uuid().notNull(),
    /** Below zero for what left. */
    quantity: quantity(),
    cost: cents(),
    currency: text(),
    orderLineId: uuid(),
    supplierReference: text(),
    createdBy: uuid().references(() => users.id),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    foreignKey({
      name: 'inventory_moves_level',
      columns: [table.workspaceId, table.itemId, table.locationId],
      foreignColumns: [inventoryLevels.workspaceId, inventoryLevels.itemId, inventoryLevels.locationId],
    }),
    reference('inventory_moves_order_line', [table.workspaceId, table.orderLineId], inventoryOrderLines),
  ],
)
