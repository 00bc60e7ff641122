export type Side = 'party_a' | 'party_b'
export const otherSide = (side: Side): Side => (side === 'party_a' ? 'party_b' : 'party_a')

export const sideNames: Record<Side, string> = { party_a: '甲方', party_b: '乙方' }

/** What contracts call the one and the other in place of 甲方 and 乙方, or beside it. */
const partyRoles = [
  ['买方', '卖方'],
  ['出卖人', '买受人'],
  ['采购商', '供货商'],
  ['需方', '供方'],
  ['采购方', '供应方'],
  ['采购方', '供应商'],
  ['采购单位', '供货单位'],
  ['订购方', '供货方'],
  ['定作方', '承揽方'],
  ['委托方', '受托方'],
  ['委托人', '受托人'],
  ['委托单位', '受托单位'],
  ['聘请方', '受聘方'],
  ['建设单位', '施工单位'],
  ['发包方', '承包方'],
  ['发包人', '承包人'],
  ['出租方', '承租方'],
  ['出租人', '承租人'],
  ['出借方', '借款方'],
  ['出借人', '借款人'],
  ['贷款人', '借款人'],
  ['用人单位', '劳动者'],
  ['托运方', '承运方'],
  ['托运人', '承运人'],
  ['披露方', '接收方'],
  ['转让方', '受让方'],
  ['许可方', '被许可方'],
  ['特许人', '被特许人'],
  ['债权人', '保证人'],
] as const

/** Any word that names a side. */
export const anyRole = partyRoles.flat().join('|')

/**
 * Which role is whose, by the head of the contract: "甲方（承租方）：", "出租方（以下简称“乙方”）". Where it doesn't say, whoever
 * is named first is 甲方. Longer names come first, since within 被许可方 stands 许可方, who is the other one.
 */
export function rolesIn(text: string): ReadonlyMap<string, Side> {
  const head = text.slice(0, 3000).replace(/\s/g, '')
  const firstMention = (role: string) => head.search(new RegExp(`(?<!被)${role}`))
  const sideOf = (role: string): Side | undefined => {
    const near = new RegExp(
      `([甲乙])方[（(“"/]{1,2}[^）)。]{0,8}(?<!被)${role}|(?<!被)${role}(?:[^。，：:]{0,24}?|[：:][^。：:]{2,60}?(?:简称|下称)[“"]?)([甲乙])方`,
    ).exec(head)
    const name = near?.[1] ?? near?.[2]
    return name ? (name === '甲' ? 'party_a' : 'party_b') : undefined
  }
  const isLabel = (role: string) => new RegExp(`^\\s*${role}\\s*[（(:：]`, 'm').test(text.slice(0, 3000))
  const found = new Map<string, Side>()
  const mentions = partyRoles.map(([one, other]) => ({ one, other, places: [firstMention(one), firstMention(other)] }))
  // A pair tells most where both are named.
  const isHalf = ({ places }: (typeof mentions)[number]) => Number(places.some((place) => place < 0))
  for (const { one, other, places } of mentions.sort((pair, next) => isHalf(pair) - isHalf(next))) {
    const [place = -1, otherPlace = -1] = places
    // A sale speaks of whoever carries the goods, too.
    if (/^托运/.test(one) && !isLabel(one) && !sideOf(one) && !sideOf(other)) continue
    if (place < 0 && otherPlace < 0) continue
    const ofOther = found.get(other) ?? sideOf(other)
    const isSecond = otherPlace >= 0 && otherPlace < place
    const first = found.get(one) ?? sideOf(one) ?? (ofOther ? otherSide(ofOther) : isSecond ? 'party_b' : 'party_a')
    if (!found.has(one)) found.set(one, first)
    if (!found.has(other)) found.set(other, otherSide(first))
  }
  return new Map([...found].sort(([role], [next]) => next.length - role.length))
}

const payers =
  /^(?:买方|买受人|采购(?:[商方]|单位)|需方|订购方|定作方|委托(?:[方人]|单位)|聘请方|建设单位|发包[方人]|承租[方人]|借款[方人]|用人单位|托运[方人]|受让方|被许可方|被特许人)$/

/** Who pays, by what the two are called. */
export const payingSide = (roles: ReadonlyMap<string, Side>): Side | undefined =>
  [...roles].find(([role]) => payers.test(role))?.[1]
