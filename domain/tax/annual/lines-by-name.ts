import type { AccountSums } from '../../ledgers/books.ts'

/** Which line an account belongs to, by the names of its sub-accounts. The first that fits has it. */
export type LinesByName = readonly (readonly [line: number, names: RegExp])[]

export const lineOf = ({ purposes }: AccountSums, places: LinesByName): number | undefined =>
  places.find(([, names]) => purposes.some((purpose) => names.test(purpose)))?.[0]
