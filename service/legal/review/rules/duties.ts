/*
 * Holds the rules on what the parties owe each other and on how they answer for damage or leave
 * the contract. Each rule has a sign, a pattern that picks out a sentence, and a judge that turns
 * the match into a finding against one side or both, or into nothing. Patterns expect sentences in
 * their plain form, with 甲方 and 乙方 for the names, figures for numbers and half-width commas and
 * semicolons. Judges look again at the whole sentence, sometimes at its clause, to drop cases in
 * which the wording is fair.
 */
import type { ReviewContractType } from '#domain/legal/review/catalogues.ts'
import { otherSide, type Side } from '../../reading/roles.ts'
import { boundBy, performerOf, sideNamed } from '../reading/contract.ts'
import { againstOther, both, daysOf, type Finding, type Judged, type Rule, termOf } from './rule.ts'

/**
 * Makes a judge whose words are fixed and whose side depends on the contract. It gives a finding
 * each time, so the sign alone must be narrow enough.
 */
const against =
  (whom: (judged: Judged) => Side | 'both', texts: Omit<Finding, 'against'>) =>
  (judged: Judged): Finding => ({ ...texts, against: whom(judged) })

const payer = ({ contract }: Judged) => contract.payer
const performer = ({ contract }: Judged) => performerOf(contract)

/**
 * These are strings and not patterns because the rule on transport risk joins them in three
 * different orders. Their groups don't capture, so they add no numbers to a match.
 */
const leaving = '(?:发货|发运|发出|装车|装船|出厂|离厂|出库|承运人|交付物流|运输途中|运输过程中|在途)'
const loss = '(?:风险|毁损|灭失|损坏|丢失)'

