/*
 * Runs short Chinese contracts, written out as text, through readContract and checks what risksIn,
 * lacksIn and reviewByRules make of the result. The perspective passed along decides whether a
 * finding counts as a risk and whether a gap is reported. Tables of cases pair wording that must
 * be caught with close wording that must stay silent, so widening a pattern can fail here as
 * easily as narrowing it. Where whole lists are compared, their length and order count too, and
 * one extra finding breaks the case. The tests share only constant texts and can run in any order.
 */
import { expect, it } from 'vitest'
import { reviewByRules, risksIn } from '../judging/by-rules.ts'
import { lacksIn } from '../judging/lacks.ts'
import { readContract } from '../reading/contract.ts'

/**
 * Puts the clauses under a fixed head with title and parties, numbered 第一条, 第二条 and so on. The
 * string of numerals has five signs, so a sixth clause would get "undefined" as its number.
 */
const work = (...clauses: string[]) =>
  readContract([
    [
      '劳动合同',
      '甲方：测试公司',
      '乙方：李晓梅',
      ...clauses.map((text, index) => `第${'一二三四五'[index]}条 ${text}`),
    ].join('\n'),
  ])
/**
 * Left open at the end, so that a case adds the length of the probation itself: with 六个月 it reads
 * as six months within a term of twelve.
 */
const year = '合同期限：自2026年1月1日起至2026年12月31日止，其中试用期'
/**
 * Also left open: a case may add the wage during probation. Four fifths of 8,000 are 6,400, so
 * 5,000 is caught and exactly 6,400 passes. Cases about something else use it without an amount.
 */
const pay = '劳动报酬：月工资8,000元，每月15日发放，试用期工资'

// Each row holds a name, the clauses, and a part of the one red reason expected, or undefined
// where no red one may appear. Numbers in the reasons are worked out from the clauses: Monday to
// Saturday at 10 hours gives 60 hours a week. The silent rows guard the limits, such as six months
// of probation for a term of three years.
it.each<[string, string[], string | undefined]>([
  [
    'six months of probation for a year',
    [`${year}六个月。`, pay, '其他。'],
    '合同期限 12 个月，试用期最长 2 个月，这里是 6 个月',
  ],
  ['two months for a year', [`${year}二个月。`, pay, '其他。'], undefined],
  [
    'probation before the term',
    ['试用期自2026年1月1日起至2026年6月30日止，合同自2026年1月1日起至2028年12月31日止。', pay, '其他。'],
    undefined,
  ],
  ['probation by its days', [`${year}自2026年1月1日至2026年2月28日。`, pay, '其他。'], undefined],
  ['six months for three years', ['合同期限三年，试用期六个月。', pay, '其他。'], undefined],
  ['too little during probation', [`${year}二个月。`, `${pay}5,000元。`, '其他。'], '即 ¥6,400.00'],
  ['four fifths during probation', [`${year}二个月。`, `${pay}6,400元。`, '其他。'], undefined],
  ['no children', [`${year}二个月。`, pay, '乙方在合同期内不得结婚生育。'], '限制结婚、生育的约定无效'],
  ['overtime for nothing', [`${year}二个月。`, pay, '延长工作时间的，不另付加班费。'], '加班应当支付加班工资'],
  ['overtime without pay', [`${year}二个月。`, pay, '加班不另付工资。'], '加班应当支付加班工资'],
  ['six long days', [`${year}二个月。`, pay, '工作时间为每周一至周六，每日10小时。'], '每周工作 60 小时'],
  ['usual hours', [`${year}二个月。`, pay, '每日工作8小时，每周六日休息。'], undefined],
  ['leaving as companies do', [`${year}二个月。`, pay, '任何一方提前30日通知对方，可以解除本合同。'], '第三十九条'],
  ['dismissal for a reason', [`${year}二个月。`, pay, '乙方严重违纪的，甲方可以解除合同。'], undefined],
  ['a price for leaving', [`${year}二个月。`, pay, '乙方提前离职的，应赔偿甲方一个月工资。'], '不得约定由劳动者'],
  ['a deposit', [`${year}二个月。`, pay, '乙方入职时交押金2000元。'], '不得向劳动者收取押金'],
  ['injuries at one’s own cost', [`${year}二个月。`, pay, '乙方工伤自负。'], '免责无效'],
  [
    'a penalty without training',
    [`${year}二个月。`, pay, '乙方未满服务期离职，支付违约金3万元。'],
    '不得约定由劳动者承担违约金',
  ],
  ['three years out of the trade', [`${year}二个月。`, pay, '乙方离职后三年内不得在同行业工作。'], '竞业限制最长 2 年'],
])('knows what no employer may agree on: %s', (_, clauses, reason) => {
  // The worker is 乙方 here, so the clauses are judged from that side. Yellow and green findings are
  // dropped and could change without failing these cases.
  const found = risksIn(work(...clauses), { perspective: 'party_b' }).filter(({ level }) => level === 'red')
  // A list with one matcher demands exactly one red finding, so a clause caught by two red rules
  // fails as well.
  expect(found.map((item) => item.reason)).toEqual(reason ? [expect.stringContaining(reason)] : [])
})

