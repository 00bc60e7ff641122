import { eq } from 'drizzle-orm'
import { bankAccounts as contract } from '#domain/banking/accounts/api.ts'
import { serve } from '../../core/serve.ts'
import { bankAccounts } from '../tables.ts'
import { readBankAccounts } from './read-accounts.ts'

const { list } = contract

export const bankAccountRoutes = serve(
  { list },
  {
    list: ({ db, now, query: { is_active } }) =>
      readBankAccounts(db, now, {
        where: is_active ? eq(bankAccounts.isActive, is_active === 'true') : undefined,
        limit: list.mostRows + 1,
      }),
  },
)