/** What is handed over, how it is checked and who answers for it. */
export const dutyRules: readonly Rule[] = [
  {
    clause: 'acceptance',
    sign: /(?:签收|收货|收到货物|交付)[^。;]{0,16}视为[^。;]{0,10}(?:合格|无异议|通过)/,
    judge: against(payer, {
      level: 'red',
      reason: '签收时看不出内在质量，这样约定等于放弃事后索赔。',
      suggestion: '改为签收后 15 日内检验，隐蔽瑕疵自发现之日起 30 日内提出。',
    }),
  },
  {
    clause: 'acceptance',
    sign: /(?<!\d)(\d+)个?(工作日|自然日|日|天|月)内[^。;]{0,30}(?:未|没有|不)[^。;]{0,16}视为[^。;]{0,10}(?:合格|通过|认可|接受)/,
    judge: ({ found, contract }) => {
      // Above 7 days there is no finding, from 5 to 7 it is yellow, below 5 red: 10日 passes, 7日 is
      // yellow and 3日 is red.
      const days = daysOf(found[1], found[2])
      if (days > 7) return undefined
      return {
        against: contract.payer,
        level: days < 5 ? 'red' : 'yellow',
        reason: `只有 ${termOf(found)}检验，过期就视为合格，可能来不及发现问题。`,
        suggestion: '把检验期延长到 15 日以上，隐蔽瑕疵另行约定期限。',
      }
    },
  },
  {
    clause: 'acceptance',
    sign: /以?([甲乙])方(?:单方)?(?:的)?(?:满意|认可|书面确认|最终确认)为准/,
    judge: againstOther({
      level: 'yellow',
      reason: '是否合格全凭对方主观判断，对方可以借此拖延验收和付款。',
      suggestion: '写明验收标准和期限，逾期不提出书面意见的视为通过。',
    }),
  },
  {
    clause: 'delivery',
    sign: /(?:交货|交付|发货|完工|交房|工期|竣工)(?:时间|日期|期限)?[^。;,]{0,10}(?:另行|待定|以[^。;,]{0,12}通知为准|视[^。;,]{0,10}而定)|具体(?:时间|日期)[^。;,]{0,6}(?:另行|待定)|(?:尽快|大约|预计)[^。;,]{0,14}(?:交货|交付|发货|完工)/,
    judge: against(payer, {
      level: 'yellow',
      reason: '交付时间不确定，对方拖延时难以认定违约。',
      suggestion: '写明具体的交付日期，或付款后的天数。',
    }),
  },
  {
    clause: 'delivery',
    except: ['rental', 'loan'],
    sign: new RegExp(
      `${leaving}[^。;]{0,24}${loss}[^。;]{0,24}(?:转移|承担|负担)|${loss}[^。;]{0,12}自[^。;]{0,12}${leaving}|(?:承担|负担)[^。;]{0,12}${leaving}[^。;]{0,12}${loss}`,
    ),
    judge: ({ plain, contract }) => {
      // Reads who bears the loss in either order: "由乙方承担" fills the first group, "乙方承担" the
      // second.
      const [, after, before] =
        /(?:由|给|至)([甲乙])方(?:承担|负担|$|[,。;])|([甲乙])方(?:应|须|应当)?(?:承担|负担)/.exec(plain) ?? []
      const bearer = sideNamed(after ?? before)
      // A loss borne by the side that delivers is no risk for the payer. Where nobody is named,
      // the finding stands.
      if (bearer && bearer !== contract.payer) return undefined
      return {
        against: contract.payer,
        level: 'yellow',
        reason: '货物在运输途中毁损、丢失的，由收货的一方承担，还要照付货款。',
        suggestion: '改为货物送达并签收后风险才转移，或由发货一方投保。',
      }
    },
  },
  {
    clause: 'warranty',
    sign: /(?:不提供|不负责|不承担)[^。;,]{0,10}(?:质保|保修|维修|质量(?:保证|责任))/,
    // What counts is who supplied the thing, not who refuses the warranty. If the payer brought
    // the material, the refusal is fair; with no supplier named, it is red.
    judge: ({ plain, contract }) =>
      // Nobody answers for what the other one has brought.
      sideNamed(/([甲乙])方(?:自行)?(?:提供|采购|指定)的/.exec(plain)?.[1]) === contract.payer
        ? undefined
        : {
            against: contract.payer,
            level: 'red',
            reason: '交付后出现质量问题，无法要求对方负责。',
            suggestion: '约定不少于 12 个月的质保期，期内免费维修或更换。',
          },
  },
  {
    clause: 'warranty',
    sign: /(?:质保金|质量保证金|保留金)[^。;%]{0,20}?([\d.]+)%/,
    // Exactly 5% passes and 10% is reported. Shares written as 百分之十 match as well, since the plain
    // form has turned them into 10%.
    judge: (judged) =>
      Number(judged.found[1]) > 5
        ? {
            against: performer(judged),
            level: 'yellow',
            reason: `对方扣留 ${judged.found[1]}% 作质保金，占用货款的时间较长。`,
            suggestion: '把质保金降到 5% 以内，并写明到期无息返还的日期。',
          }
        : undefined,
  },
  {
    clause: 'ip_ownership',
    sign: /(?:知识产权|著作权|版权|专利|成果|源代码)[^。;]{0,30}(?:(?:归属?|属于)([甲乙])方|由([甲乙])方(?:所有|享有|拥有))/,
    judge: ({ found, plain, contract }) => {
      // What somebody brings along stays theirs.
      if (/原有|既有|背景技术|在先/.test(plain)) return undefined
      // The first group is filled by "归甲方", the second by "由甲方所有". With 甲方 paying, both give a
      // yellow finding against the performer; the same words with 乙方 give a red one against the
      // payer.
      const owner = sideNamed(found[1] ?? found[2])
      return owner === contract.payer
        ? {
            against: performerOf(contract),
            level: 'yellow',
            reason: '成果归付款的一方，对方不付清款项也已取得权利。',
            suggestion: '改为付清全部款项后权利才转移，原有的技术和素材除外。',
          }
        : {
            against: contract.payer,
            level: 'red',
            reason: '付了钱却得不到成果的权利，以后修改、转用都要对方同意。',
            suggestion: '改为付清款项后权利归付款的一方，至少取得永久、可转让的使用权。',
          }
    },
  },
  {
    clause: 'confidentiality',
    sign: /([甲乙])方(?:应|须|应当|必须|有义务|负有)[^。;]{0,40}保密/,
    judge: ({ found, sentence }) => {
      const side = sideNamed(found[1])
      // Looks at the whole clause, because the duty of the other side often stands in a sentence
      // of its own.
      const isMutual = /双方|任何一方|各方|接收方|另一方|互相/.test(sentence.clause.text)
      if (isMutual || !side) return undefined
      return {
        against: side,
        level: 'yellow',
        reason: '只有一方承担保密义务，自己交给对方的资料没有保护。',
        suggestion: '改为双方互相保密，并写明期限和已公开信息等例外。',
      }
    },
  },
  {
    clause: 'force_majeure',
    sign: /不可抗力[^。;]{0,60}(?:市场|价格|资金|原材料|供应商|停电|汇率|人手|设备故障)/,
    judge: against(performer, {
      level: 'yellow',
      reason: '把经营风险也算作不可抗力，出现涨价、缺料时一方就可以免责。',
      suggestion: '只保留自然灾害、战争、政府行为等不能预见、不能避免且不能克服的情况（民法典第五百九十条）。',
    }),
  },
]

/**
 * None of the patterns shared here has the g flag. With it, test and exec would remember a
 * position and skip matches in the next sentence.
 */
