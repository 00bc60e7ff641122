/*
 * Runs whole sample contracts through reading and judging, and checks what each side is told.
 * Every entry in `contracts` becomes one test, which finds its text by title, reads it once and
 * judges it for both sides in turn. The expected risks, the phrases that must not turn up and the
 * absence of lacking clauses are all checked for each side.
 */
import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { risksIn } from '../judging/by-rules.ts'
import { lacksIn } from '../judging/lacks.ts'
import { readContract } from '../reading/contract.ts'

/**
 * The path is resolved from this module, not from the working directory. The separator is cut away
 * with its line break, so each text begins right at its title.
 */
const texts = readFileSync(new URL('../samples/offices.txt', import.meta.url), 'utf8').split('=====\n')

/** Where, how bad, and a part of what is said of it. */
type Told = readonly (readonly [place: string, level: 'red' | 'yellow', reason: string])[]

interface Expected {
  title: string
  party_a: Told
  party_b: Told
  /** What fits other contracts only. */
  never: RegExp
}

/**
 * One list serves both sides, because the labor rules report their findings against both.
 */
const unlawfulWork: Told = [
  ['第一条', 'red', '这里到 2027-06-30'],
  ['第三条', 'red', '每周工作 60 小时'],
  ['第四条', 'red', '不能免去按实际加班时间支付加班工资'],
  ['第五条', 'red', '试用期也要缴纳社会保险'],
  ['第七条', 'red', '不得约定由劳动者承担违约金'],
  ['第八条', 'red', '单位只能在法律列明的情形下解除劳动合同'],
  ['第八条', 'red', '必须付清工资'],
  ['第八条', 'red', '这里要求 3 个月'],
  ['第九条', 'yellow', '先申请劳动仲裁'],
]
const invoices = /异地应诉|己方所在地|开票|万分之五|双方都有同样的权利/

/**
 * The same place may weigh differently by side: "六" of the equipment sale is red for one and
 * yellow for the other. An empty list demands that nothing but green is said.
 */
const contracts: Expected[] = [
  { title: '劳动合同书（操作工）', party_a: unlawfulWork, party_b: unlawfulWork, never: invoices },
  { title: '劳动合同（会计）', party_a: [], party_b: [], never: invoices },
  {
    title: '写字楼租赁合同',
    party_a: [],
    party_b: [
      ['第三条', 'yellow', '五年后为现在的 1.34 倍'],
      ['第四条', 'yellow', '提前退出时，已付的钱全部不退'],
      ['第五条', 'yellow', '自然损坏也要由承租的一方出钱维修'],
      ['第七条', 'red', '每天 0.3%'],
      ['第八条', 'red', '对方可以随时退出'],
      ['第十条', 'yellow', '异地应诉'],
    ],
    never: /不论是谁的原因|验收|合同总价|双方都有同样的权利|己方所在地/,
  },
  {
    title: '设备买卖合同',
    party_a: [
      ['二', 'red', '定金不得超过合同金额的 20%，这里是 30%'],
      ['二', 'red', '要等 180 天才能收款'],
      ['六', 'red', '只能选用其中一种，不能同时要求（民法典第五百八十八条）'],
    ],
    party_b: [
      ['二', 'red', '定金不得超过合同金额的 20%，这里是 30%'],
      ['三', 'yellow', '在运输途中毁损、丢失的，由收货的一方承担'],
      ['六', 'yellow', '只能选用其中一种，不能同时要求（民法典第五百八十八条）'],
    ],
    never: /民间借贷|租/,
  },
  {
    title: '借款合同',
    party_a: [['第四条', 'red', '折合年利率 36.5%']],
    party_b: [
      ['第四条', 'red', '折合年利率 36.5%'],
      ['第六条', 'yellow', '异地应诉'],
    ],
    never: /万分之五|合同总价|验收|交付/,
  },
  {
    title: '厂房装修工程施工合同',
    party_a: [['第七条', 'red', '造成人身损害的免责无效']],
    party_b: [
      ['第四条', 'red', '收款取决于第三方是否付款'],
      ['第七条', 'red', '造成人身损害的免责无效'],
      ['第八条', 'red', '逾期 30 天就达 30%（¥258,000.00）'],
      ['第十一条', 'yellow', '异地应诉'],
    ],
    never: /己方所在地/,
  },
  {
    title: '信息系统运维服务合同',
    party_a: [['第五条', 'red', '连自己的过错也不负责']],
    party_b: [],
    never: /违约金偏高|己方所在地/,
  },
]

// Taking `title` and `never` out leaves `sides` with just the two lists, so a perspective can
// index it.
it.each(contracts)('advises each side of “$title” as fits it, and of nothing else', ({ title, never, ...sides }) => {
  // The line break keeps a title from matching a longer one that begins with it.
  const contract = readContract([texts.find((text) => text.startsWith(`${title}\n`)) ?? ''])
  for (const perspective of ['party_a', 'party_b'] as const) {
    const risks = risksIn(contract, { perspective }).filter(({ level }) => level !== 'green')
    // Arrays have to agree in length and order here, so an additional risk fails the test just as
    // a missing one does. Only the reason is matched in part.
    expect(risks).toMatchObject(
      sides[perspective].map(([place, level, reason]) => ({ place, level, reason: expect.stringContaining(reason) })),
    )
    // Searching the serialized risks covers suggestions and other fields, not reasons alone.
    expect(JSON.stringify(risks)).not.toMatch(never)
    expect(lacksIn(contract, { perspective })).toEqual([])
  }
})
