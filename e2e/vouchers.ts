import { accountingDay, yearOf } from '#domain/dates.ts'
import type { person } from './people.ts'

type Ask = Awaited<ReturnType<typeof person>>

interface Voucher {
  date?: string
  description: string
  /** The codes of the accounts. */
  debit: string
  credit: string
  amount: string
}

/** All of its months are over, whatever day it is. */
export const lastYear = yearOf(accountingDay(new Date())) - 1

/** A new company's books begin with the present year. */
export const openLastYear = (ask: Ask, company: string) =>
  ask(
    '/api/accounting-periods/batch',
    { periods: [{ period_type: 'year', year: lastYear, month: null, quarter: null }] },
    company,
  )

/** Writes vouchers in somebody's name, as drafts or up to the books, and gives their ids. */
export async function bookkeeperOf(ask: Ask, company: string) {
  const accounts: { id: string; code: string }[] = await ask('/api/accounts', undefined, company)
  const idOf = (wanted: string) => accounts.find(({ code }) => code === wanted)?.id
  const write = async ({ date, description, debit, credit, amount }: Voucher): Promise<string> => {
    const lines = [
      { account_id: idOf(debit), debit: amount, credit: '0' },
      { account_id: idOf(credit), debit: '0', credit: amount },
    ]
    const day = date ?? accountingDay(new Date())
    return (await ask('/api/journal-entries', { date: day, description, lines }, company)).id
  }
  const post = async (voucher: Voucher): Promise<void> => {
    const id = await write(voucher)
    for (const step of ['submit-review', 'approve', 'post']) {
      await ask(`/api/journal-entries/${id}/${step}`, {}, company)
    }
  }
  return { write, post }
}
