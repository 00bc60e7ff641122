import type { Day } from '#domain/dates.ts'
import type { ContractType } from '#domain/legal/contracts/catalogues.ts'
import type { Party } from '../reading/parties.ts'

export interface Payment {
  label: string
  percentage?: number
  /** Decimal text. */
  amount: string
  day: Day
  payer?: 'a' | 'b'
}

export const amountLeftOpen = '大写与小写金额不一致，金额已留空'
export const planLeftOpen = '付款节点合计与合同总金额不一致，请手工填写付款计划'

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
  warnings: string[]
}
