import { type RegionEntry, Regions } from './catalogue.ts'

export { withRegion } from './address.ts'
export { type RegionEntry, Regions }

/** Of a municipality's two rows the later one, its city, stands for the shared code. */
const byCode: ReadonlyMap<string, RegionEntry> = new Map(Regions.map((region) => [region.code, region]))

export const regionLabel = (code: string): string => byCode.get(code)?.label ?? code

/**
 * The narrowest known place in a normalised unified social credit code. Codes keep the division of the day they were
 * issued, so a district of a municipality may be known by its province's digits alone.
 */
export function regionOfUscc(uscc: string): RegionEntry | null {
  const division = uscc.slice(2, 8)
  const holding = Regions.filter(({ usccPrefix }) => usccPrefix && division.startsWith(usccPrefix))
  return holding.find(({ level }) => level === 'city') ?? holding[0] ?? null
}

/** The place that somebody has named: in full, by a usual short form or by its code. */
export const regionNamed = (name: string): RegionEntry | undefined =>
  Regions.findLast(({ code, label, aliases }) => [code, label, ...aliases].includes(name.trim()))

/** Whose law a place is under: companies choose among their own country's. */
export const isPlaceIn = (code: string, country: string): boolean => code.split('-')[0] === country

/** A place and all that it lies in, itself first: what holds for the country holds in its cities too. */
export const placesAround = (code: string): string[] =>
  code.split('-').map((_, left, parts) => parts.slice(0, parts.length - left).join('-'))
