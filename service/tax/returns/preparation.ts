import type { Day } from '#domain/dates.ts'
import type { Cents } from '#domain/money.ts'
import type { TaxFilingFormData } from '#domain/tax/returns/forms.ts'
import type { Db } from '../../core/database/database.ts'
import type { MainlandCompany } from '../company.ts'
import type { KnownDeal, KnownVoucher } from '../deals.ts'
import type { TaxRuleVersion } from '../rules.ts'

export type Figures = Readonly<Record<string, Cents>>

export interface ReturnDays {
  year: number
  /** The month or the quarter; 12 for a year. */
  number: number
  start: Day
  end: Day
}

interface Assessment {
  lines: Figures
  rates: Record<string, string>
  /** Of the period's last day. An annual return can do without, and leaves its tax to people. */
  rule: TaxRuleVersion | undefined
  taxRate?: number
  isSmallMicro?: boolean
}

interface ConfirmedReturn {
  workspaceId: string
  id: string
  year: number
  data: TaxFilingFormData
}

/** What only people can tell of a return. */
export interface ReturnDoubts {
  /** The deals that it counts, as far as they are in question. */
  deals: readonly KnownDeal[]
  /** Vouchers that tell of a sale and neither of its tax nor of an invoice, the largest first. */
  untaxed: readonly KnownVoucher[]
}

/** How a kind of return comes about. */
export interface ReturnPreparation {
  /** The part of its period that it is about, where that can be less than all of it. */
  covers?: (db: Db, company: MainlandCompany, days: ReturnDays) => Promise<Pick<ReturnDays, 'start' | 'end'>>
  /** What the books and earlier returns say. */
  read: (db: Db, company: MainlandCompany, days: ReturnDays) => Promise<Figures>
  /** What follows from it once people have corrected what they know better. */
  assess: (db: Db, company: MainlandCompany, days: ReturnDays, figures: Figures) => Promise<Assessment>
  doubts?: (db: Db, company: MainlandCompany, days: ReturnDays) => Promise<ReturnDoubts>
  /** Where its form doesn't tell them. */
  linesOf?: (year: number) => { field: string; label: string }[]
  /** What a confirmed one takes along. */
  settle?: (db: Db, form: ConfirmedReturn) => Promise<void>
}
