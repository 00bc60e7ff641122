/*
 * Writes bank accounts and statement lines straight into the tables through the superuser's
 * connection, so no request handler runs. `openAccount` answers with the id that `addLine` takes
 * as its `account`.
 */
import { randomUUID } from 'node:crypto'
import type { BankTransactionType } from '#domain/banking/lines/api.ts'
import { parseAmount } from '#domain/money.ts'
import type { Company } from './books.ts'
import type { House } from './house.ts'

/** Bank accounts with the lines of their statements, as they stand after an import. */
export const bankOf = (house: House) => ({
  // The insert selects from `accounts`, which ties the bank account to its ledger account. A
  // `code` that the workspace lacks yields no row, and reading `rows[0].id` then throws.
  async openAccount(company: Company, code = '1002', currency = 'CNY'): Promise<string> {
    const { rows } = await house.superuser.query(
      `insert into bank_accounts (workspace_id, id, account_name, bank_name, account_number, account_type, currency, ledger_account_id)
       select $1, $2, '基本户', '工商银行', $2::uuid::text, 'basic', $4, id from accounts where workspace_id = $1 and code = $3
       returning id`,
      [company.workspaceId, randomUUID(), code, currency],
    )
    return rows[0].id
  },

  async addLine(
    company: Company,
    account: string,
    type: BankTransactionType,
    amount: string,
    day = '2026-12-20',
    counterparty?: string,
  ): Promise<string> {
    // The currency is copied from the account's row, and both timestamps come from the house's
    // clock at the moment of the call.
    const { rows } = await house.superuser.query(
      `insert into bank_transactions (workspace_id, id, bank_account_id, transaction_date, transaction_type, amount, currency, description, counterparty, created_at, updated_at)
       select $1, $2, id, $4, $5, $6, currency, '转账', $7, $8, $8 from bank_accounts where id = $3 returning id`,
      [company.workspaceId, randomUUID(), account, day, type, parseAmount(amount), counterparty, house.clock.now],
    )
    return rows[0].id
  },
})
