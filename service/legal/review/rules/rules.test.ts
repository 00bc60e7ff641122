import { expect, it } from 'vitest'
import { missingIn, risksIn } from '../judging/by-rules.ts'
import { readContract } from '../reading/contract.ts'

const work = (...clauses: string[]) =>
  readContract([
    [
      '劳动合同',
      '甲方：测试公司',
      '乙方：李晓梅',
      ...clauses.map((text, index) => `第${'一二三四五'[index]}条 ${text}`),
    ].join('\n'),
  ])
const year = '合同期限：自2026年1月1日起至2026年12月31日止，其中试用期'
const pay = '劳动报酬：月工资8,000元，每月15日发放，试用期工资'

it.each<[string, string[], string | undefined]>([
  [
    'six months of probation for a year',
    [`${year}六个月。`, pay, '其他。'],
    '合同期限 12 个月，试用期最长 2 个月，这里是 6 个月',
  ],
  ['two months for a year', [`${year}二个月。`, pay, '其他。'], undefined],
  ['probation by its days', [`${year}自2026年1月1日至2026年2月28日。`, pay, '其他。'], undefined],
  ['six months for three years', ['合同期限三年，试用期六个月。', pay, '其他。'], undefined],
  ['too little during probation', [`${year}二个月。`, `${pay}5,000元。`, '其他。'], '即 ¥6,400.00'],
  ['four fifths during probation', [`${year}二个月。`, `${pay}6,400元。`, '其他。'], undefined],
  ['no children', [`${year}二个月。`, pay, '乙方在合同期内不得结婚生育。'], '限制结婚、生育的约定无效'],
  ['overtime for nothing', [`${year}二个月。`, pay, '每天工作十小时，不另付加班费。'], '加班应当支付加班工资'],
  ['a deposit', [`${year}二个月。`, pay, '乙方入职时交押金2000元。'], '不得向劳动者收取押金'],
  ['injuries at one’s own cost', [`${year}二个月。`, pay, '乙方工伤自负。'], '免责无效'],
  [
    'a penalty without training',
    [`${year}二个月。`, pay, '乙方未满服务期离职，支付违约金3万元。'],
    '不得约定由劳动者承担违约金',
  ],
  ['three years out of the trade', [`${year}二个月。`, pay, '乙方离职后三年内不得在同行业工作。'], '竞业限制最长 2 年'],
])('knows what no employer may agree on: %s', (_, clauses, reason) => {
  const found = risksIn(work(...clauses), { perspective: 'party_b' }).filter(({ level }) => level === 'red')
  expect(found.map((item) => item.reason)).toEqual(reason ? [expect.stringContaining(reason)] : [])
})

const carriage = '货物运输合同\n托运人（甲方）：测试公司\n承运人（乙方）：快运公司'
const investment = '股权投资协议\n甲方（投资方）：王五\n乙方：测试公司'
const lease = '房屋租赁合同\n出租方（甲方）：王五\n承租方（乙方）：测试公司'
it.each<[string, string, 'party_a' | 'party_b', object[]]>([
  [
    investment,
    '无论公司盈亏，乙方每年向甲方支付固定回报。',
    'party_b',
    [{ level: 'red', clause_type: 'payment_terms' }],
  ],
  [
    investment,
    '未上市的，乙方应按投资款加年化12%的利息回购甲方股权。',
    'party_b',
    [{ reason: expect.stringContaining('每年另付 12%') }],
  ],
  [investment, '乙方应于2029年12月31日前回购甲方持有的10%股权。', 'party_b', []],
  [lease, '甲方出售房屋时，乙方放弃优先购买权。', 'party_b', [{ level: 'yellow', clause_type: 'other' }]],
  [lease, '乙方在同等条件下享有优先购买权。', 'party_b', []],
  [carriage, '承运人的赔偿责任，最高不超过运费的三倍。', 'party_a', [{ clause_type: 'indemnification' }]],
  [carriage, '货物丢失、损坏的，最高按运费的3倍赔偿。', 'party_a', [{ clause_type: 'indemnification' }]],
  [carriage, '任何一方的赔偿责任，最高不超过运费的三倍。', 'party_a', []],
])('in “%s” it judges “%s” for %s', (head, clause, perspective, risks) => {
  const found = risksIn(readContract([`${head}\n第一条 ${clause}\n第二条 其他。`]), { perspective })
  expect(found.filter(({ level }) => level !== 'green')).toMatchObject(risks)
})

it.each([
  ['物业服务合同', '乙方负责保洁、保安和公共设施的维护。', false],
  ['品牌设计服务合同', '乙方为甲方设计门店招牌。', true],
])('asks in a “%s” who owns the result only where there is one', (title, clause, isAsked) => {
  const missing = missingIn(readContract([`${title}\n甲方：测试公司\n乙方：某公司\n第一条 ${clause}`]), {
    perspective: 'party_a',
  })
  expect(missing.some(({ clause_type }) => clause_type === 'ip_ownership')).toBe(isAsked)
})

it('misses nothing that a contract says in other words', () => {
  const loan = readContract([
    '借款协议\n甲方（出借人）：陈国强\n乙方（借款人）：测试公司\n一、年利率5%。\n二、逾期还款的，按日千分之三计收罚息。\n三、解决合同纠纷的方式：向甲方住所地人民法院起诉。',
  ])
  expect(missingIn(loan, { perspective: 'neutral' })).toEqual([])
  expect(risksIn(loan, { perspective: 'party_b' })).toMatchObject([
    { clause_type: 'penalty', level: 'red', reason: expect.stringContaining('每天 0.3%') },
    { clause_type: 'governing_law', level: 'yellow' },
  ])
})

it('finds who owns the result where the contract says so in a word', () => {
  const research = readContract(['技术开发合同\n甲方：测试公司\n乙方：智研公司\n技术成果归双方共有。'])
  expect(missingIn(research, { perspective: 'neutral' }).map(({ clause_type }) => clause_type)).not.toContain(
    'ip_ownership',
  )
})

it('advises nobody against themselves', () => {
  const service = readContract(['服务合同\n委托方：测试公司\n受托方：码农工坊\n甲方付款后，软件著作权归乙方所有。'])
  const [item] = risksIn(service, { perspective: 'party_b' })
  expect(item).toMatchObject({ level: 'green', reason: expect.stringMatching(/^对甲方不利：/), suggestion: '' })
})

it.each([
  ['雇佣合同', 'labor'],
  ['退休返聘协议', 'labor'],
  ['法律顾问聘用合同', 'consulting'],
])('takes “%s” for %s, on which depends who may read it', (title, type) => {
  expect(readContract([`${title}\n甲方：测试公司\n乙方：李晓梅\n每月报酬8,000元。`]).type).toBe(type)
})
