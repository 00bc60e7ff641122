/*
 * Holds rules as data: a pattern for the wording, the clause it belongs to, and a judge that turns
 * a match into a finding or into undefined where the wording is harmless. disputeRules look at
 * courts and arbitration in whatever kind of contract, while many of specialRules are limited by
 * their types. A judge gets the match, the plain text and the contract read before, and names the
 * side that is hurt, often the payer. Gaps in the patterns exclude 。, so a match doesn't run on
 * past a full stop.
 */
import type { ReviewContractType } from '#domain/legal/review/catalogues.ts'
import { otherSide } from '../../reading/roles.ts'
import { boundBy, sideNamed } from '../reading/contract.ts'
import { aboveCeiling } from './loan-interest.ts'
import { both, type Rule } from './rule.ts'

/** Where both sides can well go to court. */
const courtNearby = (type: ReviewContractType): string => {
  // For a lease and for building work the place of the object or the site is proposed, whichever
  // side is asking. Other contracts get the wider choice.
  if (type === 'rental') return '租赁物所在地'
  return type === 'construction' ? '工程所在地' : '己方所在地、被告所在地或合同履行地'
}

/**
 * In the first rule the lookbehind silences places that are merely excluded, as in 不包括香港特别行政区的法律.
 * The second accepts arbitration and court in either order, since both orders occur.
 */
export const disputeRules: readonly Rule[] = [
  {
    clause: 'governing_law',
    sign: /(?<!(?:不包括|不适用|不含|排除|遵守|违反|符合)[^。;,]*)(?:美国|英国|香港|澳门|新加坡|日本|韩国|德国|法国|加拿大|澳大利亚|瑞士|欧盟)[^。;,]{0,16}(?:法律|法院|仲裁)/,
    judge: both(
      'yellow',
      '发生争议时要按境外法律、在境外处理，费用高，结果在境内还要申请承认和执行。',
      '改为适用中国内地法律，由己方所在地的人民法院或者内地的仲裁委员会处理。',
    ),
  },
  {
    clause: 'governing_law',
    sign: /仲裁[^。]{0,40}(?:或|也可|亦可)[^。]{0,24}(?:法院|起诉|诉讼)|(?:法院|起诉|诉讼)[^。]{0,24}(?:或|也可|亦可)[^。]{0,24}仲裁/,
    judge: both(
      'red',
      '既约定仲裁又约定诉讼，仲裁的约定无效，发生争议时先要为管辖再争一次。',
      '只保留一种：由约定地点的人民法院管辖，或写明具体的仲裁委员会。',
    ),
  },
  {
    clause: 'governing_law',
    sign: /(?:提交|提请|申请|通过|进行|由)[^。]{0,24}仲裁/,
    // The pattern matches any agreed arbitration, so the judge lets go those that name an
    // institution. It also stays silent on 法院, where the rule above deals with a choice between
    // the two, and on 劳动. Thus 提交仲裁 alone is red, and 提交某仲裁委员会仲裁 is not.
    judge: ({ plain }) =>
      /仲裁(?:委员会|委|院|中心|机构名称)|法院|劳动/.test(plain)
        ? undefined
        : both(
            'red',
            '没有写明仲裁机构，仲裁条款无效（仲裁法第二十七条、第二十九条）。',
            '写明具体的仲裁委员会，或改为由人民法院管辖。',
          )(),
  },
  {
    clause: 'governing_law',
    sign: /([甲乙])方(?:所在地|住所地|注册地|工商登记地)[^。]{0,14}(?:法院|仲裁)/,
    // The side whose place is named has the advantage, so the finding is against the other:
    // 乙方所在地法院 burdens 甲方. If the text also names the other side's 所在地, neither is favoured and
    // nothing is told.
    judge: ({ found, plain, contract }) => {
      const side = sideNamed(found[1])
      if (!side || plain.includes(side === 'party_a' ? '乙方所在地' : '甲方所在地')) return undefined
      return {
        against: otherSide(side),
        level: 'yellow',
        reason: '诉讼在对方所在地进行，发生争议时要异地应诉。',
        suggestion: `改为由${courtNearby(contract.type)}的人民法院管辖。`,
      }
    },
  },
]

