/*
 * Judges penalties and deposits by their size. Daily rates, one-off shares and deposits each have
 * a rule that turns the wording into a percentage and compares it with a limit; a daily rate in a
 * loan goes to `aboveCeiling` instead. Penalties count against the side bound by them, an
 * excessive deposit against both.
 */
import { formatAmount, parseAmount, shareOf } from '#domain/money.ts'
import { boundBy, type ReadContract } from '../reading/contract.ts'
import { aboveCeiling } from './loan-interest.ts'
import { both, type Judged, type Rule } from './rule.ts'

/**
 * Four significant digits drop the tail that binary fractions leave in the message: 12.3456
 * becomes 12.35.
 */
const rounded = (figure: number): number => Number(figure.toPrecision(4))

/** "30%（¥85,920.00）" where it is a share of the price, and that is known. */
const shareInMoney = (share: number, plain: string, { total: { cents, currency } }: ReadContract): string =>
  cents && /合同(?:总|金额|价)|总价|总额/.test(plain)
    ? `${share}%（${formatAmount(shareOf(cents, String(share / 100)), currency)}）`
    : `${share}%`

const isCapped = /(?:累计|总额|总计|最高|上限|合计)[^。;]{0,12}不?(?:得)?(?:超过|高于)|不超过[^。;]{0,12}%/

const perDay: Rule = {
  clause: 'penalty',
  sign: /(?:每(?:逾期|延迟|迟延|拖延|超过|延误)?[^。;,]{0,3}|按)[日天](?!利率)[^。;]{0,36}?([\d.]+)%/,
  judge: ({ found, plain, contract, limits }) => {
    const daily = Number(found[1])
    if (daily > 100) return undefined
    // This comes before the daily limit, so even a low rate in a loan is held against the yearly
    // ceiling: 0.1% a day makes 36.5% a year.
    if (contract.type === 'loan') return aboveCeiling(rounded(daily * 365), contract)
    if (daily <= limits.dailyPenalty) return undefined
    // A cap softens the level: 0.3% a day is red without one and yellow with it.
    const hasCap = isCapped.test(plain)
    return {
      against: boundBy(plain, contract),
      level: daily >= 0.3 && !hasCap ? 'red' : 'yellow',
      reason: `每天 ${daily}%，逾期 30 天就达 ${shareInMoney(rounded(daily * 30), plain, contract)}${hasCap ? '' : '，而且没有上限'}。事后请求法院调减，要由违约的一方举证（民法典第五百八十五条）。`,
      suggestion: `改为每日万分之五，累计不超过${contract.type === 'rental' ? '一个月租金' : '合同总价的 5%'}。`,
    }
  },
}

const perBreach: Rule = {
  clause: 'penalty',
  except: ['loan'],
  sign: /(?<![\d.])([\d.]+)%[^。;,]{0,12}违约金|违约金(?:(?!定金)[^。;%]){0,20}?([\d.]+)%/,
  judge: ({ found, plain, contract }) => {
    const share = Number(found[1] ?? found[2])
    // Daily rates are left to `perDay`, so that one sentence isn't reported twice. From 20% on the
    // finding is yellow, from 30% red.
    if (share < 20 || /每[^。;,]{0,6}[日天]/.test(plain)) return undefined
    return {
      against: boundBy(plain, contract),
      level: share >= 30 ? 'red' : 'yellow',
      reason: `一次违约就要付 ${shareInMoney(share, plain, contract)}。超过实际损失 30% 的部分，通常可以请求法院调减（民法典第五百八十五条）。`,
      suggestion: '改为以实际损失为限，或把比例降到 10% 以内。',
    }
  },
}

const mostDeposit = 20

/** In percent of the price; what follows a breach isn't the deposit's size. */
function depositIn({ found, contract: { total } }: Judged): number {
  const [, behind, before, amount] = found
  const cents = amount && parseAmount(amount.replaceAll(',', ''))
  // Whole-number division gives hundredths of a percent: 30,000 of 100,000 yields 3000, hence 30.
  // An amount without a known total ends at 0, so no finding follows.
  return cents && total.cents ? rounded(Number((cents * 10_000n) / total.cents) / 100) : Number(behind ?? before ?? 0)
}

/**
 * Used twice in the pattern below, so it must not capture, or the groups read by `depositIn` would
 * shift.
 */
const size = String.raw`定金(?!额)(?:,?(?:金额|数额|比例|即))?(?:(?!退|返|没收|赔|违约|逾期)[^。;,%\d]){0,16}`
const deposit: Rule = {
  clause: 'penalty',
  sign: new RegExp(
    String.raw`${size}([\d.]+)%(?![^。;,]{0,12}违约金)|(?<![\d.])([\d.]+)%[^。;,违%]{0,12}定金(?!额)|${size}([\d,]+(?:\.\d+)?)元`,
  ),
  judge: (judged) => {
    const share = depositIn(judged)
    // Exactly 20% is still allowed.
    if (share <= mostDeposit) return undefined
    return both(
      'red',
      `定金不得超过合同金额的 20%，这里是 ${share}%，超出的部分没有定金的效力（民法典第五百八十六条）。`,
      '把定金降到 20% 以内，其余改称预付款。',
    )()
  },
}

export const penaltyRules: readonly Rule[] = [
  perDay,
  perBreach,
  deposit,
  {
    clause: 'penalty',
    sign: /订金/,
    judge: ({ contract }) => ({
      against: contract.payer,
      level: 'yellow',
      reason: '“订金”不是定金：对方违约时，不能要求双倍返还。',
      suggestion: '需要担保效力的，改写为“定金”，且不超过合同金额的 20%。',
    }),
  },
]
