/*
 * Answers two questions from bookkeeping about ledger accounts: which of them hold foreign money,
 * and which lines of proposed vouchers touch such an account. Both look for bank accounts bound to
 * the given ledger accounts in a currency other than that of the books, and answer by adding to
 * the collection that came with the question.
 */
import { and, inArray, ne } from 'drizzle-orm'
import type { moneyNamed, vouchersProposed } from '../../bookkeeping/index.ts'
import { bookCurrencyOf } from '../../core/companies/book-currency.ts'
import type { Db } from '../../core/database/database.ts'
import type { AnswerTo } from '../../core/events.ts'
import { bankAccounts } from '../tables.ts'

const foreignAmong = async (db: Db, ledgerAccountIds: readonly string[]) =>
  db
    .select()
    .from(bankAccounts)
    .where(
      and(
        inArray(bankAccounts.ledgerAccountId, [...ledgerAccountIds]),
        ne(bankAccounts.currency, await bookCurrencyOf(db)),
      ),
    )

export const nameForeignMoney: AnswerTo<typeof moneyNamed> = async (db, { accountIds, foreign }) => {
  if (accountIds.length === 0) return
  for (const { ledgerAccountId } of await foreignAmong(db, accountIds)) foreign.add(ledgerAccountId)
}

/** Plans know only the currency of the books. */
export const remarkOnForeignMoney: AnswerTo<typeof vouchersProposed> = async (db, { vouchers, remarks }) => {
  // Several lines may name one account. The query still yields each bank account once, so it gets
  // a single remark.
  const ids = vouchers.flatMap(({ lines }) => lines.map((line) => line.account_id))
  const currency = await bookCurrencyOf(db)
  for (const account of await foreignAmong(db, ids))
    remarks.push(
      `“${account.accountName}”是 ${account.currency} 账户，方案中的金额为 ${currency}，不会计入它的外币余额；收付的是外币时，请在“新建凭证”页面选择币种和汇率`,
    )
}
