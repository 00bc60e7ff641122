/*
 * Tells what should be known before signing, without stopping the contract from being written: use
 * outside the mainland, terms the law doesn't protect, and fields left blank.
 */
import { addMonths, type Day, isDay } from '#domain/dates.ts'
import { lawfulRates } from '#domain/legal/letters/interest.ts'
import type { ContractTemplate, ContractValues } from '#domain/legal/templates/template.ts'

const longestLease = 20 * 12

function* lawWarnings({ contract_type }: ContractTemplate, values: ContractValues, today: Day) {
  const { begins, ends, rate } = values
  // Days are compared as text, which works because they are written year first. Exactly twenty
  // years gives no warning.
  if (contract_type === 'rental' && isDay(String(begins)) && String(ends) > addMonths(String(begins), longestLease))
    yield '租赁期限超过二十年的部分无效，请缩短期限。'
  const ceiling = lawfulRates(today)?.loanCeiling
  // With no rate or no known ceiling the comparison is with NaN, or 0 for an empty text, and
  // nothing is said.
  if (contract_type === 'loan' && Number(rate) > Number(ceiling))
    yield `年利率超过合同成立时一年期 LPR 的四倍（目前为 ${ceiling}%），超出的部分不受法律保护。`
}

/** What whoever signs should know. */
export function warningsOf(
  template: ContractTemplate,
  values: ContractValues,
  { today, isMainland }: { today: Day; isMainland: boolean },
): string[] {
  // Switches are left out because an untouched one counts as a no.
  const open = template.variables.filter(({ name, type }) => type !== 'boolean' && !values[name])
  return [
    ...(isMainland ? [] : ['本合同依据中国内地法律拟定，用于其他地区前请咨询当地律师。']),
    ...lawWarnings(template, values, today),
    ...(open.length > 0 ? [`以下内容未填写，请在签署前补上：${open.map(({ label }) => label).join('、')}。`] : []),
  ]
}
