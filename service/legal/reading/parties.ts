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

const anySide = `[甲乙丙丁] {0,9}方|${anyRole}|经销商`
/** "承租方（乙方）：", and whatever else a contract calls them, if it says so: "聘请方（甲方）：". */
const heading = `(?<!被)(${anySide}|[一-鿿]{2,6}(?=\\([甲乙丙丁] ?方\\)))(?:单位|名称|全称)? ?(?:\\(([^)\\n]{1,30})\\))? ?(?:姓名|名称)?:`
const detail = /(?:统一社会)?信用代码|法定代表人|负责人|地址|住所|身份证|联系|电话|手机|传真|邮箱|开户|账号|性别/
const noName = new RegExp(`^(?:${anySide}|[_ /-]*$|盖章|签字|签章|法定代表|授权代表|以下简称|\\()`)
/** A company's name is written without figures, except for a brand such as 3M. */
const noPartOfName = new RegExp(`[:%¥$]|${detail.source}|[甲乙丙丁] *方|\\d{3}|\\d ?[年月日元万]`)

/** Its third part is a birthday, which the code of a company never holds at that place. */
const personalNumber = String.raw`[1-8]\d{5}(?:19|20)\d\d(?:0[1-9]|1[0-2])(?:0[1-9]|[12]\d|3[01])\d{3}[\dX]`
const creditCodePattern = String.raw`(?<![\dA-Z])(?!${personalNumber})[1-9A-Z][\dA-HJ-NP-RTUWXY]{17}(?![\dA-Z])`

/** Whether it holds neither label nor figure. */
export const isPartyName = (name: string): boolean => !noPartOfName.test(plainSigns(name))

/** "Hemu Home Trading Co., Ltd. 禾木家居贸易有限公司" */
const translatedName = /^[A-Z][\w ,.&'()-]*\b(?:Ltd|Limited|Inc|LLC|Corp|Company|Co)\b[., ]*(?=[一-鿿]{4})/i

/** Cuts off what stands behind a name in the same line. */
function nameIn(text: string): string {
  const plain = plainSigns(text)
  const ends = [
    / {2,}|[;。]|,(?! ?(?:Inc|Ltd|LLC|LLP|Corp|Co|S\.A|GmbH)\b)|\((?:以下|下称|简称|盖章|签章|["“][^)]{1,8}["”]\))/i,
    new RegExp(`[ ,]?${heading}`),
    new RegExp(`[( ]?(?:${detail.source})`),
    new RegExp(`\\((?:${anySide})\\)`),
    // The same once more in another language.
    /(?<=[一-鿿)]) [A-Z][\w ,.&'-]*$/,
  ]
  const end = Math.min(...ends.map((sign) => sign.exec(plain)?.index ?? plain.length), text.search(/\t|$/))
  return text
    .slice(0, end)
    .replace(translatedName, '')
    .replace(/[_\s]+$/, '')
    .trim()
}

interface Heading {
  side: Side | 'other'
  role?: string
  /** Where it begins, and where what it names does. */
  start: number
  end: number
}

function headingsIn(plain: string, roles: ReadonlyMap<string, Side>): Heading[] {
  const sides: Record<string, Heading['side']> = { 甲: 'party_a', 乙: 'party_b', 丙: 'other', 丁: 'other' }
  return [...plain.matchAll(new RegExp(heading, 'g'))].flatMap(({ 0: whole, 1: name = '', 2: inside = '', index }) => {
    const letter = /^([甲乙丙丁]) *方$/.exec(name)?.[1] ?? /([甲乙丙丁]) *方/.exec(inside)?.[1]
    const side = letter ? sides[letter] : name === '经销商' ? 'party_b' : roles.get(name)
    const role = [name, inside].find((word) => new RegExp(anyRole).test(word) && !/[甲乙] *方/.test(word))
    return side ? [{ side, ...(role && { role }), start: index, end: index + whole.length }] : []
  })
}

/** What stands in one line with a heading, up to the next one. */
const lineFrom = (text: string, { end }: Heading, next: Heading | undefined): string =>
  text.slice(end, Math.min(next?.start ?? text.length, end + 200)).split('\n', 1)[0] ?? ''

export interface Parties extends Partial<Record<Side, Party>> {
  /** Whoever signs beside the two, in the words of the contract. */
  others: string[]
  /** What stands in a party's place and is no name. */
  open: string[]
}

/** The two sides by their labels: "甲方（买方）：杭州禾木家居贸易有限公司". */
export function partiesIn(text: string): Parties {
  const plain = plainSigns(text)
  const headings = headingsIn(plain, rolesIn(text))
  const found: Parties = { others: [], open: [] }
  for (const [place, heading] of headings.entries()) {
    const { side, role, start } = heading
    const said = lineFrom(text, heading, headings[place + 1])
    const name = nameIn(said.trimStart())
    if (name.length < 2 || noName.test(plainSigns(said).trim()) || (side !== 'other' && found[side])) continue
    const words = text.slice(start, heading.end) + name
    if (!isPartyName(name)) found.open.push(words)
    else if (side === 'other') found.others.push(words)
    else found[side] = { name, ...(role && { role }), ...detailsOf(plain, headings, place) }
  }
  return withStrangers(text, found)
}

/** "投保人：", "设计方：", "主办单位：", but nobody who only signs or answers the telephone. */
const stranger =
  /^ *(?!法定|联系|负责|经办|代理|委托代理|授权|见证|担保|保证|收件|收货|收款|付款|开票|签约|签字|介绍|证明|监护|第三)[一-鿿]{2,4}(?:[方人]|单位)(?:\([^)\n]{0,20}\))? ?: ?(?=[^\n])/gm

