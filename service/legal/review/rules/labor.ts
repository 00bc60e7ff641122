/*
 * Finds terms that labor law doesn't let stand, by pairing a pattern with a judge that returns a
 * finding or undefined. The smaller lists flow into `employmentRules`, which `laborRules` wraps so
 * that they speak only where `work.isEmployment` is set; the deposit and injury rules after them
 * need no such status. The non-compete rules are a list of their own because they also run on
 * other kinds of contracts, and so they check for an employee themselves. Contract facts come
 * through `contract.work`, which may be absent, so each judge has to cope with undefined.
 */
import { formatAmount, parseAmount, shareOf } from '#domain/money.ts'
import { endAfter, probationCapMonths } from '#domain/payroll/contracts/term.ts'
import { boundBy } from '../reading/contract.ts'
import { daysOfTerm } from '../reading/terms-of-work.ts'
import { both, daysOf, type Finding, type Judged, type Rule, termOf } from './rule.ts'

/* What the law doesn't let an employer agree on. It harms both sides: one loses a right, the other one a lawsuit. */

const unless =
  (isHarmless: (judged: Judged) => boolean, ...texts: Parameters<typeof both>) =>
  (judged: Judged): Finding | undefined =>
    isHarmless(judged) ? undefined : both(...texts)()

/** By the calendar, or by a number of months. */
function isProbationTooLong({ found, plain }: Judged, cap: number): string | undefined {
  // The first group is empty when the pattern matched a calendar year instead of a length; the
  // dates are then read from the match onward.
  const days = found[1] ? undefined : daysOfTerm(plain.slice(found.index))
  // A cap of 0 means no probation at all, so any dated one is too long. Otherwise the end may fall
  // on the last allowed day but not after it.
  if (days) return cap === 0 || days.end > endAfter(days.start, cap) ? `这里到 ${days.end}` : undefined
  // "1年" becomes 12 and exceeds a cap of 6. With neither a figure nor readable dates this is NaN,
  // which is never greater than the cap, so nothing is reported.
  const months = Number(found[1]) * (found[2] === '年' ? 12 : 1)
  return months > cap ? `这里是 ${months} 个月` : undefined
}

/**
 * The first rule catches a waiver of insurance, the second a start put off until probation or some
 * time has passed.
 */
const insuranceRules: readonly Rule[] = [
  {
    clause: 'other',
    sign: /(?:放弃|不缴纳|不缴|无需缴纳|不参加)[^。;,]{0,8}(?:社保|社会保险)/,
    judge: both(
      'red',
      '不缴社会保险的约定无效，劳动者可以据此离职并要求经济补偿。',
      '删去，自用工之日起 30 日内办理社会保险登记。',
    ),
  },
  {
    clause: 'other',
    sign: /(?:转正|试用期(?:满|后|结束)|入职满[^。;,]{0,6})[^。;]{0,16}(?:缴纳|办理|参加|购买)[^。;,]{0,8}(?:社保|社会保险|[五5]险)/,
    judge: both(
      'red',
      '试用期也要缴纳社会保险：自用工之日起 30 日内登记（社会保险法第五十八条）。',
      '改为自用工之日起 30 日内办理社会保险登记。',
    ),
  },
]

/**
 * Both limits have to hold: 8 hours on 6 days keep to the day but make 48 in the week.
 */
const usualHours = { day: 8, week: 44 }

/** In a week. */
function daysOfWork(plain: string): number {
  // These fixed phrases carry no digit for the pattern below to read, so they are settled first.
  if (/单休|(?:周|星期)一至(?:周|星期)?六/.test(plain)) return 6
  if (/(?:周|星期)一至(?:周|星期)?[日天]/.test(plain)) return 7
  // The first group counts days off, the second days on.
  const [, off, on] = /每(?:周|星期)(?:休息?(\d)|[^。;,\d]{0,8}(\d))[天日](?!休)/.exec(plain) ?? []
  // "每周休息1天" gives 7 - 1 = 6 and "每周工作5天" gives 5. Where nothing is said, two days off are
  // assumed, which makes 5.
  return on ? Number(on) : 7 - Number(off ?? 2)
}

