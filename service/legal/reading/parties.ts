import { plainName } from '#domain/text.ts'

/** What contracts call the one and the other in place of 甲方 and 乙方, or beside it. */
export const partyRoles = [
  ['买方', '卖方'],
  ['出卖人', '买受人'],
  ['需方', '供方'],
  ['采购方', '供应方'],
  ['订购方', '供货方'],
  ['定作方', '承揽方'],
  ['委托方', '受托方'],
  ['委托人', '受托人'],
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

export interface OwnNames {
  name: string
  legalName: string | null
}

/** Whether a contract means this company: it may name it as the register does, or as people call it. */
export const isNamed = ({ name, legalName }: OwnNames, party: string): boolean =>
  [name, legalName].some((own) => own && plainName(own) === plainName(party))
