/*
 * Works out how far a company has come with its setup. Apart from the setup_completed setting,
 * progress isn't stored: it is derived from the data the workspace holds, so a step can open again
 * when that data changes. The reads run side by side, except that the opening balances need the
 * first period. Until the combined isPending is false, the isDone values are provisional.
 */
import { useRead } from '#client/core/query/use-read.ts'
import { useWorkspace, useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { useAccounts } from '#client/features/bookkeeping/index.ts'
import { useAccountingPeriods } from '#client/features/period/index.ts'
import { yearOf } from '#domain/dates.ts'
import { jurisdictionOf, mainlandWorkspaceId, missingSetupFields } from '#domain/jurisdictions/index.ts'
import { openingBalancesApi } from '#domain/ledgers/api.ts'
import { toCents } from '#domain/money.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { usePeriodInitializationCheck } from '../period-check.ts'

export interface SetupStep {
  /**
   * Serves as the React key in the checklist as well, so no two steps may share one.
   */
  label: string
  /** What it is good for, in a few words. */
  purpose: string
  isDone: boolean
  href: string
  /** For those whom the step doesn't concern. */
  otherwise?: { label: string; href: string }
}

/**
 * Any one of three grounds is enough: the setting, an accounting framework outside CN, or no field
 * missing. A company outside CN with a framework therefore passes even if missingSetupFields would
 * still name something. Without a company it is false.
 */
const isProfileDone = (company: Workspace | null): boolean =>
  company !== null &&
  (company.settings.setup_completed === true ||
    (jurisdictionOf(company) !== 'CN' && Boolean(company.jurisdiction_profile.accounting_framework)) ||
    missingSetupFields(company).length === 0)

/** Whoever founds a company and opens its books in the same year has no balances to bring along. */
const beganWithItsBooks = (company: Workspace | null, firstYear: number | undefined): boolean =>
  Boolean(company?.established_date) && yearOf(company?.established_date ?? '') === firstYear

function useHasOpeningBalances() {
  const company = useWorkspace().currentWorkspace
  const { data: periods, isPending } = useAccountingPeriods(useWorkspaceId())
  // Relies on the order of the list: its first entry is taken for the period in which the books
  // began.
  const [first] = periods ?? []
  // Founded in 2024 with a first period in 2024 gives true, and the balances are never asked for.
  // Without a founding date, or before the periods have arrived, it is false.
  const isGiven = beganWithItsBooks(company, first?.year)
  // The empty period_id is only a filler for the type: without a first period the read is switched
  // off.
  const balances = useRead(
    'opening_balances',
    openingBalancesApi.list,
    { query: { period_id: first?.id ?? '' } },
    { enabled: first !== undefined && !isGiven },
  )
  // One amount other than zero on either side is enough; rows of zeros don't count. Undefined
  // while there is no answer, hence the comparison with true below.
  const hasAmounts = balances.data?.some(
    ({ opening_debit, opening_credit }) => toCents(opening_debit) !== 0n || toCents(opening_credit) !== 0n,
  )
  // The balances use isLoading because their read may be switched off. A query that never runs
  // would stay pending and hold up the checklist.
  return { isDone: isGiven || hasAmounts === true, isPending: isPending || balances.isLoading }
}

/** The four steps by which a new company gets to its first voucher. */
export function useSetupSteps(): { steps: SetupStep[]; isPending: boolean } {
  const company = useWorkspace().currentWorkspace
  // One row is enough to tell whether there are any accounts.
  const accounts = useAccounts({ limit: 1 })
  // Only an explicit needsInitialization of true leaves the period step open, so without an answer
  // it counts as done, whereas the accounts step then counts as open.
  const periods = usePeriodInitializationCheck()
  const balances = useHasOpeningBalances()
  const isMainland = mainlandWorkspaceId(company) !== undefined
  const steps = [
    {
      label: '完善公司信息',
      purpose: isMainland ? '税号和纳税人类型决定申报日期' : '登记信息和会计准则用于账簿和报表',
      isDone: isProfileDone(company),
      href: '/settings/workspace/general',
    },
    {
      label: '初始化会计科目',
      purpose: '每张凭证都记到科目上',
      isDone: (accounts.data?.length ?? 0) > 0,
      href: '/accounts',
    },
    {
      label: '初始化会计期间',
      purpose: '记账、结账和申报都按期间进行',
      isDone: periods.data?.needsInitialization !== true,
      href: '/settings/workspace/accounting',
    },
    {
      label: '录入期初余额',
      purpose: '从旧账接着记',
      isDone: balances.isDone,
      href: '/opening-balances',
      ...(!company?.established_date && {
        otherwise: { label: '新公司没有旧账？填写成立日期', href: '/settings/workspace/general' },
      }),
    },
  ]
  return { steps, isPending: accounts.isPending || periods.isPending || balances.isPending }
}
