import { addDays, type Day } from '../../dates.ts'

/** A payment that somebody owes us by contract and should have made by now, as far as it is open. */
export interface OverdueDebt {
  obligation_id: string
  debtor_name: string
  contract_title: string
  contract_number: string | null
  amount: string
  due_date: Day
  /** Of the last instalment, where it is one debt. */
  last_due_date: Day
}

/** What a letter can take from it; interest begins on the day after. */
export const letterAbout = ({
  debtor_name,
  contract_title,
  contract_number,
  amount,
  due_date,
  last_due_date,
}: Omit<OverdueDebt, 'obligation_id'>) => ({
  debtor_name,
  principal: amount,
  debt_reason: contract_title,
  contract_number: contract_number ?? '',
  due_date,
  last_due_date,
  interest_start_date: addDays(due_date, 1),
})