/**
 * These heads carry what the judgement depends on besides the clause: the title gives the kind of
 * contract, and the words in brackets tell which side pays, lends or carries.
 */
const carriage = '货物运输合同\n托运人（甲方）：测试公司\n承运人（乙方）：快运公司'
const investment = '股权投资协议\n甲方（投资方）：王五\n乙方：测试公司'
/**
 * The total of 100,000 is needed by several cases: a deposit of 30,000 is 30% of it, and
 * instalments of 30%, 60% and 20% add up to 110,000, which contradicts it.
 */
const sale = '货物买卖合同\n甲方（买方）：测试公司\n乙方（卖方）：某工厂\n合同总价100,000元。'
const partnership = '经销合作协议\n甲方：测试公司\n乙方：某商行'
const pensioner = '退休返聘协议\n甲方：测试公司\n乙方：李晓梅'
const lease = '房屋租赁合同\n出租方（甲方）：王五\n承租方（乙方）：测试公司'
// Each row gives a head, a clause, the side that asks, and the findings expected for it. Many rows
// come in pairs that differ in one point: a buyback with 12% a year is a risk, while buying back a
// 10% share is none, as that percentage isn't a yearly return. Likewise 180日 after acceptance is
// too long, but the 31日 of a calendar date is no period at all.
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
  [lease, '房屋主体结构的维修由乙方负责。', 'party_b', [{ level: 'yellow', clause_type: 'warranty' }]],
  [carriage, '承运人的赔偿责任，最高不超过运费的三倍。', 'party_a', [{ clause_type: 'indemnification' }]],
  [carriage, '货物丢失、损坏的，最高按运费的3倍赔偿。', 'party_a', [{ clause_type: 'indemnification' }]],
  [carriage, '任何一方的赔偿责任，最高不超过运费的三倍。', 'party_a', []],
  [sale, '付款期限为验收后180日。', 'party_b', [{ level: 'red', reason: expect.stringContaining('180 天') }]],
  [sale, '付款方式为月结90天。', 'party_b', [{ level: 'red', clause_type: 'payment_terms' }]],
  [sale, '付款期限为次年3月31日。', 'party_b', []],
  [sale, '余款5%作为质保金，验收后12个月内支付。', 'party_b', []],
  [sale, '甲方应于签订当日支付定金30,000元。', 'party_a', [{ reason: expect.stringContaining('这里是 30%') }]],
  [
    sale,
    '甲方支付合同总价20%的定金；甲方违约的，定金不予退还，并支付合同总价15%的违约金。',
    'party_a',
    [{ reason: expect.stringMatching(/^合同既约定定金又约定违约金/) }],
  ],
  [sale, '最终以审定金额为准，逾期交货的，支付合同总价5%的违约金。', 'party_a', []],
  [sale, '甲方提供的材料，乙方不负责质量保证。', 'party_a', []],
  [sale, '货物交付承运人后，毁损、灭失的风险由甲方承担。', 'party_a', [{ clause_type: 'delivery' }]],
  [sale, '运输途中的毁损、灭失风险由乙方承担。', 'party_a', []],
  [sale, '甲方有权随时取消订单，乙方不得要求任何补偿。', 'party_b', [{ level: 'red', clause_type: 'termination' }]],
  [sale, '因甲方原因造成延误的，乙方不承担任何责任。', 'party_a', []],
  [sale, '任何一方有权提前30日书面通知解除合同，甲方和乙方可以随时协商终止。', 'party_a', []],
  [
    partnership,
    '服务费总额为人民币壹拾贰万元整（¥102,000.00）。',
    'party_b',
    [{ level: 'red', reason: expect.stringContaining('大写是 ¥120,000.00，小写是 ¥102,000.00') }],
  ],
  [
    sale,
    '签订后7日内付30%，到货后付60%，验收后付20%。',
    'party_a',
    [{ level: 'red', reason: expect.stringContaining('合计 ¥110,000.00，与约定的 ¥100,000.00 不一致') }],
  ],
  [
    '股权转让协议\n转让方（甲方）：王五\n受让方（乙方）：测试公司',
    '转让价格为80万元，乙方于登记后30日内支付40万元，于年底前支付余款40万元。未实缴的40万元出资由乙方缴纳。',
    'party_b',
    [],
  ],
  [sale, '合同总价的40%于水电工程验收合格后支付，其余60%于竣工后支付。', 'party_a', []],
  [
    'SALES CONTRACT 销售合同\n甲方（卖方）\t测试公司\n乙方（买方）\tNordic Living AB\n合同总价\tUSD 45,600.00',
    'Payment 付款方式: 30% in advance within 7 days after signing, balance 70% against copy of B/L. 签订后7日内付30%，余款70%凭提单付清。',
    'party_a',
    [],
  ],
  [
    '家具采购合同\n采购单位（甲方）：实验小学\n供货单位（乙方）：测试公司',
    '乙方于签订合同前缴纳履约保证金7,300元，逾期付款的，支付违约金。验收后90日内付款。',
    'party_b',
    [{ clause_type: 'payment_terms', reason: expect.stringContaining('90 天') }],
  ],
  [
    partnership,
    '本协议适用美国加利福尼亚州法律，争议由洛杉矶法院管辖。',
    'party_a',
    [{ level: 'yellow', clause_type: 'governing_law' }],
  ],
  [partnership, '本协议适用中华人民共和国法律（不包括香港特别行政区、澳门特别行政区的法律）。', 'party_a', []],
  [partnership, '消费者无正当理由不退货；维修费由乙方承担，货物不退。', 'party_a', []],
  [partnership, '逾期交货不超过3日的，甲方不要求乙方赔偿。', 'party_a', []],
  [partnership, '货物在乙方仓库内丢失的，乙方按每公斤不超过2美元赔偿。', 'party_a', [{ level: 'yellow' }]],
  [
    lease,
    '第一年每月租金18,000元，自第三年起每年在上一年基础上递增5%。',
    'party_b',
    [{ clause_type: 'payment_terms' }],
  ],
  [partnership, '乙方在竞业限制期限五年内不得经销同类产品。', 'party_b', []],
  [pensioner, '甲方不缴纳社会保险，试用期八个月。', 'party_b', []],
])('in “%s” it judges “%s” for %s', (head, clause, perspective, risks) => {
  // The clause stands between its head and a neutral second clause, so what is found comes from
  // the clause or from its contradiction with the head.
  const found = risksIn(readContract([`${head}\n第一条 ${clause}\n第二条 其他。`]), { perspective })
  // Green items tell what burdens the other side, so they are left out. toMatchObject compares
  // only the fields given but still checks the length of the list, so an empty list means that
  // nothing yellow or red was found.
  expect(found.filter(({ level }) => level !== 'green')).toMatchObject(risks)
})

