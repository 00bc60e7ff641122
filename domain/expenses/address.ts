/** Phones and wide windows read the claim under different names. */
export const addressOfClaim = (id: string): string => `/expense-claims/detail?id=${id}&claim_id=${id}`
