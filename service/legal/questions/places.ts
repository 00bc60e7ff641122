import { Regions, regionNamed } from '#domain/regions/index.ts'
import { divisionNamed, divisionNamedIn } from '../../regions/index.ts'

const mainland = 'CN'

/** A province's, city's or district's code with those of all that it lies in: 370202 lies in 37 and 3702. */
const placesIn = (division: string): string[] => [
  mainland,
  ...[2, 4, 6].filter((length) => length <= division.length).map((length) => division.slice(0, length)),
]

/** The code by which entries know a place: on the mainland that of its division, elsewhere the country's. */
export function placeNamed(name: string): string | null {
  const region = regionNamed(name)
  return region?.level === 'country' ? region.code : (divisionNamed(name)?.code ?? null)
}

/** All places whose rules hold for a company. The place of its policies may be known where its division isn't. */
export function placesAt(policyPlace: string, division: string | null | undefined): string[] {
  const known = division ?? Regions.findLast(({ code }) => code === policyPlace)?.usccPrefix
  return known ? placesIn(known) : [policyPlace]
}

const abroad = /香港|澳门|美国/

export function placesNamedIn(question: string): string[] | undefined {
  const country = regionNamed(question.match(abroad)?.[0] ?? '')
  if (country) return [country.code]
  const division = divisionNamedIn(question)
  return division && placesIn(division.code)
}

/** Law of the mainland holds in all its places, so a question is the same without them. */
export function withoutPlace(question: string): string {
  const division = divisionNamedIn(question)
  return division ? division.spellings.reduce((text, name) => text.replaceAll(name, ''), question) : question
}