it.each([
  ['物业服务合同', '乙方负责保洁、保安和公共设施的维护。', false],
  ['品牌设计服务合同', '乙方为甲方设计门店招牌。', true],
])('asks in a “%s” who owns the result only where there is one', (title, clause, isAsked) => {
  // Both contracts are about services and lack a word on ownership. Only the clause and title
  // differ: cleaning and guarding leave no work behind, a designed signboard does.
  const missing = lacksIn(readContract([`${title}\n甲方：测试公司\n乙方：某公司\n第一条 ${clause}`]), {
    perspective: 'party_a',
  })
  expect(missing.some(({ clause_type }) => clause_type === 'ip_ownership')).toBe(isAsked)
})

it('misses in a labour contract what the law wants in it, whatever is asked of others', () => {
  // A playbook and a focus meant for purchases are passed on purpose: neither may add a wish such
  // as 验收 to a labour contract or push out what the law asks for.
  const wish = { perspective: 'party_a', playbookId: 'buying', focus: '重点关注验收' } as const
  const found = reviewByRules(work('合同期限一年。', '乙方从事仓管工作，月工资8,000元。', '其他。'), wish)
  // The term, the work and the wage are in the clauses, so just these three are left, in this
  // order.
  expect(found.missing_clauses.map(({ reason }) => reason)).toEqual(
    ['社会保险', '工作时间和休息休假', '劳动保护和劳动条件'].map((name) => expect.stringContaining(`没有写明${name}`)),
  )
  // The first gap also leads the suggestions, as a red one that joins the name of the gap with
  // what to write.
  expect(found.suggestions[0]).toEqual({
    type: 'red',
    description: '补充社会保险：写明自用工之日起 30 日内办理社会保险登记。',
  })
})

