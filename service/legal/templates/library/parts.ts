import type { ContractTemplate, ContractTemplateVariable } from '#domain/legal/templates/template.ts'

/* What all templates are made of. Our own side is party 甲 in each of them. */

type More = Partial<Omit<ContractTemplateVariable, 'name' | 'label' | 'type'>>

const variable =
  (type: ContractTemplateVariable['type']) =>
  (name: string, label: string, more: More = {}): ContractTemplateVariable => ({
    name,
    label,
    type,
    required: type !== 'boolean',
    ...more,
  })

export const text = variable('text')
export const number = variable('number')
export const day = variable('date')
export const yesOrNo = variable('boolean')

/** Names of the two sides in this kind of contract. */
type Roles = readonly [own: string, other: string]

const namesOf = ([own, other]: Roles) => [
  text('own_name', `${own}名称`, { auto_fill_from: 'workspace.name' }),
  text('other_name', `${other}名称`),
]

/** What a signed contract has, but nobody must look up to see it written. */
const particularsOf = ([own, other]: Roles, isWithPerson: boolean) => [
  text('own_code', `${own}统一社会信用代码`, {
    required: false,
    auto_fill_from: 'workspace.unified_social_credit_code',
  }),
  text('own_address', `${own}地址`, { required: false, auto_fill_from: 'workspace.registered_address' }),
  text('other_code', isWithPerson ? `${other}身份证号码` : `${other}统一社会信用代码`, { required: false }),
  text('other_address', `${other}地址`, { required: false }),
]

const partiesOf = ([own, other]: Roles, isWithPerson: boolean) => `甲方（${own}）：{{own_name}}
统一社会信用代码：{{own_code}}
地址：{{own_address}}

乙方（${other}）：{{other_name}}
${isWithPerson ? '居民身份证号码' : '统一社会信用代码'}：{{other_code}}
地址：{{other_address}}`

interface Written extends Omit<ContractTemplate, 'content'> {
  roles: Roles
  /** What the contract is about, as its opening sentence says it. */
  subject: string
  /** Each headed by "## ". Paragraphs are indented by themselves. */
  clauses: string
  /** Where a court is not the first to ask. */
  disputes?: string
  /** Whether the other side is a person, who has no seal. */
  isWithPerson?: boolean
}

const usualDisputes = '双方协商解决；协商不成的，由甲方所在地有管辖权的人民法院管辖'

const indented = (clauses: string) =>
  clauses
    .trim()
    .split('\n')
    .map((line) => (line.startsWith('#') ? line : `　　${line}`))
    .join('\n')

export const contract = ({
  roles,
  subject,
  clauses,
  disputes = usualDisputes,
  isWithPerson = false,
  variables,
  ...template
}: Written): ContractTemplate => ({
  ...template,
  variables: [...namesOf(roles), ...variables, ...particularsOf(roles, isWithPerson)],
  content: `# ${template.name}

${partiesOf(roles, isWithPerson)}

　　根据《中华人民共和国${isWithPerson ? '劳动合同法' : '民法典'}》等法律法规，甲乙双方经协商一致，就${subject}订立本合同。
${indented(clauses)}
{{clauses}}
## 争议解决
　　因本合同发生的争议，${disputes}。
## 其他
　　对本合同的变更和补充应当采用书面形式。本合同一式两份，双方各执一份，自双方签字或者盖章之日起生效。

甲方（盖章）：\t乙方（${isWithPerson ? '签字' : '盖章'}）：

法定代表人或授权代表：\t${isWithPerson ? '' : '法定代表人或授权代表：'}

日期：　　　　年　　月　　日\t日期：　　　　年　　月　　日`,
})

export const forceMajeure = `## 不可抗力
因不可抗力不能履行合同的，根据影响程度部分或者全部免除责任。受影响的一方应当及时通知对方，并在合理期限内提供证明。`
