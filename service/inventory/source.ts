import type { z } from 'zod'
import type {
  InventoryOverview,
  NewReceipt,
  NewShipment,
  OutboundOrder,
  ReceiptAnswer,
  ShipmentAnswer,
} from '#domain/inventory/api.ts'
import type { Author } from '../bookkeeping/index.ts'
import type { Db } from '../core/database.ts'

/** Whatever keeps a company's stock. Undefined answers mean that it keeps none for this company. */
export interface StockSource {
  overview: (db: Db) => Promise<InventoryOverview | undefined>
  openOrders: (db: Db) => Promise<OutboundOrder[] | undefined>
  receive: (
    db: Db,
    author: Author,
    receipt: z.output<typeof NewReceipt>,
    now: Date,
  ) => Promise<ReceiptAnswer['receipt']>
  /** Books the cost of what was sold along with it. */
  ship: (db: Db, author: Author, shipment: z.output<typeof NewShipment>, now: Date) => Promise<ShipmentAnswer>
}
