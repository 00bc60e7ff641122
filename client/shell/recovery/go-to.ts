/** Leaves for an address without a way back to this one. */
export const goTo = (address: string) => location.replace(address)
