import { ArrowsLeftRightIcon } from '@phosphor-icons/react/ArrowsLeftRight'
import { ChartBarIcon } from '@phosphor-icons/react/ChartBar'
import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { FileArrowUpIcon } from '@phosphor-icons/react/FileArrowUp'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { useNavigate } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { hasPage } from '#client/shell/pages.ts'
import { ActionMenu, type MenuAction } from '#client/ui/action-menu.tsx'
import { Button } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageAction } from '#client/ui/page-action.tsx'
import { useHasCards } from '#client/ui/page-place.tsx'
import { businessVatInvoices } from '#domain/banking/invoices/api.ts'
import type { InvoiceQuery } from './invoice-data.ts'
import { useInvoiceExport } from './invoice-export.ts'

interface Action extends MenuAction {
  isOffered: boolean
  isBusy?: boolean
}

interface RegisterActionsProps {
  query: InvoiceQuery
  isEmpty: boolean
  onImport: () => void
}

/** What the register can do; where there is little room, all but the most usual stands in a menu. */
export function RegisterActions({ query, isEmpty, onImport }: RegisterActionsProps) {
  const navigate = useNavigate()
  const { may } = usePermissions()
  const saving = useInvoiceExport()
  const hasMenu = useHasCards()
  const mayEnter = may(businessVatInvoices.create)
  const actions: Action[] = [
    {
      label: '智能对账',
      icon: ArrowsLeftRightIcon,
      isOffered: hasPage('/invoices/reconciliation') && may(businessVatInvoices.statistics),
      run: () => void navigate('/invoices/reconciliation'),
    },
    {
      label: '统计分析',
      icon: ChartBarIcon,
      isOffered: may(businessVatInvoices.statistics),
      run: () => void navigate('/invoices/statistics'),
    },
    {
      label: '导出Excel',
      icon: DownloadSimpleIcon,
      isOffered: true,
      isDisabled: isEmpty || saving.isPending,
      isBusy: saving.isPending,
      run: () => saving.mutate(query),
    },
    { label: '批量导入', icon: FileArrowUpIcon, isOffered: mayEnter, run: onImport },
  ]
  const offered = actions.filter(({ isOffered }) => isOffered)
  return (
    <div className="flex shrink-0 gap-2">
      {hasMenu ? (
        <ActionMenu actions={offered} />
      ) : (
        offered.map((action) => <ActionButton key={action.label} {...action} />)
      )}
      {mayEnter && <PageAction icon={PlusIcon} label="录入发票" onClick={() => void navigate('/invoices/new')} />}
    </div>
  )
}

const ActionButton = ({ label, icon: ActionIcon, isDisabled, isBusy, run }: Action) => (
  <Button type="button" variant="outline" disabled={isDisabled} onClick={run}>
    {isBusy ? <LoadingIndicator label="正在导出" /> : <ActionIcon aria-hidden className="@max-4xl:hidden" />}
    {label}
  </Button>
)
