import type { PageRows } from '../page-rows.ts'

export const inventoryPages = {
  '/inventory': { readers: ['inventory:view'], tab: { type: 'inventory', title: '进销存工作台' } },
} as const satisfies PageRows