const payRules: readonly Rule[] = [
  {
    clause: 'payment_terms',
    sign: /试用期(?:内)?(?:的)?(?:月)?(?:工资|薪资|月薪)[^\d。;,]{0,12}([\d,]+(?:\.\d+)?)元/,
    judge: ({ found, contract }) => {
      const agreed = contract.work?.wage
      // Thousands separators go before parsing, as the pattern lets them into the figure.
      const paid = parseAmount((found[1] ?? '').replaceAll(',', ''))
      // Exactly 80% passes: with 10,000 agreed, 8,000 is fine and 7,999 is reported. Without both
      // amounts there is nothing to compare.
      if (agreed === undefined || paid === undefined || paid >= shareOf(agreed, '0.8')) return undefined
      return both(
        'red',
        `试用期工资不得低于约定工资的 80%，即 ${formatAmount(shareOf(agreed, '0.8'))}（劳动合同法实施条例第十五条）。`,
        '把试用期工资提高到约定工资的 80% 以上，并且不低于当地最低工资。',
      )()
    },
  },
  {
    clause: 'payment_terms',
    sign: /(?:不另?(?:行)?(?:付|支付|计|发)|没有|无)[^。;,]{0,4}加班(?:费|工资)|加班[^。;,]{0,6}(?:不另?(?:行)?(?:付|支付|计|发)|没有|无)[^。;,]{0,4}(?:工资|报酬|费)/,
    judge: both(
      'red',
      '加班应当支付加班工资：工作日不低于 150%，休息日不能补休的不低于 200%，法定休假日不低于 300%（劳动法第四十四条）。',
      '删去，按国家规定支付加班工资或者安排补休。',
    ),
  },
  {
    clause: 'payment_terms',
    sign: /(?:(?<!不)已(?:经)?|均|元[,（]?)(?:包含|包括|含)[^。;,]{0,12}加班(?:费|工资|报酬)|加班(?:费|工资|报酬)[^。;,]{0,6}(?:包含|包括|计入|含)在[^。;,]{0,10}(?:内|中)/,
    judge: both(
      'red',
      '工资里写明“包含加班费”，不能免去按实际加班时间支付加班工资：工作日不低于 150%，休息日不能补休的不低于 200%，法定休假日不低于 300%（劳动法第四十四条）。',
      '把正常工作时间的工资单独写明，加班工资以它为基数按实际时间另付。',
    ),
  },
  {
    clause: 'other',
    sign: /每(?:个工作)?[日天][^。;,每]{0,10}?([\d.]+)个?小时|每(?:周|星期)[^。;,每]{0,10}?([\d.]+)个?小时/,
    judge: ({ found, plain, contract }) => {
      const days = daysOfWork(plain)
      // Zero when the sentence gives hours by the week only, so the daily limit can't be exceeded
      // and the weekly figure decides.
      const daily = Number(found[1] ?? 0)
      // A weekly figure is taken as written; a daily one is multiplied, so 10 hours on 6 days make
      // 60.
      const weekly = found[2] ? Number(found[2]) : daily * days
      const isUsual = daily <= usualHours.day && weekly <= usualHours.week
      // More than 168 hours don't fit into a week, so such a figure isn't taken for working time.
      // Contracts marked as having their own hours are left out as well.
      if (isUsual || weekly > 7 * 24 || contract.work?.hasOwnHours) return undefined
      return both(
        'red',
        `每周工作 ${weekly} 小时。标准是每日不超过 8 小时、每周不超过 44 小时（劳动法第三十六条），超出的都是加班，每日最多 3 小时，每月最多 36 小时（第四十一条）。`,
        '改为每日不超过 8 小时、每周不超过 44 小时；需要加班的，协商后另付加班工资。',
      )()
    },
  },
  {
    clause: 'payment_terms',
    sign: /工资[^。;,]{0,6}(?:延后|推迟|延迟|压)[^。;,]{0,4}\d+个?月/,
    judge: both('red', '工资至少每月支付一次（工资支付暂行规定第七条）。', '写明每月固定的发薪日。'),
  },
  {
    clause: 'payment_terms',
    sign: /(?:离职|辞职|解除|提前|通知)[^。;]{0,40}(?:扣发|扣除|没收|不予?(?:发放|支付|结算)|不发)[^。;,]{0,10}(?:工资|薪)/,
    judge: both('red', '已经工作的时间必须付清工资，不能因为离职而扣发。', '删去，改为离职时结清工资。'),
  },
]

