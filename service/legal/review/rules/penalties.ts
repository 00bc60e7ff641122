import { formatAmount, shareOf } from '#domain/money.ts'
import { boundBy, type ReadContract } from '../reading/contract.ts'
import type { Rule } from './rule.ts'

const rounded = (figure: number): number => Number(figure.toPrecision(4))

/** "30%（¥85,920.00）" where it is a share of the price, and that is known. */
const shareInMoney = (share: number, plain: string, { total: { cents, currency } }: ReadContract): string =>
  cents && /合同(?:总|金额|价)|总价|总额/.test(plain)
    ? `${share}%（${formatAmount(shareOf(cents, String(share / 100)), currency)}）`
    : `${share}%`

const isCapped = /(?:累计|总额|总计|最高|上限|合计)[^。;]{0,12}不?(?:得)?(?:超过|高于)|不超过[^。;]{0,12}%/

export const penaltyRules: readonly Rule[] = [
  {
    clause: 'penalty',
    sign: /(?:每(?:逾期|延迟|迟延|拖延|超过|延误)?[^。;,]{0,3}|按)[日天](?!利率)[^。;]{0,36}?([\d.]+)%/,
    judge: ({ found, plain, contract, limits }) => {
      const daily = Number(found[1])
      if (daily <= limits.dailyPenalty || daily > 100) return undefined
      const hasCap = isCapped.test(plain)
      return {
        against: boundBy(plain, contract),
        level: daily >= 0.3 && !hasCap ? 'red' : 'yellow',
        reason: `每天 ${daily}%，逾期 30 天就达 ${shareInMoney(rounded(daily * 30), plain, contract)}${hasCap ? '' : '，而且没有上限'}。事后请求法院调减，要由违约的一方举证（民法典第五百八十五条）。`,
        suggestion: '改为每日万分之五，累计不超过合同总价的 5%。',
      }
    },
  },
  {
    clause: 'penalty',
    sign: /([\d.]+)%[^。;,]{0,12}违约金|违约金[^。;%]{0,20}?([\d.]+)%/,
    judge: ({ found, plain, contract }) => {
      const share = Number(found[1] ?? found[2])
      if (share < 20 || /每[^。;,]{0,6}[日天]|定金/.test(plain)) return undefined
      return {
        against: boundBy(plain, contract),
        level: share >= 30 ? 'red' : 'yellow',
        reason: `一次违约就要付 ${shareInMoney(share, plain, contract)}。超过实际损失 30% 的部分，通常可以请求法院调减（民法典第五百八十五条）。`,
        suggestion: '改为以实际损失为限，或把比例降到 10% 以内。',
      }
    },
  },
  {
    clause: 'penalty',
    sign: /定金[^。;]{0,40}?([\d.]+)%|([\d.]+)%[^。;]{0,16}定金/,
    judge: ({ found }) => {
      const share = Number(found[1] ?? found[2])
      if (share <= 20) return undefined
      return {
        against: 'both',
        level: 'red',
        reason: `定金不得超过合同金额的 20%，这里是 ${share}%，超出的部分没有定金的效力（民法典第五百八十六条）。`,
        suggestion: '把定金降到 20% 以内，其余改称预付款。',
      }
    },
  },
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
