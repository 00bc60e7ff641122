import type { AccountSums } from '../../ledgers/books.ts'

/** Which line an account belongs to, by the names of its sub-accounts. The first that fits has it. */
export type Places = readonly (readonly [line: number, names: RegExp])[]

export const placeOf = ({ purposes }: AccountSums, places: Places): number | undefined =>
  places.find(([, names]) => purposes.some((purpose) => names.test(purpose)))?.[0]
