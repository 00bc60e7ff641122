import { plainName } from '#domain/text.ts'
import { plainSigns } from './plain-signs.ts'
import { anyRole, rolesIn, type Side } from './roles.ts'

export interface Party {
  name: string
  /** As the contract calls it beside 甲方 or 乙方: "出租方". */
  role?: string
  creditCode?: string
  contact?: string
  phone?: string
}

const anySide = `[甲乙] {0,9}方|${anyRole}|经销商`
const noName = new RegExp(`^(?:${anySide}|[_ /-]*$|盖章|签字|签章|法定代表|授权代表|以下简称|\\()`)
const nextParty = new RegExp(`(?:${anySide}) ?(?:\\([^)]*\\))? ?:`)

/** Its third part is a birthday, which the code of a company never holds at that place. */
const personalNumber = String.raw`[1-8]\d{5}(?:19|20)\d\d(?:0[1-9]|1[0-2])(?:0[1-9]|[12]\d|3[01])\d{3}[\dX]`
const creditCodePattern = new RegExp(
  String.raw`(?<![\dA-Z])(?!${personalNumber})[1-9A-Z][\dA-HJ-NP-RTUWXY]{17}(?![\dA-Z])`,
)

/** Cuts off what stands behind a name in the same line. */
const nameIn = (text: string): string =>
  text
    .replace(/ {2,}.*$| ?[(（](?:以下|下称|简称|盖章|签章).*$/, '')
    .replace(/(?:统一社会信用代码|法定代表人|地址|身份证号|联系人|电话).*$/, '')
    .replace(/[_\s,，;；。]+$/, '')
    .trim()

function labelOf(side: Side, roles: ReadonlyMap<string, Side>): RegExp {
  const own = [...roles].flatMap(([role, its]) => (its === side ? [`(?<!被)${role}`] : []))
  const names = side === 'party_a' ? ['甲 {0,9}方', ...own] : ['乙 {0,9}方', ...own, '经销商']
  return new RegExp(`(${names.join('|')}) ?(?:\\(([^)\\n]{1,30})\\))? ?: ?([^\\n,;。]{2,80})`, 'g')
}

/** The two sides by their labels: "甲方（买方）：杭州禾木家居贸易有限公司". */
export function partiesIn(text: string): Partial<Record<Side, Party>> {
  const plain = plainSigns(text)
  const roles = rolesIn(text)
  const partyOf = (side: Side): Party | undefined => {
    for (const { 0: whole, 1: first = '', 2: inside = '', 3: rest = '', index } of plain.matchAll(
      labelOf(side, roles),
    )) {
      const at = index + whole.length - rest.length
      const name = nameIn(text.slice(at, at + rest.length))
      if (name.length < 2 || noName.test(rest)) continue
      // What is told of a party stands behind it, up to the next one.
      const behind = plain.slice(at + rest.length, at + 600)
      const role = [first, inside].find((word) => new RegExp(anyRole).test(word) && !/[甲乙] *方/.test(word))
      return { name, ...(role && { role }), ...detailsIn(rest + behind.slice(0, nextParty.exec(behind)?.index)) }
    }
    return undefined
  }
  const [one, other] = [partyOf('party_a'), partyOf('party_b')]
  return { ...(one && { party_a: one }), ...(other && { party_b: other }) }
}

function detailsIn(about: string): Pick<Party, 'creditCode' | 'contact' | 'phone'> {
  const [creditCode] = creditCodePattern.exec(about) ?? []
  const [, contact] = /联系人 ?: ?([^\s,;。]{2,20})/.exec(about) ?? []
  const [, phone] = /(?:电话|手机|联系方式) ?: ?([\d+ -]{7,20}\d)/.exec(about) ?? []
  return { ...(creditCode && { creditCode }), ...(contact && { contact }), ...(phone && { phone }) }
}

export interface OwnNames {
  name: string
  legalName: string | null
}

/** Whether a contract means this company: it may name it as the register does, or as people call it. */
export const isNamed = ({ name, legalName }: OwnNames, party: string): boolean =>
  [name, legalName].some((own) => own && plainName(own) === plainName(party))
