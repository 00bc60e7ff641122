import { codesAbove } from '../bookkeeping/accounts.ts'
import { pairsOf, plainName } from '../text.ts'

/** An account as other books know it; names above it from the first level on. */
export interface AccountOfFile {
  accountCode: string
  accountName: string
  namesAbove?: readonly string[] | undefined
}

interface KnownAccount {
  code: string
  name: string
}

/** An account of the file for which code and name don't tell one of ours. */
export interface Doubt {
  /** As the file has it. */
  code: string
  name: string
  /** The code means something else here, is another one's here, or has accounts below it that hold the balances. */
  reason: 'kind' | 'name' | 'parts'
  /** Others of the file stand below it, and follow it. */
  hasParts: boolean
  /** Where it could be opened as an account of its own. */
  free: string | undefined
}

/** What one standard calls so, and the other one or an earlier edition otherwise. */
const sameAccounts = [
  ['库存现金', '现金'],
  ['短期投资', '交易性金融资产'],
  ['长期债券投资', '持有至到期投资', '债权投资'],
  ['应交税费', '应交税金'],
  ['应付利润', '应付股利'],
  ['实收资本', '股本', '实收资本(或股本)', '实收资本(股本)'],
  ['税金及附加', '营业税金及附加', '主营业务税金及附加'],
  ['其他业务成本', '其他业务支出'],
  ['销售费用', '营业费用'],
  ['所得税费用', '所得税'],
]
const usualNames = new Map(sameAccounts.flatMap(([usual = '', ...others]) => others.map((name) => [name, usual])))
const usualName = (name: string): string => usualNames.get(plainName(name)) ?? plainName(name)

export interface Placing {
  /** Our code for each account of the file; where nobody has chosen yet, the file's own. */
  codes: string[]
  /** Also those about which somebody has chosen. */
  doubts: Doubt[]
}

/**
 * Where the accounts of other books belong in ours. Their code alone doesn't tell: on the first level it is the name that
 * counts, and what stands below an account follows it.
 */
export function placeAccounts(
  rows: readonly AccountOfFile[],
  chart: readonly KnownAccount[],
  chosen: ReadonlyMap<string, string> = new Map(),
): Placing {
  const ours = indexOf(chart)
  const names = namesIn(rows)
  const isForeign = rows.some(({ accountName }) => accountName.trim()) ? kindsDiffer(names, ours) : () => false
  const taken = new Set([...ours.names.keys(), ...names.keys(), ...chosen.values()])
  const doubts = new Map<string, Doubt>()

  /** Answers with the file's own number where a name doesn't lead to another account. */
  function placeIn(parent: string, code: string, hasParts: boolean): string {
    const name = names.get(code) ?? ''
    const wanted = parent ? parent + code.slice(-3) : code
    const there = ours.names.get(wanted)
    if (there !== undefined && (!name || usualName(there) === usualName(name))) return wanted
    const known = ours.codes.get(keyOf(parent, name))
    if (known) return known
    if (parent ? there !== undefined && !areAlike(there, name) : isForeign(code)) {
      const free = parent ? (chosenAnew(code) ?? nextFree(parent, taken)) : oneLess(code, ours)
      if (free) taken.add(free)
      doubts.set(code, { code, name, reason: parent ? 'name' : 'kind', hasParts, free })
    }
    return wanted
  }
  const chosenAnew = (code: string) => {
    const place = chosen.get(code)
    return place && !ours.names.has(place) ? place : undefined
  }

  const codes = rows.map(({ accountCode, accountName }) => {
    let [found, place] = ['', '']
    for (const code of codesAbove(accountCode)) {
      found = placeIn(place, code, code !== accountCode)
      place = chosen.get(code) ?? found
    }
    if (ours.parents.has(found) && !doubts.has(accountCode))
      doubts.set(accountCode, {
        code: accountCode,
        name: accountName,
        reason: 'parts',
        hasParts: false,
        free: undefined,
      })
    return place
  })
  return { codes, doubts: [...doubts.values()] }
}

interface Chart {
  names: ReadonlyMap<string, string>
  /** By the account above and the name. */
  codes: ReadonlyMap<string, string>
  parents: ReadonlySet<string>
}

const keyOf = (parent: string, name: string): string => `${parent} ${usualName(name)}`

const indexOf = (chart: readonly KnownAccount[]): Chart => ({
  names: new Map(chart.map(({ code, name }) => [code, name])),
  codes: new Map(chart.map(({ code, name }) => [keyOf(codesAbove(code).at(-2) ?? '', name), code])),
  parents: new Set(chart.flatMap(({ code }) => codesAbove(code).slice(0, -1))),
})

/** Also of the accounts above those that have rows of their own. */
const namesIn = (rows: readonly AccountOfFile[]): ReadonlyMap<string, string> =>
  new Map(
    rows.flatMap(({ accountCode, accountName, namesAbove = [] }) =>
      codesAbove(accountCode).map(
        (code, level) => [code, (code === accountCode ? accountName : namesAbove[level]) ?? ''] as const,
      ),
    ),
  )

const areAlike = (one: string, other: string): boolean => {
  const pairs = pairsOf(other)
  return [...pairsOf(one)].some((pair) => pairs.has(pair))
}

const nextFree = (parent: string, taken: ReadonlySet<string>): string | undefined =>
  Array.from({ length: 99 }, (_, place) => `${parent}.${String(place + 1).padStart(2, '0')}`).find(
    (code) => !taken.has(code),
  )

/** Companies on 《企业会计准则》 have equity under 4, costs under 5 and income under 6: one digit more than ours. */
function oneLess(code: string, ours: Chart): string | undefined {
  const free = `${Number(code.charAt(0)) - 1}${code.slice(1)}`
  return /^[45]/.test(code) && !ours.names.has(free) ? free : undefined
}

/** Whether a code whose name says nothing means another kind of account in this file than in our chart. */
function kindsDiffer(names: ReadonlyMap<string, string>, ours: Chart): (code: string) => boolean {
  const steps = [...names].flatMap(([code, name]) => {
    const known = /^[3-6]\d{3}$/.test(code) && ours.codes.get(keyOf('', name))
    return known ? [Number(code.charAt(0)) - Number(known.charAt(0))] : []
  })
  if (steps.includes(1)) return (code) => /^[345]/.test(code)
  return steps.includes(0) ? () => false : (code) => code.startsWith('4')
}
