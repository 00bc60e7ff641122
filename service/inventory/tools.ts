/*
 * Lets the agent look up stock without changing it. The one tool here reads the whole overview,
 * narrows it by the search text and answers twice: as data and as Chinese text.
 */
import { z } from 'zod'
import { type InventoryTotals, inventoryApi } from '#domain/inventory/api.ts'
import { type AgentTool, tool } from '../agent/index.ts'
import { stockOverview } from './routes.ts'

const shown = 50

const inWords = ({ stockedQuantity, reservedQuantity, availableQuantity, incomingQuantity }: InventoryTotals): string =>
  `在库 ${stockedQuantity}，预留 ${reservedQuantity}，可用 ${availableQuantity}，在途 ${incomingQuantity}`

const overview = tool({
  name: 'inventory.overview',
  title: '查询库存',
  description: '查询各商品在各仓位的在库、预留、可用和在途数量',
  permission: inventoryApi.overview.access,
  risk: 'read',
  input: z.object({ search: z.string().trim().max(100).optional().describe('商品名称或编码中的文字') }),
  read: async ({ db, input: { search = '' } }) => {
    const stock = await stockOverview(db)
    // An overview with a state has no figures to list, so its message is passed on as the answer.
    if ('state' in stock) return { data: stock, text: stock.message }
    const places = new Map(stock.locations.map(({ id, name }) => [id, name]))
    // An empty search is contained in every string and so keeps every item.
    const all = stock.inventoryItems.filter(({ title, sku }) => `${sku} ${title}`.includes(search))
    const items = all.slice(0, shown).map(({ title, sku, locationLevels }) => ({
      title,
      sku,
      levels: locationLevels.map(({ locationId, ...level }) => ({ location: places.get(locationId), ...level })),
    }))
    const lines = items.map(
      ({ title, sku, levels }) =>
        `- ${sku} ${title}：${levels.map(({ location, ...level }) => `${location} ${inWords(level)}`).join('；') || '没有库存'}`,
    )
    // With 73 matches, 50 are listed and the text names 73 as the total.
    const more = all.length > shown ? `\n\n共 ${all.length} 种商品，以上是前 ${shown} 种。` : ''
    // The totals cover the whole stock and would mislead beside a filtered list.
    const whole = search ? '' : `\n\n合计：${inWords(stock.totals)}。`
    return {
      data: { items, total: all.length, ...(!search && { totals: stock.totals }) },
      text: lines.length > 0 ? lines.join('\n') + more + whole : '没有符合条件的商品。',
    }
  },
})

export const inventoryTools: AgentTool[] = [overview]