/**
 * One of these words anywhere in the text silences the rule on dismissal at will, so each word
 * added here narrows that rule.
 */
const lawfulGrounds =
  /严重|违反|违纪|不符合录用|失职|舞弊|欺诈|刑事|不能胜任|不胜任|患病|负伤|客观情况|下列|以下|之一|依法|法律|法规|劳动合同法|协商一致/

/**
 * The patterns are broad on purpose of recall, and `unless` takes back the harmless hits: lawful
 * grounds, a departure caused by the employee, training or non-compete penalties, or arbitration
 * named elsewhere in the same clause.
 */
const exitRules: readonly Rule[] = [
  {
    clause: 'termination',
    sign: /(?:(?<![通告]知|[向经给])甲方(?:[^。;乙]{0,6}|提前[^。;]{0,20})|任何?一方[^。;]{0,24})(?:有权|可以?)[^。;]{0,24}(?:解除|终止|辞退|解聘)/,
    judge: unless(
      ({ plain }) => lawfulGrounds.test(plain),
      'red',
      '单位只能在法律列明的情形下解除劳动合同（劳动合同法第三十九条至第四十一条），随意解除要按经济补偿的两倍赔偿（第八十七条）。',
      '改为按照劳动合同法规定的情形和程序解除。',
    ),
  },
  {
    clause: 'termination',
    sign: /(?:解除|终止|辞退|解聘|到期|期满)[^。;]{0,24}(?:无需|无须|不予|不再?|不用|没有)(?:支付|给予|给)?[^。;,]{0,8}补偿/,
    judge: unless(
      ({ plain }) => /乙方[^。;,]{0,16}(?:提出|辞职|离职|原因|严重|违反|过错)/.test(plain),
      'red',
      '经济补偿由法律规定（劳动合同法第四十六条），不能事先约定不付。',
      '删去，改为依法支付经济补偿。',
    ),
  },
  {
    clause: 'termination',
    sign: /乙方[^。;]{0,24}(?:解除|辞职|离职)[^。;]{0,16}提前(\d+)个?(工作日|日|天|月)|乙方[^。;]{0,10}提前(\d+)个?(工作日|日|天|月)[^。;]{0,24}(?:解除|辞职|离职)/,
    judge: ({ found }) => {
      // The pattern has two word orders with two groups each. When the notice period comes before
      // the resignation, groups 1 and 2 are undefined and the defaults take 3 and 4.
      const [whole, days = found[3], unit = found[4]] = found
      // Compared in calendar days: "1个月" counts as 30 and passes, "3个月" as 90 and is reported, and
      // 22 working days come to 31 and are reported too.
      if (daysOf(days, unit) <= 30) return undefined
      return both(
        'red',
        `劳动者提前 30 日书面通知就可以离职，试用期内提前 3 日（劳动合同法第三十七条），这里要求 ${termOf([whole, days, unit])}。`,
        '改为提前 30 日书面通知，试用期内提前 3 日。',
      )()
    },
  },
  {
    clause: 'termination',
    sign: /乙方[^。;]{0,16}(?:不得|不能|禁止|无权)[^。;,]{0,8}(?:辞职|离职|解除)/,
    judge: both(
      'red',
      '劳动者提前 30 日书面通知就可以离职（劳动合同法第三十七条），不能约定放弃这项权利。',
      '删去；出资培训的，可以另行约定服务期。',
    ),
  },
  {
    clause: 'termination',
    sign: /(?:不得|禁止|不准|不能)[^。;,]{0,6}(?:结婚|怀孕|生育|恋爱)/,
    judge: both('red', '限制结婚、生育的约定无效，据此解除合同是违法解除。', '删去这项限制。'),
  },
  {
    clause: 'penalty',
    sign: /违约金|(?:离职|辞职|解除|服务期)[^。;]{0,24}(?:赔偿|支付)(?:给)?甲方[^。;,]{0,12}(?:工资|\d元)/,
    judge: unless(
      ({ plain, contract }) =>
        /培训|竞业/.test(plain) ||
        (plain.includes('服务期') && contract.work?.trains === true) ||
        boundBy(plain, contract) === contract.payer,
      'red',
      '除培训服务期和竞业限制外，不得约定由劳动者承担违约金（劳动合同法第二十五条）。',
      '删去这项违约金。',
    ),
  },
  {
    clause: 'governing_law',
    sign: /法院|起诉|诉讼/,
    judge: unless(
      ({ sentence }) => sentence.clause.text.includes('仲裁'),
      'yellow',
      '劳动争议要先申请劳动仲裁，不能直接向法院起诉。',
      '改为先向劳动人事争议仲裁委员会申请仲裁，对裁决不服的再向人民法院起诉。',
    ),
  },
]