/** In percent, what somebody who buys back a share usually pays for each year. */
const usualReturn = 6
/**
 * The number can follow 年, as in 年化12%, or precede it, as in 12%的年利率, and each form has its own
 * group. The lookbehind keeps the second form from starting in the middle of a number.
 */
const yearlyRate = /年[^。;,%\d]{0,12}([\d.]+)%|(?<![\d.])([\d.]+)%(?:的|\/)?(?:年|单利|复利|利率|利息|溢价)/

/** What only some kinds of contracts can get wrong. */
export const specialRules: readonly Rule[] = [
  {
    clause: 'other',
    types: ['rental'],
    sign: /租(?:赁期限?|期)[^。;]{0,30}?(\d+)年/,
    // A lease of 20 years passes and one of 25 is red. The upper bound drops calendar years: in
    // 租期自2026年 the pattern captures 2026, which is no length.
    judge: ({ found }) =>
      Number(found[1]) > 20 && Number(found[1]) < 1000
        ? both('red', '租期超过 20 年，超过的部分无效（民法典第七百零五条）。', '把租期改为 20 年以内，到期再续签。')()
        : undefined,
  },
  {
    clause: 'payment_terms',
    types: ['rental'],
    sign: /租金[^。;]{0,40}(?:每年|逐年|次年|年度)[^。;]{0,12}(?:递增|上涨|上调|增加|上浮)[^。;]{0,8}?([\d.]+)%/,
    // Up to 3% a year nothing is told. At 5% the reason says 1.05 to the fifth power, or 1.28
    // times the present rent.
    judge: ({ found, contract }) =>
      Number(found[1]) > 3
        ? {
            against: contract.payer,
            level: 'yellow',
            reason: `租金每年上涨 ${found[1]}%，五年后为现在的 ${((1 + Number(found[1]) / 100) ** 5).toFixed(2)} 倍。`,
            suggestion: '改为前两年不变，之后涨幅不超过 3%。',
          }
        : undefined,
  },
  {
    clause: 'payment_terms',
    types: ['rental'],
    sign: /(?:签订|签署|生效)[^。;押]{0,24}(?:一次性|全额|付清全部)[^。;押]{0,16}租金/,
    // The pattern doesn't cross 押, so a deposit paid at signing isn't taken for rent paid in one
    // sum.
    judge: ({ contract }) => ({
      against: contract.payer,
      level: 'yellow',
      reason: '租金一次付清后，提前退租或者租赁物有问题时难以要回。',
      suggestion: '改为按月或者按季支付。',
    }),
  },
  {
    clause: 'warranty',
    types: ['rental'],
    sign: /(?:一切|全部|所有|任何|主体|结构)[^。;,]{0,8}(?:维修|修缮|修理|维护)[^。;]{0,14}([甲乙])方(?:自行|负责)?(?:承担|负责|解决)?/,
    // Repairs are a burden only where the side named is the one that pays the rent. If the
    // landlord has to do them, the clause is as it should be and gives no finding.
    judge: ({ found, contract }) =>
      sideNamed(found[1]) === contract.payer
        ? {
            against: contract.payer,
            level: 'yellow',
            reason: '结构老化、设备自然损坏也要由承租的一方出钱维修。',
            suggestion: '改为正常使用中的损坏由出租的一方维修，使用不当造成的由承租的一方负责。',
          }
        : undefined,
  },
  {
    clause: 'payment_terms',
    types: ['equity'],
    sign: /(?:签订|签署|生效)[^。;]{0,24}(?:一次性|全额|付清)/,
    judge: ({ contract }) => ({
      against: contract.payer,
      level: 'yellow',
      reason: '股权还没有变更登记就已付清，登记办不成时难以追回。',
      suggestion: '改为变更登记完成后支付大部分价款。',
    }),
  },
  {
    clause: 'payment_terms',
    types: ['loan'],
    sign: /([年月])(?:利率|利息|化利率|息)[^。;%]{0,10}?([\d.]+)%/,
    judge: ({ found, contract }) => {
      // A monthly rate is multiplied by 12, so 2% becomes 24%. Rounding to four digits removes the
      // tail of binary fractions: 1.1 × 12 would otherwise show as 13.200000000000001.
      const yearly = Number((Number(found[2]) * (found[1] === '月' ? 12 : 1)).toPrecision(4))
      // A figure above 1000 isn't treated as a rate. The rest is compared with the ceiling for
      // this contract, which depends on the day of signing.
      return yearly > 1000 ? undefined : aboveCeiling(yearly, contract)
    },
  },
  {
    clause: 'payment_terms',
    types: ['loan'],
    sign: /(?:预先|提前|先行|直接)[^。;,]{0,10}(?:扣除|扣收|扣下)[^。;,]{0,10}利息|利息[^。;,]{0,8}(?:预先|提前|先行|直接)[^。;,]{0,8}扣/,
    judge: both(
      'red',
      '利息不得预先在本金中扣除；扣了的，按实际到账的金额还款和计息（民法典第六百七十条）。',
      '改为按实际到账金额计息，利息到期支付。',
    ),
  },
  {
    clause: 'termination',
    types: ['loan'],
    sign: /随时[^。;]{0,12}(?:要求|通知|宣布)[^。;]{0,16}(?:归还|偿还|还款|还清|到期)/,
    judge: ({ contract }) => ({
      against: contract.payer,
      level: 'yellow',
      reason: '对方随时可以要求还款，资金来不及安排。',
      suggestion: '改为只有逾期或者挪用借款时才提前到期，并留出 30 日还款。',
    }),
  },
  {
    clause: 'liability',
    types: ['guarantee', 'loan'],
    sign: /连带(?:责任)?(?:保证|担保|清偿)|连带责任/,
    // Who is bound is taken from the sentence, since the one who guarantees need not be the one
    // who pays.
    judge: ({ plain, contract }) => ({
      against: boundBy(plain, contract),
      level: 'red',
      reason: '连带责任下，债权人可以不先找债务人，直接要求保证人还款。',
      suggestion: '改为一般保证，写明保证的金额上限和保证期间。',
    }),
  },
  {
    clause: 'payment_terms',
    sign: /(?:无论|不论|不管)[^。;,]{0,12}(?:盈亏|亏损|盈利|盈余|利润)[^。;]{0,40}(?:固定|保底|保证|分红|回报|收益|利润|\d%)|(?:固定|保底)(?:分红|回报|收益|利润)/,
    judge: both(
      'red',
      '不担亏损、只拿固定回报的，可能被认定为借款，不是投资。公司要先弥补亏损，有利润才能分红（公司法第二百一十条）。',
      '改为按实际利润和约定的比例分配；本意是借款的，另签借款合同，写明利率和还款日。',
    ),
  },
  {
    clause: 'payment_terms',
    sign: /回购/,
    judge: ({ plain, contract }) => {
      // Without a yearly rate both groups are undefined and the number becomes NaN.
      const [, behind, before] = yearlyRate.exec(plain) ?? []
      const yearly = Number(behind ?? before)
      // Written as a negation so that NaN is caught too; yearly <= usualReturn would let it
      // through. Exactly 6% passes, and above 100 the figure isn't taken for a return.
      if (!(yearly > usualReturn) || yearly > 100) return undefined
      // From 10% on it is red, below that yellow. 12% is told as 36% over three years, without
      // compounding.
      return {
        against: boundBy(plain, contract),
        level: yearly >= 10 ? 'red' : 'yellow',
        reason: `回购时要在本金之外每年另付 ${yearly}%，三年就多付 ${Number((yearly * 3).toPrecision(4))}%，不论公司经营得怎样。`,
        suggestion: `把回购限于自身严重违约的情形，收益降到每年 ${usualReturn}% 以内，并设总额上限。`,
      }
    },
  },
  {
    clause: 'other',
    sign: /(?:([甲乙])方[^。;甲乙]{0,20})?放弃[^。;,]{0,20}优先(?:购买|受让|认购|认缴|承租)/,
    // The side is optional in the pattern and, as the gap excludes 甲 and 乙, it is the one nearest
    // to 放弃: in 甲方出售房屋时，乙方放弃 it is 乙方. If none is named, both are taken to give up the right.
    judge: ({ found }) => ({
      against: sideNamed(found[1]) ?? 'both',
      level: 'yellow',
      reason: '放弃后，对方可以直接卖给或租给别人，不必先问是否愿意以同等条件接手。',
      suggestion: '删去，或只对写明的这一次交易放弃，其他情形仍提前 15 日书面通知。',
    }),
  },
]
