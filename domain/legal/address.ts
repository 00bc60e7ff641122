/** Where a contract opens, with one of its payments in sight. */
export const addressOfContract = (contractId?: string, obligationId?: string): string =>
  [
    '/legal?tab=contracts',
    contractId && `contractId=${encodeURIComponent(contractId)}`,
    obligationId && `obligationId=${encodeURIComponent(obligationId)}`,
  ]
    .filter(Boolean)
    .join('&')