// The last value tells whether a missing penalty is reported. The discloser hears of it and the
// receiver doesn't, unless both sides owe secrecy. A borrower isn't told to ask for interest on
// late payment, and a lender who already has 逾期利息 lacks nothing.
it.each<[string, 'party_a' | 'party_b', boolean]>([
  ['保密协议\n披露方（甲方）：测试公司\n接收方（乙方）：某公司\n第一条 乙方应对甲方的资料保密。', 'party_a', true],
  ['保密协议\n披露方（甲方）：测试公司\n接收方（乙方）：某公司\n第一条 乙方应对甲方的资料保密。', 'party_b', false],
  ['保密协议\n甲方：测试公司\n乙方：某公司\n第一条 双方应对对方的资料保密。', 'party_b', true],
  ['借款合同\n出借人（甲方）：王五\n借款人（乙方）：测试公司\n第一条 乙方于年底还款。', 'party_b', false],
  ['借款合同\n出借人（甲方）：王五\n借款人（乙方）：测试公司\n第一条 逾期归还的，计收逾期利息。', 'party_a', false],
])('in “%s” it advises %s to ask for a penalty: %s', (text, perspective, isAsked) => {
  const missing = lacksIn(readContract([text]), { perspective })
  expect(missing.some(({ clause_type }) => clause_type === 'penalty')).toBe(isAsked)
})

