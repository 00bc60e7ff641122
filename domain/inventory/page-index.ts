import type { PageIndex } from '../page-index-type.ts'

export const inventoryIndex = {
  agent: {
    inventory: { kind: 'non_agent', paths: ['/inventory'], capabilities: ['inventory.overview'] },
  },
} satisfies PageIndex