const isAboutGoods = /(?:货物|货品|包裹|托运|仓储)[^。;]{0,20}(?:丢失|遗失|灭失|毁损|损坏|短少|破损)/
const isForBreach = /下列|以下情形|之一的|违约|违反|逾期|拖欠|擅自/
const isMutual = /双方|任何?一方|各方|[甲乙]方(?:或者?|和|及|与|、)[甲乙]方/
/** "因甲方原因", "由于乙方提供的资料有误" */
const faultOf = /(?:因|由于|系)([甲乙])方[^。;,]{0,12}(?:原因|过错|过失|责任|未|逾期|迟延|延迟|违|不当|有误|错误|擅自)/

/** What whoever is left behind may ask for instead. */
function fairExit(type: ReviewContractType, isOfPayer: boolean): string {
  // The side that may leave matters only for a lease: a tenant who leaves owes notice and some
  // rent, a landlord has to make good the fitting out and the move.
  if (type === 'rental')
    return isOfPayer
      ? '改为提前 60 日书面通知，并补偿一至两个月租金。'
      : '改为只有承租的一方违约时才能提前收回；其他情形提前 60 日通知，并补偿装修和搬迁的损失。'
  if (type === 'loan') return '改为只有逾期或者挪用借款时才能提前收回，并留出 30 日还款。'
  if (type === 'construction') return '改为提前 30 日书面通知，结清已完成的工程，并补偿停工和退场的损失。'
  return '改为双方都有同样的权利，提前 30 日书面通知，并结清已履行部分的款项。'
}

