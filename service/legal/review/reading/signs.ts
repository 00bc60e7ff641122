import type { ReviewClauseType, ReviewContractType } from '#domain/legal/review/catalogues.ts'

type Signs<Type extends string> = readonly (readonly [type: Type, sign: RegExp])[]

/** By which words a clause of each kind is known. In a heading the first that fits counts. */
const clauseSigns: Signs<Exclude<ReviewClauseType, 'other'>> = [
  ['force_majeure', /不可抗力/g],
  ['confidentiality', /保密|商业秘密/g],
  ['non_compete', /竞业|离职后[^。；，]{0,12}不得|不得[^。；，]{0,8}(?:同类|竞争)/g],
  ['ip_ownership', /知识产权|著作权|版权|专利权|成果[^。；，]{0,4}归|商标/g],
  ['auto_renewal', /自动(?:续|延|顺延|展期)|续约|续期|续签|续租|优先承租/g],
  [
    'governing_law',
    /争议|纠纷的?(?:解决|处理|方式)|解决[^。；，]{0,8}纠纷|管辖|仲裁|适用法律|法院(?:起诉|提起|诉讼|解决)/g,
  ],
  ['acceptance', /验收|检验/g],
  ['warranty', /质量|质保|保修|维修|修缮|陈述与保证|声明与保证/g],
  ['penalty', /违约金|滞纳金|定金(?!额)|罚息|逾期利[息率]/g],
  ['termination', /解除|终止|退租|解约/g],
  ['indemnification', /赔偿(?!责任)|补偿/g],
  ['liability', /违约责任|责任/g],
  ['payment_terms', /付款|支付|价款|结算|货款|租金|报酬|工资|费用|利息|还款|酬金/g],
  [
    'delivery',
    /交付|交货|交房|装运|发运|运输|安装|工期|履行期限|服务内容|服务期|提供[^。；，]{1,24}服务|提供借款|工作地点/g,
  ],
]

/** "违约责任" above the text, or "费用：" before it; a clause may begin at once, too. */
const headingOf = (text: string): string => /^[^。；，：:\n]{1,14}(?=[：:\n]|$)/.exec(text)?.[0] ?? ''

export function clauseTypeOf(text: string): ReviewClauseType {
  const heading = headingOf(text)
  const count = (sign: RegExp) => text.match(sign)?.length ?? 0
  const [named] = clauseSigns.find(([, sign]) => heading.search(sign) >= 0) ?? []
  // A penalty mostly stands under the heading of what it punishes.
  if (named === 'liability' && count(/违约金|滞纳金/g) > 0) return 'penalty'
  if (named) return named
  const [best] = [...clauseSigns].sort(([, one], [, other]) => count(other) - count(one))
  return best && count(best[1]) > 0 ? best[0] : 'other'
}

/** Of which kinds of clauses somebody speaks. */
export const clauseTypesIn = (text: string): ReviewClauseType[] =>
  clauseSigns.flatMap(([type, sign]) => (text.search(sign) >= 0 ? [type] : []))

const contractSigns: Signs<Exclude<ReviewContractType, 'other'>> = [
  ['labor', /劳动(?:合同|协议)|(?<!顾问)(?:聘用|聘任|雇佣|雇用|返聘|用工|实习)(?:合同|协议)/g],
  ['nda', /保密(?:合同|协议)/g],
  ['guarantee', /(?:担保|保证|抵押|质押)(?:合同|协议)/g],
  ['loan', /(?:借款|贷款)(?:合同|协议)?/g],
  ['franchise', /加盟|特许经营/g],
  ['agency', /代理(?!记账|报税|申报|报关|招标)|经销/g],
  ['equity', /股权|增资|投资协议/g],
  ['partnership', /合伙|合作(?:合同|协议)/g],
  ['rental', /租赁|承租|租房/g],
  ['construction', /施工|装修|装饰|工程/g],
  ['license', /许可|授权/g],
  ['consulting', /咨询|顾问/g],
  ['sales', /销售(?:合同|协议)/g],
  ['purchase', /采购|购销|买卖|订购|供货/g],
  ['service', /服务|委托|承揽|运输|开发|物业|推广|广告|培训/g],
]

/** The title tells; a text without one goes by the words that it uses most. */
export function contractTypeOf(text: string): ReviewContractType {
  const title = text
    .split('\n')
    .slice(0, 6)
    .find((line) => /(?:合同|协议)书?\s*(?:[（(A-Z].*)?$/.test(line.slice(0, 40)))
  const [named] = (title && contractSigns.find(([, sign]) => title.search(sign) >= 0)) || []
  if (named) return named
  const count = (sign: RegExp) => text.match(sign)?.length ?? 0
  const [best] = [...contractSigns].sort(([, one], [, other]) => count(other) - count(one))
  return best && count(best[1]) > 2 ? best[0] : 'other'
}
