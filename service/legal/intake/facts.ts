import type { Day } from '#domain/dates.ts'
import type { ContractType } from '#domain/legal/contracts/catalogues.ts'
import { beginningOf } from '#domain/text.ts'
import type { Party } from '../reading/parties.ts'

export interface Payment {
  label: string
  percentage?: number
  /** Decimal text. */
  amount: string
  day: Day
  payer?: 'a' | 'b'
}

/** Why what a contract says stands in no field. */
const reasons = {
  party: '未能识别为名称',
  others: '还有其他当事人',
  sums: '大写与小写金额不一致，金额已留空',
  currencies: '写有两种货币，金额已留空',
  plan: '付款节点合计与合同总金额不一致，请手工填写付款计划',
  payment: '未列入付款计划',
  price: '未填入合同总金额',
  term: '未填入合同期限',
} as const

/** What a contract says and no field could take, in its own words. */
export type Open = { [Why in keyof typeof reasons]?: string[] }

const [mostQuotes, longestQuote] = [5, 80]

function quoted(words: readonly string[]): string {
  const quotes = words.slice(0, mostQuotes).map((said) => {
    const plain = said.replace(/\s+/g, ' ')
    return `“${plain.length > longestQuote ? `${beginningOf(plain, longestQuote)}……` : plain}”`
  })
  return `${quotes.join('')}${words.length > mostQuotes ? `等 ${words.length} 处` : ''}`
}

/** Each sentence is quoted once, where it matters most. */
export function warningsOf(open: Open): string[] {
  const told = new Set<string>()
  return Object.entries(reasons).flatMap(([why, reason]) => {
    const words = (open[why as keyof Open] ?? []).filter((said) => !told.has(said))
    for (const said of words) told.add(said)
    return words.length > 0 ? [`${reason}：${quoted(words)}`] : []
  })
}

/** What a contract says of itself. What it doesn't say is missing. */
export interface Facts {
  title?: string
  number?: string
  type?: ContractType
  a?: Party
  b?: Party
  subject?: string
  amount?: string | undefined
  currency?: string
  signed?: Day
  start?: Day
  end?: Day
  renews?: boolean
  noticeDays?: number
  payments: Payment[]
  open: Open
}
