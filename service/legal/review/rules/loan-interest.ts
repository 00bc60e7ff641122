import { lawfulRates, loanCeilings } from '#domain/legal/letters/interest.ts'
import { isPrivateLoan, type ReadContract } from '../reading/contract.ts'
import { both, type Finding } from './rule.ts'

const law = '一年期 LPR 四倍的部分，法院不予支持（民间借贷规定第二十五条、第二十九条）'

/**
 * What a loan costs a year, in percent, held against the ceiling of the day on which it was signed. Whatever a lender calls
 * it, interest, penalties and fees count together.
 */
export function aboveCeiling(yearly: number, contract: ReadContract): Finding | undefined {
  if (!isPrivateLoan(contract)) return undefined
  const { signed } = contract
  const ceiling = signed && lawfulRates(signed)?.loanCeiling
  if (ceiling) {
    if (yearly <= Number(ceiling)) return undefined
    return both(
      'red',
      `折合年利率 ${yearly}%。超过签订时${law}；${signed} 的四倍是 ${ceiling}%。`,
      `把利息、违约金和其他费用合计降到每年 ${ceiling}% 以内。`,
    )()
  }
  if (yearly <= loanCeilings.lowest) return undefined
  return both(
    !signed && yearly > loanCeilings.highest ? 'red' : 'yellow',
    `折合年利率 ${yearly}%。超过签订时${law}。${signed ? `这里查不到 ${signed} 的 LPR` : '合同没有写明签订日期'}，请核对。`,
    '按签订当日的一年期 LPR 核对，把利息、违约金和其他费用合计降到四倍以内。',
  )()
}
