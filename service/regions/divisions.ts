import { readFileSync } from 'node:fs'
import { groupBy } from '#domain/groups.ts'
import { type RegionLevel, RegionLevels, type RegionNode } from '#domain/regions/api.ts'

export interface Division extends RegionNode {
  path: string
  /** How it is called at the beginning of an address; empty below the district. */
  spellings: string[]
  parent: Division | undefined
  children: Division[]
}

const levelByLength: Readonly<Record<number, RegionLevel>> = {
  2: 'province',
  4: 'prefecture',
  6: 'county',
  9: 'sub_district',
}

/** Rows that only fill a level where there is nothing to name. */
const fillers = new Set(['市辖区', '县', '省直辖县级行政区划', '自治区直辖县级行政区划'])

/** People write 浙江杭州 as well as 浙江省杭州市. */
const spellingsOf = (name: string): string[] => {
  const short = name.replace(/(?:特别行政区|壮族自治区|回族自治区|维吾尔自治区|自治区|省|市)$/, '')
  return short.length >= 2 && short !== name ? [name, short] : [name]
}

interface Divisions {
  version: string
  top: Division[]
  byCode: ReadonlyMap<string, Division>
  /** Down to the district, by the first two letters. */
  byBeginning: ReadonlyMap<string, Division[]>
}

function read(): Divisions {
  const [title = '', ...lines] = readFileSync(new URL('divisions.txt', import.meta.url), 'utf8')
    .trimEnd()
    .split('\n')
  const byCode = new Map<string, Division>()
  const top: Division[] = []
  /** A row comes after the ones it lies in. */
  const holderOf = (code: string) => byCode.get(code.slice(0, code.length === 9 ? 6 : -2))
  for (const line of lines) {
    const space = line.indexOf(' ')
    const code = line.slice(0, space)
    const name = line.slice(space + 1)
    const parent = holderOf(code)
    // A filler, or a city without districts that stands in the list once more, is one with what holds it.
    if (parent && (fillers.has(name) || name === parent.name)) {
      byCode.set(code, parent)
      continue
    }
    const level = levelByLength[code.length] ?? 'sub_district'
    const spellings = level === 'sub_district' ? [] : spellingsOf(name)
    const division = { code, name, level, path: (parent?.path ?? '') + name, spellings, parent, children: [] }
    byCode.set(code, division)
    ;(parent?.children ?? top).push(division)
  }
  const named = [...new Set(byCode.values())].filter(({ spellings }) => spellings.length > 0)
  return { version: title.replace('# ', ''), top, byCode, byBeginning: groupBy(named, ({ name }) => name.slice(0, 2)) }
}

let divisions: Divisions | undefined
/** Some 44,000 places, read when somebody first asks. */
const all = (): Divisions => {
  divisions ??= read()
  return divisions
}

export const divisionDataVersion = (): string => all().version

const toNode = ({ code, name, level, path, children }: Division): RegionNode =>
  children.length > 0 || level === 'sub_district' ? { code, name, level } : { code, name, level, path }

export function regionChildren(parentCode?: string): RegionNode[] {
  const { top, byCode } = all()
  return (parentCode ? (byCode.get(parentCode)?.children ?? []) : top).map(toNode)
}

const levelRank = ({ level }: Division) => RegionLevels.indexOf(level)

/** Names that begin with the text first, larger places before smaller ones. */
export function searchRegions(text: string, limit = 50): RegionNode[] {
  if (!text) return []
  const rank = (division: Division): number => {
    if (division.name.startsWith(text)) return levelRank(division)
    if (division.name.includes(text)) return 10 + levelRank(division)
    return division.path.includes(text) ? 20 + levelRank(division) : -1
  }
  return [...new Set(all().byCode.values())]
    .map((division) => ({ division, rank: rank(division) }))
    .filter((found) => found.rank >= 0)
    .sort((one, other) => one.rank - other.rank)
    .slice(0, limit)
    .map(({ division: { code, name, level, path } }) => ({ code, name, level, path }))
}

export interface LocatedDivision {
  division: Division
  /** The code names a district that no longer exists; this is what it lay in. */
  isFallback: boolean
}

/** Codes keep the division of the day they were issued, so a district that is gone leads to its city or province. */
export function divisionOfCode(code: string): LocatedDivision | undefined {
  const { byCode } = all()
  // 330100 is Hangzhou itself, without a district.
  const exact = byCode.get(code) ?? byCode.get(code.replace(/(?:00){1,2}$/, ''))
  if (exact) return { division: exact, isFallback: false }
  const division = byCode.get(code.slice(0, 4)) ?? byCode.get(code.slice(0, 2))
  return division && { division, isFallback: true }
}

function startingPlace(address: string, candidates: Division[]): [Division, rest: string] | undefined {
  for (const division of candidates) {
    const spelling = division.spellings.find((name) => address.startsWith(name))
    if (spelling) return [division, address.slice(spelling.length)]
  }
  return undefined
}

/** 江苏省昆山市 leaves out the city between. A district whose name several cities have can't be told that way. */
function onlyPlace(address: string, between: Division[]): [Division, rest: string] | undefined {
  const districts = between.flatMap(({ children }) => children.filter(({ level }) => level === 'county'))
  const [found, ...others] = districts.filter(({ name }) => address.startsWith(name))
  return found && others.length === 0 ? [found, address.slice(found.name.length)] : undefined
}

const placesLike = (text: string): Division[] => all().byBeginning.get(text.slice(0, 2)) ?? []

/** The narrowest place with which an address begins, down to the district, and what follows it. */
function placeBefore(address: string): [Division | undefined, rest: string] {
  const text = address.normalize('NFKC').replace(/^中国|\s/g, '')
  const larger = placesLike(text).filter(({ level }) => level !== 'county')
  let found = startingPlace(text, larger)
  while (found && found[0].level !== 'county') {
    const [division, rest] = found
    const inner = division.children.filter(({ level }) => level !== 'sub_district')
    const next = startingPlace(rest, inner) ?? onlyPlace(rest, inner)
    if (!next) break
    found = next
  }
  return found ?? [undefined, text]
}

export const divisionOfAddress = (address: string): Division | undefined => placeBefore(address)[0]

/** A place down to the district that is named with nothing besides: 青岛, 山东省青岛市市南区. */
export function divisionNamed(name: string): Division | undefined {
  const [place, rest] = placeBefore(name)
  // 临夏县 begins with the short name of 临夏市 beside it.
  return rest === '' ? place : place?.parent?.children.find(({ path }) => path === name)
}

let larger: readonly Division[] | undefined

/** The narrowest province or city that a text speaks of anywhere. */
export function divisionNamedIn(text: string): Division | undefined {
  larger ??= [...all().byBeginning.values()].flat().filter(({ level }) => level !== 'county')
  const named = larger.filter(({ spellings }) => spellings.some((name) => text.includes(name)))
  return named.find(({ level }) => level === 'prefecture') ?? named[0]
}

/** The list of divisions ends at the mainland. */
const beyondMainland = /^(?:香港|澳[门門]|台[湾灣])/

/** 星河贸易 of 上海星河贸易, 捷丰日用品厂 of 义乌捷丰日用品厂. */
export function withoutPlace(companyName: string): string {
  const [place, rest] = placeBefore(companyName)
  return place ? rest : (startingPlace(rest, placesLike(rest))?.[1] ?? rest.replace(beyondMainland, ''))
}
