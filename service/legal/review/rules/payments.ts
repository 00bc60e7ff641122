/*
 * Judges when the money comes and who bears the risk until then. Waiting for payment counts
 * against the performer, paying early against the payer, and a one-sided price change against
 * whichever party isn't named as free to make it. Two patterns for long waits share one judge
 * through `late`, while the limits for days and prepayment arrive with each call. Contract types
 * in `withoutDelivery` skip the rules that measure payment against a delivery.
 */
import type { ReviewContractType } from '#domain/legal/review/catalogues.ts'
import { performerOf } from '../reading/contract.ts'
import { daysOf, type Rule, termOf } from './rule.ts'

/** Where nothing is delivered and accepted for the money. */
const withoutDelivery: readonly ReviewContractType[] = ['rental', 'loan', 'equity', 'guarantee', 'nda']

/**
 * Kept as text to be spliced into larger patterns. Its group doesn't capture, so the figure and
 * unit from `days` remain groups 1 and 2, which `late` relies on.
 */
const afterDelivery = '(?:验收|交付|到货|货到|收货|签收|开票|发票|票到|完成|月结|结算)'
/** "3个月" is a time, "3月" a month of the year. */
const days = String.raw`(\d+)(?!月)个?(工作日|自然日|日|天|月)`

/** "验收后90日内付款", "付款期限为验收后180日", "账期90天" */
const late = (sign: RegExp): Rule => ({
  clause: 'payment_terms',
  except: withoutDelivery,
  sign,
  judge: ({ found, plain, contract, limits }) => {
    const wait = daysOf(found[1], found[2])
    // Only the text up to the end of the match counts: retained money named before the period
    // excuses it, named afterwards it doesn't.
    const isRetained = /质保金|保证金|保留金/.test(plain.slice(0, found.index + found[0].length))
    // A wait equal to the limit passes. With a limit of 30, "45天" is yellow and "90天" red, while
    // 30 working days count as 42 and are yellow.
    if (wait <= limits.paymentDays || isRetained) return undefined
    return {
      against: performerOf(contract),
      level: wait > 60 ? 'red' : 'yellow',
      reason: `交付后要等 ${termOf(found)}才能收款，占用资金。大型企业向中小企业付款一般不得超过 60 天（保障中小企业款项支付条例）。`,
      suggestion: `把付款期限缩短到 ${limits.paymentDays} 天以内，并约定逾期付款的违约金。`,
    }
  },
})

/** When the money comes, and what one holds in the hand by then. */
export const paymentRules: readonly Rule[] = [
  {
    clause: 'payment_terms',
    sign: /(?:收到|待|在)[^。,]{0,16}(?:业主|建设单位|总承包|总包|最终用户|终端客户|第三方|上游|发包)[^。,]{0,16}款[^。,]{0,6}后/,
    judge: ({ contract }) => ({
      against: performerOf(contract),
      level: 'red',
      reason:
        '收款取决于第三方是否付款，可能长期收不到钱。大型企业和机关不得这样要求中小企业（保障中小企业款项支付条例）。',
      suggestion: '改为交付或验收合格后的固定天数内付款，与第三方是否付款无关。',
    }),
  },
  {
    clause: 'payment_terms',
    except: withoutDelivery,
    sign: /(?:发货|交货|交付|提货|送货|开工)前[^。;]{0,16}(?:付清|支付全部|结清|全额)|(?:签订|签署|生效)[^。;]{0,16}(?:1次性|一次性|全额|付清全部)/,
    // The level is the same for all types; only the advice differs, as a service leaves no goods
    // to inspect.
    judge: ({ contract }) => ({
      against: contract.payer,
      level: 'yellow',
      ...(contract.type === 'service' || contract.type === 'consulting'
        ? {
            reason: '服务还没有提供就已付清，做得不好或者中途停止时难以追回。',
            suggestion: '改为分期支付，或者保留 10% 左右的尾款。',
          }
        : {
            reason: '交付之前就已付清，数量或质量不符时没有尾款可以扣留。',
            suggestion: '保留 10% 左右的尾款，验收合格后 30 日内支付。',
          }),
    }),
  },
  {
    clause: 'payment_terms',
    except: withoutDelivery,
    sign: /(?:预付|签订|签署|生效)[^。;%]{0,40}?([\d.]+)%/,
    judge: ({ found, plain, contract, limits }) => {
      const share = Number(found[1])
      // With a limit of 50, a share of 50 passes, 60 is yellow and 80 red. Above 100 it can't be a
      // part of the price, and percentages of penalties or deposits are judged by the penalty
      // rules.
      if (share <= limits.prepaid || share > 100 || /违约金|定金/.test(plain)) return undefined
      return {
        against: contract.payer,
        level: share >= 80 ? 'red' : 'yellow',
        reason: `交付之前就要付出 ${share}%，对方不履行时难以追回。`,
        suggestion: `把预付比例降到 ${limits.prepaid}% 以内，其余随交付和验收支付。`,
      }
    },
  },
  late(new RegExp(`${afterDelivery}[^。;]{0,24}?${days}[^。;]{0,10}(?:支付|付款|付清|结清|结算)`)),
  late(
    new RegExp(
      `(?:(?:付款|支付|结算|结款|回款|账)(?:期限?|周期|时间|日期|方式|条件)|月结)[^。;\\d]{0,10}?(?:${afterDelivery}[^。;,\\d]{0,14})?${days}(?!前)`,
    ),
  ),
  {
    clause: 'payment_terms',
    sign: /(?:付款|支付|结算)(?:时间|方式|期限)?[^。;,]{0,10}(?:另行(?:协商|约定|通知)|视情况|待定)/,
    judge: ({ contract }) => ({
      against: performerOf(contract),
      level: 'yellow',
      reason: '没有约定确定的付款日，对方可以一再拖延。',
      suggestion: '写明付款日期，或者交付、验收后的天数。',
    }),
  },
  {
    clause: 'payment_terms',
    sign: /([甲乙])方(?:有权|可以?)[^。;,]{0,10}(?:调整|变更|上调|提高)[^。;,]{0,8}(?:价格?|价款|单价|租金|费用|费率|标准)|(?:价格|价款|费用|租金)由([甲乙])方(?:单方|自行)(?:确定|决定|调整)/,
    // The letter sits in group 1 or 2 depending on the word order. It names who may change the
    // price, so "甲" makes `party_b` the harmed one, whoever pays.
    judge: ({ found }) => ({
      against: (found[1] ?? found[2]) === '甲' ? 'party_b' : 'party_a',
      level: 'red',
      reason: '对方可以单方改变价格，合同金额没有保障。',
      suggestion: '改为价格调整须经双方书面同意，未达成一致的按原价履行。',
    }),
  },
]
