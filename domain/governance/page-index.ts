import type { PageIndex } from '../page-index.ts'

export const governanceIndex = {
  agent: {
    appeals: {
      kind: 'non_agent',
      paths: ['/appeals'],
      capabilities: ['appeals.query'],
      actions: ['appeals.create', 'appeals.update'],
    },
  },
} satisfies PageIndex
