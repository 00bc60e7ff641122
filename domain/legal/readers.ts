/** Who sees contracts: those who keep them, and finance, which only looks after their evidence. */
export const contractReaders = ['contracts:view', 'contracts:review'] as const
