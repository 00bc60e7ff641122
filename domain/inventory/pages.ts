/*
 * Declares the inventory page, readable with inventory:view.
 */
import type { PageRows } from '../page-rows.ts'

export const inventoryPages = {
  '/inventory': { name: '进销存工作台', tab: 'inventory', readers: ['inventory:view'] },
} as const satisfies PageRows
