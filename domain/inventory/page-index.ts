/*
 * Gives the inventory page a shortcut and an agent entry; needsInventory is set on the shortcut
 * alone.
 */
import type { PageIndex } from '../page-index-type.ts'

export const inventoryIndex = {
  shortcuts: [
    {
      rank: 46,
      id: 'inventory',
      subtitle: '采购、销售与库存',
      path: '/inventory',
      keywords: ['进销存', '库存', '存货', '仓库', '入库', '出库', 'inventory', 'stock'],
      needsInventory: true,
    },
  ],
  agent: {
    inventory: { kind: 'non_agent', paths: ['/inventory'], capabilities: ['inventory.overview'] },
  },
} satisfies PageIndex
