/*
 * Answers the inventory requests of the API. Reads give notConfigured when the feature is off or
 * no stock is kept, while bookings are refused when it is off. Both bookings run through bookOnce,
 * which does the work once for a key and gives a repeat the earlier answer, and then they record
 * what was asked for.
 */
import { type InventoryOverview, inventoryApi, type NotConfigured } from '#domain/inventory/api.ts'
import { type Author, authorOf } from '../bookkeeping/index.ts'
import type { Member, SignedIn } from '../core/access/access.ts'
import type { Db } from '../core/database/database.ts'
import { once } from '../core/http/idempotency.ts'
import { serve } from '../core/http/serve.ts'
import { Refusal, refuse } from '../core/refusal.ts'
import type { Service } from '../core/service.ts'
import { workspaces } from '../core/tables.ts'
import { receive, ship } from './moves.ts'
import { readOpenOrders, readStock } from './stock.ts'

const notConfigured: NotConfigured = {
  state: 'not_configured',
  message: '当前工作区还没有进销存数据，请联系管理员导入',
}

/**
 * Has no filter of its own and takes the first row, so db must already be limited to the caller's
 * workspace. A missing flag counts as off.
 */
async function isOn(db: Db): Promise<boolean> {
  const [company] = await db.select({ profile: workspaces.capabilityProfile }).from(workspaces)
  return company?.profile.inventory_enabled === true
}

async function checkOn(db: Db): Promise<void> {
  if (!(await isOn(db))) throw refuse(409, 'INVENTORY_OFF', '当前工作区没有开通进销存，请在工作区设置中开通')
}

interface Booking {
  db: Db
  user: SignedIn
  member: Member
  body: { idempotency_key: string }
  service: Pick<Service, 'settings'>
}

/** The key comes in the body: what was booked once is only told again. */
async function bookOnce<Answer>(
  { db, user, member, body, service: { settings } }: Booking,
  route: string,
  work: (author: Author) => Promise<Answer>,
): Promise<{ answer: Answer; isNew: boolean }> {
  await checkOn(db)
  const author = authorOf({ user, member })
  // Set only inside the callback, so it stays false when the answer comes from an earlier run.
  let isNew = false
  // The whole body goes along, so a reused key with another quantity can be told from a true
  // repeat.
  const request = { key: `inventory ${body.idempotency_key}`, route, body: JSON.stringify(body), settings }
  try {
    const { body: answer } = await once(db, author, request, async () => {
      isNew = true
      return { status: 200, body: await work(author) }
    })
    return { answer: answer as Answer, isNew }
  } catch (error) {
    // Only this refusal is reworded; others, such as too few pieces in stock, pass unchanged.
    const isOther = error instanceof Refusal && error.body.code === 'IDEMPOTENCY_KEY_REUSED'
    throw isOther
      ? refuse(
          422,
          'IDEMPOTENCY_KEY_REUSED',
          '上一次提交已经记入，与这次内容不同；请先刷新库存核对，再关闭窗口重新填写',
        )
      : error
  }
}

export const stockOverview = async (db: Db): Promise<InventoryOverview | NotConfigured> =>
  ((await isOn(db)) && (await readStock(db))) || notConfigured

export const inventoryRoutes = serve(inventoryApi, {
  overview: ({ db }) => stockOverview(db),
  orders: async ({ db }) => {
    // An empty list is truthy, so a company with no open orders gets an empty orders list and not
    // notConfigured.
    const orders = (await isOn(db)) && (await readOpenOrders(db))
    return orders ? { orders } : notConfigured
  },
  receive: async (call) => {
    const { db, body, now, record } = call
    const { answer, isNew } = await bookOnce(call, inventoryApi.receive.route, (author) =>
      receive(db, author, body, now),
    )
    // A repeat is recorded too, with 0 affected rows.
    record({
      action: 'create',
      entityType: 'inventory_receipt',
      entityId: body.inventory_item_id,
      newValues: { quantity: body.quantity, unit_cost: body.unit_cost, currency: body.currency },
      affectedRows: isNew ? 1 : 0,
    })
    return { receipt: answer, reused: !isNew }
  },
  ship: async (call) => {
    const { db, body, now, record } = call
    const { answer, isNew } = await bookOnce(call, inventoryApi.ship.route, (author) => ship(db, author, body, now))
    record({
      action: 'create',
      entityType: 'inventory_shipment',
      entityId: body.order_id,
      newValues: { quantity: body.items[0]?.quantity },
      affectedRows: isNew ? 1 : 0,
    })
    return answer
  },
})
