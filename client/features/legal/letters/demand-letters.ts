/*
 * Gathers the wizard's reads and writes against the service. Reads give way quietly: there are no
 * debts and no account until data arrive, and the legal path isn't asked for without an amount.
 * Writes announce their own outcome, and saving also refreshes the legal reminders.
 */
import { CachePolicies } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { toast } from '#client/ui/toaster.tsx'
import type { BankAccount } from '#domain/banking/accounts/account.ts'
import { bankAccountsApi } from '#domain/banking/accounts/api.ts'
import { demandLettersApi } from '#domain/legal/letters/api.ts'
import { type Cents, toDecimal } from '#domain/money.ts'
import type { LetterValues } from './letter-form.ts'

/** Of contracts, so whatever changes those changes these. */
export const useOverdueDebts = () => useRead('contracts', demandLettersApi.debts).data?.debts ?? []

/** Where debtors pay when the invoicing data name no bank: the basic account, else the first in yuan. */
export function useOwnAccount(): BankAccount | undefined {
  // Asks for accounts only if the company's invoicing data hold neither a bank nor an account
  // number and the user may list accounts. One of the two is enough to stop it, so that a bank and
  // a number from different sources are never mixed.
  const { may } = usePermissions()
  const company = useWorkspace().currentWorkspace
  const isWanted = !company?.invoice_bank_name && !company?.invoice_bank_account && may(bankAccountsApi.list)
  const { data } = useRead(
    'bank-accounts',
    bankAccountsApi.list,
    { query: { is_active: 'true' } },
    { enabled: isWanted },
  )
  // Checks isWanted again, because a disabled read may still hand out cached data. Given a dollar
  // account, an ordinary yuan account and a basic yuan account, the basic one is taken; without
  // it, the ordinary one.
  const inYuan = (isWanted && data?.filter(({ currency }) => currency === 'CNY')) || []
  return inYuan.find(({ account_type: type }) => type === 'basic') ?? inYuan[0]
}

export const useGenerateDemandLetter = () => useWrite(demandLettersApi.generate, { action: '生成催款函' })

export const useSaveDemandLetter = () =>
  useWrite(demandLettersApi.save, {
    action: '保存催款函记录',
    refreshes: ['legal-reminders'],
    // The letter is stored in both cases. When the limitation period has already run out, the
    // message warns instead of confirming a new deadline.
    onDone: ({ limitation_deadline: day, has_lapsed }) =>
      has_lapsed
        ? toast('催款函已保存', {
            variant: 'warning',
            description: `诉讼时效已于 ${day} 届满，催款函不能使其恢复。`,
          })
        : toast(`催款函已保存，时效截止日：${day}`, { variant: 'success' }),
  })

/** How a claim of this size is best enforced. */
export const useDemandLetterLegalPath = (amount: Cents, letter: LetterValues) =>
  useRead(
    'legal-path',
    demandLettersApi.legalPath,
    {
      query: {
        amount: toDecimal(amount),
        ...(letter.due_date && { due_date: letter.due_date }),
        ...(letter.last_due_date && { last_due_date: letter.last_due_date }),
        ...(letter.interest_start_date && { interest_start_date: letter.interest_start_date }),
      },
    },
    { ...CachePolicies.LONG, enabled: amount > 0n },
  )