/** Where a contract calls a side by a name of its own, the head still tells who the two are. */
function withStrangers(text: string, found: Parties): Parties {
  const plain = plainSigns(text.slice(0, 1500))
  // A blank beside 乙方 is to be filled by people.
  if (/[甲乙] {0,9}方 ?(?:\([^)\n]{1,30}\))? ?:/.test(plain)) return found
  for (const { 0: label, index } of plain.matchAll(stranger)) {
    const name = nameIn(text.slice(index + label.length).split('\n', 1)[0] ?? '')
    const side = found.party_a ? 'party_b' : 'party_a'
    const isKnown = name === found.party_a?.name || name === found.party_b?.name
    if (!found[side] && !isKnown && name.length > 1 && isPartyName(name) && !noName.test(name)) found[side] = { name }
  }
  return found
}

const details = {
  creditCode: new RegExp(`(${creditCodePattern})`, 'g'),
  contact: /联系人 ?: ?([A-Z][a-z]+(?: [A-Z][a-z]+)+|(?:(?!联系|电话|手机|地址)[^\s,;。:]){2,20})/g,
  phone: /(?:电话|手机|联系方式|Tel|Phone|Mobile)\.? ?: ?([\d+ -]{7,20}\d)/g,
} as const

/** What is told of a party stands behind it, up to the next one. Of two in one line, each has its own column. */
function detailsOf(plain: string, headings: readonly Heading[], place: number): Omit<Party, 'name' | 'role'> {
  const isBeside = (one?: Heading, other?: Heading) => one && other && !plain.slice(one.end, other.start).includes('\n')
  const [before, own, after, later] = [-1, 0, 1, 2].map((step) => headings[place + step])
  const isSecond = isBeside(before, own)
  const isFirst = !isSecond && isBeside(own, after)
  const end = Math.min((isFirst ? later : after)?.start ?? plain.length, (own?.end ?? 0) + 600)
  const about = plain.slice(own?.end, end)
  const told = Object.entries(details).flatMap(([name, pattern]) => {
    const all = [...about.matchAll(pattern)].map(([, value]) => value?.trim())
    // Of a single one nobody can say whose it is.
    const value = isFirst || isSecond ? (all.length === 2 ? all[isSecond ? 1 : 0] : undefined) : all[0]
    return value ? [[name, value]] : []
  })
  return Object.fromEntries(told)
}

export interface OwnNames {
  name: string
  legalName: string | null
}

/** Whether a contract means this company: it may name it as the register does, or as people call it. */
export const isNamed = ({ name, legalName }: OwnNames, party: string): boolean =>
  [name, legalName].some((own) => own && plainName(own) === plainName(party))
