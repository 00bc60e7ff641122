import { useQuery } from '@tanstack/react-query'
import { bankFamilies, bookFamilies } from '#client/core/books.ts'
import { CachePolicies, keepPrevious, queryClient } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { type CallInput, call } from '#client/core/request/call.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import type { BankAccount } from '#domain/banking/accounts/account.ts'
import { bankAccountsApi } from '#domain/banking/accounts/api.ts'
import {
  type BankTransaction,
  type BankTransactionStatus,
  type BankTransactionType,
  bankTransactionsApi,
} from '#domain/banking/lines/api.ts'
import { formatAmount, shareOf, toCents } from '#domain/money.ts'

export { useBankTransaction } from '#client/features/bookkeeping/index.ts'

export const useBankAccounts = () => useRead('bank-accounts', bankAccountsApi.list, { query: { is_active: 'true' } })

/** Where a voucher begins with what a bank line tells. */
export const newVoucherFrom = (lineId: string): string =>
  `/journal-entries/new?bank_transaction_id=${encodeURIComponent(lineId)}`

/** What nobody has to choose: the company's only account. */
export const onlyAccountIn = (accounts: readonly BankAccount[] = []): string =>
  (accounts.length === 1 && accounts[0]?.id) || ''

interface WantedLines {
  bankAccountId?: string | undefined
  status?: BankTransactionStatus | 'all' | undefined
  startDate?: string | undefined
  endDate?: string | undefined
  transactionType?: BankTransactionType | 'all' | undefined
}

const unlessAll = <Value extends string>(value: Value | 'all' | undefined) => (value === 'all' ? undefined : value)

const queryOf = ({ bankAccountId, status, startDate, endDate, transactionType }: WantedLines) => ({
  bank_account_id: bankAccountId || undefined,
  status: unlessAll(status),
  transaction_type: unlessAll(transactionType),
  start_date: startDate || undefined,
  end_date: endDate || undefined,
})

/** Every line that matches, in the order of the service. */
export function useBankTransactions(wanted: WantedLines = {}, { enabled = true } = {}) {
  const workspaceId = useWorkspaceId()
  const query = queryOf(wanted)
  return useQuery({
    ...CachePolicies.SHORT,
    queryKey: ['bank-transactions', workspaceId, query],
    queryFn: ({ signal }) => readAllLines(query, signal),
    enabled: enabled && workspaceId !== '',
    placeholderData: keepPrevious,
    ...alreadyRead(workspaceId, query),
  })
}

/** An account's lines are there at once where those of all accounts have just been read. */
function alreadyRead(workspaceId: string, { bank_account_id: account, ...others }: ReturnType<typeof queryOf>) {
  const read = () => {
    const state = queryClient.getQueryState<BankTransaction[]>(['bank-transactions', workspaceId, others])
    return account && state?.data && !state.isInvalidated ? state : undefined
  }
  return {
    initialData: () => read()?.data?.filter((line) => line.bank_account_id === account),
    initialDataUpdatedAt: () => read()?.dataUpdatedAt,
  }
}

/** For matching by hand, which needs an account first. */
export const useAccountUnmatchedTransactions = (bankAccountId: string) =>
  useBankTransactions({ bankAccountId, status: 'unmatched' }, { enabled: bankAccountId !== '' })

const atOnce = 4

async function readAllLines(
  query: NonNullable<CallInput<typeof bankTransactionsApi.list>['query']>,
  signal: AbortSignal,
): Promise<BankTransaction[]> {
  const ask = (page: number) => call(bankTransactionsApi.list, { query: { ...query, page, limit: 200 }, signal })
  const first = await ask(1)
  const last = furtherPagesOf(first)
  const pages = [readTransactionItems(first)]
  let next = 2
  const readOn = async () => {
    while (next <= last) {
      const page = next++
      pages[page - 1] = readTransactionItems(await ask(page))
    }
  }
  await Promise.all(Array.from({ length: atOnce }, readOn)).finally(() => {
    // One that failed lets the others ask for nothing more.
    next = last + 1
  })
  return pages.flat()
}

function furtherPagesOf(answer: unknown): number {
  const { pagination } = (answer ?? {}) as { pagination?: { total_pages?: unknown } }
  const pages = Number(pagination?.total_pages)
  return Number.isSafeInteger(pages) ? pages : 1
}

export function readTransactionItems(answer: unknown): BankTransaction[] {
  if (Array.isArray(answer)) return answer
  const { items } = (answer ?? {}) as { items?: unknown }
  return Array.isArray(items) ? items : []
}

/** Lines that look like wages. */
export function useBankPayrollCandidates() {
  const list = useRead('bank-payroll-candidates', bankTransactionsApi.payrollCandidates, {}, CachePolicies.SHORT)
  return { ...list, data: list.data?.items }
}

const settingStatus = (status: 'ignored' | 'unmatched') => (id: string) =>
  call(bankTransactionsApi.update, { params: { id }, body: { status } })
const markDuplicate = settingStatus('ignored')
const restoreUnmatched = settingStatus('unmatched')

const ofLine = { recordOf: (id: string) => id, refreshes: bankFamilies }

export const useMarkTransactionDuplicate = () =>
  useWork(markDuplicate, { ...ofLine, action: '标记重复流水', done: '已标记为重复流水' })

export const useRestoreTransactionUnmatched = () =>
  useWork(restoreUnmatched, { ...ofLine, action: '恢复流水', done: '已恢复为未匹配流水，可重新参与对账' })

const removeAccount = (id: string) => call(bankAccountsApi.remove, { params: { id } })

export function useDeleteBankAccount() {
  const { mutate, mutateAsync, isPending } = useWork(removeAccount, {
    action: '删除银行账户',
    done: '银行账户已删除',
    recordOf: (id) => id,
    refreshes: bookFamilies,
    onDone: (_, removed) =>
      queryClient.setQueriesData<BankAccount[]>({ queryKey: ['bank-accounts'] }, (list) =>
        Array.isArray(list) ? list.filter(({ id }) => id !== removed) : list,
      ),
  })
  return { deleteAccount: mutate, deleteAccountAsync: mutateAsync, isDeleting: isPending }
}

const knownCurrency = (currency: string): string => (/^[A-Z]{3}$/.test(currency) ? currency : 'CNY')

/** For balances and differences, which show cents in every currency. */
export const formatAccountAmount = (amount: string, currency = 'CNY'): string =>
  formatAmount(amount, knownCurrency(currency))

/** For lines of a bank statement: yen have no cents. */
export function formatBankAmount(amount: string, currency = 'CNY'): string {
  if (currency !== 'JPY') return formatAccountAmount(amount, currency)
  return formatAmount(shareOf(toCents(amount), '0.01') * 100n, currency).replace(/\.00$/, '')
}
