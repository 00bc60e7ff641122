export const builtService: string
export function buildService(): void
export function buildProduct(): void