/** Who answers for damage, and who may leave. */
export const exitRules: readonly Rule[] = [
  {
    clause: 'liability',
    sign: /(?:人身|伤亡|伤害|工伤)[^。;]{0,40}(?:不(?:承担|负)|概不|免责|无关)/,
    judge: both(
      'red',
      '造成人身损害的免责无效（民法典第五百零六条），写了也不能免除责任。',
      '删去，改为由有过错的一方承担，并约定购买保险。',
    ),
  },
  {
    clause: 'liability',
    sign: /([甲乙])方(?:(?:[^。;甲乙]{0,24},)?(?:对此|均|概)?|(?:对|就)[^。;,]{0,36})不(?:再)?(?:承担|负)[^。;,]{0,6}(?:任何|一切)?[^。;,]{0,6}(?:责任|赔偿)/,
    judge: (judged) => {
      const { found, plain } = judged
      const [, blamed] = faultOf.exec(plain) ?? []
      // "因乙方原因造成的损失,甲方不承担责任" is fair, as the fault is the other side's, and gives no finding.
      const isOthersFault = blamed !== undefined && blamed !== found[1]
      if (isOthersFault || /不可抗力|人身|伤亡|不承担(?:任何)?违约责任的情形/.test(plain)) return undefined
      // Naming one's own fault makes it red, and so do words such as 任何 or 一切. A bare "甲方不承担责任"
      // stays yellow.
      const isForOwnFault = /(?:因其|自身|自己)[^。;,]{0,4}(?:原因|过错|过失)/.test(plain) || blamed === found[1]
      // The judge is built on the spot and called at once, since its level and reason depend on
      // this sentence.
      return againstOther({
        level: isForOwnFault || /任何|一切|概不/.test(plain) ? 'red' : 'yellow',
        reason: `对方${isForOwnFault ? '连自己的过错也不负责' : '免除了自己的责任'}。因故意或者重大过失造成财产损失的，这样的免责无效（民法典第五百零六条）。`,
        suggestion: '删去，或改为只对因自身原因造成的直接损失负责，并设同样的上限。',
      })(judged)
    },
  },
  {
    clause: 'indemnification',
    sign: /(?:赔偿|承担)[^。;]{0,20}(?:间接损失|可得利益|预期利润|商誉损失|一切损失|全部损失|所有损失)/,
    judge: ({ plain, contract }) => {
      const bound = boundBy(plain, contract)
      // With no single side bound, nobody is worse off than the other. A sentence that excludes
      // such losses, as in "不赔偿间接损失", limits the liability and is no risk of this kind.
      if (bound === 'both' || /不(?:予)?(?:赔偿|承担|包括)/.test(plain)) return undefined
      return {
        against: bound,
        level: 'yellow',
        reason: '赔偿范围没有上限，可能远远超过从合同中得到的利益。',
        suggestion: `改为赔偿直接损失，${contract.total.cents ? '总额以合同金额为限' : '并约定总额的上限'}。`,
      }
    },
  },
  {
    clause: 'indemnification',
    sign: /(?:赔偿|责任)(?:的)?(?:总额|上限|总和|限额|金额)?[^。;]{0,16}(?:不超过|以[^。;,]{0,16}为限)|(?:最高|最多|至多)[^。;]{0,16}赔偿|不超过[^。;,]{0,16}赔偿/,
    judge: ({ plain, contract }) => {
      const named = boundBy(plain, contract)
      // Whoever carries or keeps goods answers for them, also where nobody is named.
      const bound = named === 'both' && isAboutGoods.test(plain) ? performerOf(contract) : named
      // A limit on a penalty, or one that speaks of both sides or of whoever is in breach, works
      // for either of them and isn't reported.
      if (bound === 'both' || /违约[金方]|双方|任何?一方/.test(plain)) return undefined
      return {
        against: otherSide(bound),
        level: 'yellow',
        reason: '对方的赔偿有上限，损失更大时得不到补足。',
        suggestion: '双方适用同样的上限，故意和重大过失除外。',
      }
    },
  },
  {
    clause: 'termination',
    sign: /([甲乙])方(?:有权|可以?|均可)[^。;]{0,12}(?:随时|单方|无条件|提前)[^。;]{0,16}(?:解除|终止|收回|取消(?:订单|合同|采购|预订))/,
    judge: (judged) => {
      const { found, plain, contract } = judged
      // Leaving because of a breach, or a right that both sides have, is ordinary. Only a
      // one-sided way out without a cause goes on.
      if (isForBreach.test(plain) || isMutual.test(plain)) return undefined
      const isOfPayer = sideNamed(found[1]) === contract.payer
      return againstOther({
        level: /无需|不承担|不予|不作|不负|不得要求/.test(plain) ? 'red' : 'yellow',
        reason: '对方可以随时退出，已经投入的费用没有保障。',
        suggestion: fairExit(contract.type, isOfPayer),
      })(judged)
    },
  },
  {
    clause: 'termination',
    sign: /(?:款项|费用|押金|保证金|预付款|租金|定金|(?!消)[一-鿿]费(?!者))[^。;货]{0,14}(?:不予|概不|不再|一律不|不)(?:予)?(?:退还|返还|退回|退(?![货换]))|没收[^。;,]{0,6}(?:押金|保证金|预付款)/,
    judge: ({ found, plain, contract }) => {
      // Tells a loss that follows from one's own breach or early exit from one that comes whatever
      // the reason: "乙方提前退租,押金不予退还" is yellow, a bare "押金不予退还" red.
      const isOwnDoing = isForBreach.test(plain) || /(?:提前|中途|单方)[^。;,]{0,4}(?:退|解除|终止|搬)/.test(plain)
      // That is what it is for.
      if (isOwnDoing && found[0].includes('定金')) return undefined
      return {
        against: contract.payer,
        ...(isOwnDoing
          ? { level: 'yellow', reason: '违约或者提前退出时，已付的钱全部不退，可能远远超过对方的实际损失。' }
          : { level: 'red', reason: '合同提前结束时，已付的钱全部拿不回来，不论是谁的原因。' }),
        suggestion: '改为扣除已履行部分和实际损失后，余款在 15 日内退还。',
      }
    },
  },
  {
    clause: 'termination',
    sign: /([甲乙])方不得[^。;,]{0,8}(?:解除|终止|退租|退出)/,
    // Here the side in the match is the one that is bound, so the finding goes against that side
    // itself and not against the other.
    judge: ({ found, plain }) =>
      isMutual.test(plain)
        ? undefined
        : {
            against: sideNamed(found[1]) ?? 'both',
            level: 'yellow',
            reason: '只有一方不能提前退出，情况变化时被合同困住。',
            suggestion: '约定提前 30 日书面通知即可解除，并限定补偿金额。',
          },
  },
  {
    clause: 'auto_renewal',
    sign: /自动(?:续|延|顺延|展期|转)/,
    judge: ({ plain }) => {
      // Looks for the notice period in the whole sentence, as it may stand before or after the
      // words on renewal.
      const [, figure, unit] = /(?:提前|前)(\d+)个?(工作日|自然日|日|天|月)/.exec(plain) ?? []
      const days = daysOf(figure, unit)
      // The figure is tested first, because without one there are no days to compare. Notice of
      // 30日 passes and 90日 is reported; a sentence that gives no period is reported too, with
      // another reason.
      if (figure && days < 60) return undefined
      return {
        against: 'both',
        level: 'yellow',
        reason: figure
          ? `到期前 ${days} 天就要书面通知，错过就再续一期。`
          : '到期后自动延续，却没有写明怎样拒绝，容易被动续约。',
        suggestion: '改为到期前 30 日内任何一方书面通知即不续约，并把这一天记入提醒。',
      }
    },
  },
  {
    clause: 'other',
    sign: /([甲乙])方(?:有权|可以?)[^。;,]{0,8}(?:转让|转包|分包)[^。;]{0,20}(?:无需|不需|无须)/,
    judge: againstOther({
      level: 'yellow',
      reason: '对方可以把合同转给您不了解的第三方。',
      suggestion: '改为转让、转包须经另一方书面同意，原签约方仍承担责任。',
    }),
  },
]