/** For whoever is employed; pensioners and students aren't. */
const employmentRules: readonly Rule[] = [
  {
    clause: 'other',
    sign: /试用期(?!工资)(?:[^。;,]{0,16}?(?<![\d年])(\d{1,2})个?(月|年)(?!\d{1,2}日)|[^。;,]{0,4}\d{4}年)/,
    judge: (judged) => {
      const months = judged.contract.work?.months
      // The cap depends on the length of the whole contract, which may be unknown; the message
      // below then leaves that length out.
      const cap = probationCapMonths(months)
      const excess = isProbationTooLong(judged, cap)
      if (!excess) return undefined
      // A cap of 0 has to be worded as a ban, not as a maximum of 0 months.
      const limit = cap > 0 ? `最长 ${cap} 个月` : '不得约定'
      return both(
        'red',
        `${months === undefined ? '' : `合同期限 ${months} 个月，`}试用期${limit}，${excess}（劳动合同法第十九条）。`,
        '按合同期限缩短试用期：三个月以上不满一年的不超过 1 个月，不满三年的不超过 2 个月，三年以上的不超过 6 个月。',
      )()
    },
  },
  ...insuranceRules,
  ...payRules,
  ...exitRules,
]

export const laborRules: readonly Rule[] = [
  ...employmentRules.map((rule): Rule => {
    // The status is looked up at judging time, since the rules are built once and serve every
    // contract.
    const judge = (judged: Judged) => (judged.contract.work?.isEmployment ? rule.judge(judged) : undefined)
    // `judge` has to come after the spread, or the unguarded one would win.
    return { ...rule, judge }
  }),
  {
    clause: 'other',
    sign: /押金|保证金|扣押[^。;,]{0,8}证/,
    judge: both('red', '用人单位不得向劳动者收取押金、保证金，也不得扣押证件。', '删去，已收取的应当退还。'),
  },
  {
    clause: 'liability',
    sign: /(?:工伤|伤亡|意外|负伤|受伤|人身伤害)[^。;]{0,12}(?:自负|自理|自行承担|无关|概不负责|不负责|不承担)/,
    judge: both(
      'red',
      '造成人身损害的免责无效（民法典第五百零六条），工伤仍由单位和工伤保险承担。',
      '删去，依法参加工伤保险。',
    ),
  },
]

/** Employees sign such terms in papers of other kinds, too. Two companies may agree on more. */
export const nonCompeteRules: readonly Rule[] = [
  {
    clause: 'non_compete',
    sign: /(?:竞业(?:限制|禁止)|离职后)[^。;]{0,40}?(\d+)(年|个月)/,
    judge: ({ found, plain, contract }) => {
      // Outside labor contracts the text itself has to speak of an employee, so that a term
      // between two companies is passed over.
      const isOfEmployee = contract.type === 'labor' || /离职|员工|劳动/.test(plain)
      // "离职后" alone also opens other duties, such as secrecy, so a word about competition is
      // required.
      if (!isOfEmployee || !/竞业|竞争|同行|同类/.test(plain)) return undefined
      const months = Number(found[1]) * (found[2] === '年' ? 12 : 1)
      // Two years are 24 months and pass; "3年" gives 36 and is red. An overlong term returns here,
      // so the lack of compensation isn't reported on top.
      if (months > 24)
        return both(
          'red',
          `竞业限制最长 2 年，这里是 ${found[1]}${found[2]}（劳动合同法第二十四条）。`,
          '把期限改为 2 年以内，并按月支付补偿。',
        )()
      // Only an explicit false counts as no compensation; undefined, as in a contract without
      // `work`, stays silent.
      if (contract.work?.compensates !== false) return undefined
      return both(
        'yellow',
        '没有约定竞业限制的补偿。劳动者履行后，可以要求按离职前十二个月平均工资的 30% 按月支付（解释一第三十六条）。',
        '写明离职后按月支付的补偿，并只对知悉商业秘密的人员约定。',
      )()
    },
  },
]