it('misses nothing that a contract says in other words', () => {
  // None of the usual headings appear: 罚息 has to count as the penalty, and 解决合同纠纷的方式 as the clause
  // on disputes.
  const loan = readContract([
    '借款协议\n甲方（出借人）：陈国强\n乙方（借款人）：测试公司\n一、年利率5%。\n二、逾期还款的，按日千分之三计收罚息。\n三、解决合同纠纷的方式：向甲方住所地人民法院起诉。',
  ])
  // A neutral reader is used, so no gap is hidden for helping just one side.
  expect(lacksIn(loan, { perspective: 'neutral' })).toEqual([])
  // Three per mille a day are 0.3% × 365 = 109.5% a year. The list isn't filtered by level, so the
  // plain 5% rate may not yield even a green item.
  expect(risksIn(loan, { perspective: 'party_b' })).toMatchObject([
    { clause_type: 'penalty', level: 'red', reason: expect.stringContaining('折合年利率 109.5%') },
    { clause_type: 'governing_law', level: 'yellow' },
  ])
})

// The same 13% is fine for 2023 but red for 2026, where four times the LPR is 12.00%. Without a
// usable date or rate the finding is yellow and asks for a check, yet 2% a month, or 24% a year,
// is red even undated. 12% passes without a date.
it.each<[string, string, object[]]>([
  ['年利率13%', '签订日期：2023年1月5日', []],
  [
    '年利率13%',
    '签订日期：2026年1月5日',
    [{ level: 'red', reason: expect.stringContaining('2026-01-05 的四倍是 12.00%') }],
  ],
  ['年利率13%', '签订日期：', [{ level: 'yellow', reason: expect.stringContaining('没有写明签订日期，请核对') }]],
  [
    '年利率13%',
    '签订日期：2018年1月5日',
    [{ level: 'yellow', reason: expect.stringContaining('2018-01-05 的 LPR，请核对') }],
  ],
  ['月利率2%', '签订日期：', [{ level: 'red', reason: expect.stringContaining('折合年利率 24%') }]],
  ['年利率12%', '签订日期：', []],
])('holds a loan at %s, %s, to the ceiling of the day on which it was signed', (rate, day, risks) => {
  // The date is the last line, as in a signature block. Some cases leave it blank after the colon,
  // like a form that nobody has filled in.
  const loan = readContract([
    `借款合同\n出借人（甲方）：王五\n借款人（乙方）：测试公司\n第一条 借款${rate}。\n第二条 其他。\n${day}`,
  ])
  expect(risksIn(loan, { perspective: 'party_b' }).filter(({ level }) => level !== 'green')).toMatchObject(risks)
})

it('finds who owns the result where the contract says so in a word', () => {
  const research = readContract(['技术开发合同\n甲方：测试公司\n乙方：智研公司\n技术成果归双方共有。'])
  // Other clauses may well be missing from so short a text. Only ownership must not be among them,
  // as 归双方共有 settles it.
  expect(lacksIn(research, { perspective: 'neutral' }).map(({ clause_type }) => clause_type)).not.toContain(
    'ip_ownership',
  )
})

it('advises nobody against themselves', () => {
  const service = readContract(['服务合同\n委托方：测试公司\n受托方：码农工坊\n甲方付款后，软件著作权归乙方所有。'])
  // Ownership going to 乙方 burdens 甲方, and 乙方 is the one asking. The finding is therefore kept as
  // green, marked as bad for the other side, with an empty suggestion.
  const [item] = risksIn(service, { perspective: 'party_b' })
  expect(item).toMatchObject({ level: 'green', reason: expect.stringMatching(/^对甲方不利：/), suggestion: '' })
})

it.each([
  ['雇佣合同', 'labor'],
  ['退休返聘协议', 'labor'],
  ['法律顾问聘用合同', 'consulting'],
  ['代理记账服务合同', 'service'],
  ['技术服务合同 TECHNICAL SERVICE AGREEMENT', 'service'],
])('takes “%s” for %s, on which depends who may read it', (title, type) => {
  // The body is the same for each title and mentions monthly pay, so the title has to decide. 聘用
  // alone must not turn a legal adviser into an employee.
  expect(readContract([`${title}\n甲方：测试公司\n乙方：李晓梅\n每月报酬8,000元。`]).type).toBe(type)
})
