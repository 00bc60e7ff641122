/*
 * Defines the stock endpoints with the shapes that they take and return. Both reads answer either
 * with data or with a not_configured state, which callers have to tell apart before they use the
 * data. Both writes carry an idempotency key. A receipt has its quantity as decimal text, a
 * shipment as a whole number.
 */
import { z } from 'zod'
import { endpoint, reply } from '../endpoint.ts'
import { typedNumber } from '../inputs.ts'

export interface LocationLevel {
  locationId: string
  stockedQuantity: number
  reservedQuantity: number
  availableQuantity: number
  incomingQuantity: number
}

export interface InventoryItem {
  id: string
  title?: string
  sku?: string
  locationLevels: LocationLevel[]
}

/**
 * Derived from LocationLevel, so a quantity added there is required in the totals too.
 */
export type InventoryTotals = Omit<LocationLevel, 'locationId'>

export interface InventoryOverview {
  locations: { id: string; name: string }[]
  inventoryItems: InventoryItem[]
  totals: InventoryTotals
}

/** The company has no stock to show. */
export interface NotConfigured {
  /**
   * The data answers have no such field, so its presence tells the two apart.
   */
  state: 'not_configured'
  message: string
}

export interface OutboundOrderLine {
  lineItemId: string
  productTitle?: string
  variantTitle?: string
  quantity: number
  alreadyFulfilledQuantity: number
  remainingQuantity: number
}

export interface OutboundOrder {
  orderId: string
  displayId?: string
  lines: OutboundOrderLine[]
}

export interface ReceiptAnswer {
  /**
   * Quantity and cost are text, which keeps decimals exact that a floating-point number would only
   * approximate.
   */
  receipt: { quantity: string; stocked_after: string | null; unit_cost: string; currency: string }
  /** The same receipt had come before. */
  reused: boolean
}

export interface ShipmentAnswer {
  shipment: { status: 'fulfilled' }
  /**
   * The type ties amount and currency to none of the three states, so either may be absent in
   * each.
   */
  cost_voucher: { state: 'generated' | 'no_cost' | 'foreign_cost'; amount?: string; currency?: string }
}

/** One or more digits, and up to four behind a point. */
export const InventoryDecimalPattern = /^\d+(\.\d{1,4})?$/

/**
 * The text is normalised before the pattern sees it: '１。５' is tested as '1.5'. Signs and exponents
 * fail, and the limit of 18 characters includes the point.
 */
const Decimal = typedNumber()
  .regex(InventoryDecimalPattern, '数量和单价最多 4 位小数')
  .max(18, '数量或单价过大，请检查')
const IdempotencyKey = z.string().min(8).max(100)

/**
 * Decimal alone lets '0' through. The quantity therefore has a check of its own, while a unit cost
 * of 0 is accepted.
 */
export const NewReceipt = z.object({
  idempotency_key: IdempotencyKey,
  inventory_item_id: z.uuid('请从列表中重新选择商品'),
  location_id: z.uuid('请选择入货仓位'),
  quantity: Decimal.refine((text) => Number(text) > 0, '入库数量必须是大于 0 的数字，最多 4 位小数'),
  unit_cost: Decimal,
  currency: z.string().regex(/^[A-Z]{3}$/, '请填写三位币种代码，如 CNY'),
  supplier_reference: z.string().trim().max(200, '供应商单据号最多200个字符').optional(),
})

/**
 * The items are a list, but it must hold exactly one: an empty list and one of two lines are both
 * refused. Unlike in a receipt, the location may be left out.
 */
export const NewShipment = z.object({
  idempotency_key: IdempotencyKey,
  order_id: z.uuid('请从列表中重新选择订单'),
  location_id: z.uuid('请选择发货仓位').optional(),
  items: z
    .array(
      z.object({
        id: z.uuid('请从列表中重新选择订单行'),
        quantity: z.number().int('出库数量必须是整数').min(1, '出库数量必须大于 0'),
      }),
    )
    .length(1, '每次只能出库一行'),
})

/**
 * Both reads need inventory:view, both writes inventory:manage.
 */
export const inventoryApi = {
  overview: endpoint('GET /api/inventory/overview', 'inventory:view', {
    mostRows: 20_000,
    reply: reply<InventoryOverview | NotConfigured>(),
  }),
  orders: endpoint('GET /api/inventory/outbound-orders', 'inventory:view', {
    mostRows: 20_000,
    reply: reply<{ orders: OutboundOrder[] } | NotConfigured>(),
  }),
  receive: endpoint('POST /api/inventory/receipts', 'inventory:manage', {
    act: ['create', 'inventory_receipt'],
    body: NewReceipt,
    reply: reply<ReceiptAnswer>(),
  }),
  ship: endpoint('POST /api/inventory/shipments', 'inventory:manage', {
    act: ['create', 'inventory_shipment'],
    body: NewShipment,
    reply: reply<ShipmentAnswer>(),
  }),
}
