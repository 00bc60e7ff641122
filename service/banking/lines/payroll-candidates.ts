/*
 * Finds unmatched outgoing bank payments that look like wages, by either of two signs: the
 * counterparty is a known employee name, or the description holds a wage word. Name readers are
 * collected in a shared list, and each call runs all of them again, so a reader must be registered
 * before the call that should use it. The first sign also decides whether the payment is answered
 * as suggested or as still needing an employee.
 */
import { and, desc, eq, isNotNull, sql } from 'drizzle-orm'
import type { BankPayrollCandidate } from '#domain/banking/lines/api.ts'
import type { Db } from '../../core/database/database.ts'
import { bankTransactions } from '../tables.ts'
import { toBankLine } from './read-lines.ts'

const rosters: ((db: Db) => Promise<string[]>)[] = []

/** Whoever keeps a company's employees hands in their names. */
export const employeeNames = (read: (db: Db) => Promise<string[]>) => {
  rosters.push(read)
}

/**
 * PostgreSQL reads this as a case-insensitive regular expression, here and in the search for
 * vouchers, so the bar separates alternatives and a special character in a new word would change
 * what matches.
 */
export const wageWords = '工资|薪资|薪酬|薪金|奖金|代发|salary|payroll'

/** The latest payments to people that look like wages. */
export async function payrollCandidates(db: Db): Promise<BankPayrollCandidate[]> {
  const names = (await Promise.all(rosters.map((read) => read(db)))).flat()
  // The names travel as one array parameter. With no names the array is empty and equals nothing,
  // which leaves the choice to the wage words.
  const isKnown = sql<boolean>`${bankTransactions.counterparty} = any(${sql.param(names)}::text[])`
  const rows = await db
    .select({ line: bankTransactions, isKnown })
    .from(bankTransactions)
    .where(
      and(
        eq(bankTransactions.status, 'unmatched'),
        eq(bankTransactions.transactionType, 'debit'),
        isNotNull(bankTransactions.counterparty),
        sql`(${isKnown} or ${bankTransactions.description} ~* ${wageWords})`,
      ),
    )
    .orderBy(desc(bankTransactions.transactionDate), desc(bankTransactions.id))
    .limit(200)
  return rows.map(({ line, isKnown }) => ({
    ...toBankLine(line),
    payroll_match_status: isKnown ? 'suggested' : 'needs_employee',
  }))
}
