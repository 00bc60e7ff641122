import { ArrowsLeftRightIcon } from '@phosphor-icons/react/ArrowsLeftRight'
import { ChartBarIcon } from '@phosphor-icons/react/ChartBar'
import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { FileArrowUpIcon } from '@phosphor-icons/react/FileArrowUp'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { useNavigate } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { type PageAct, PageActions } from '#client/ui/page-actions.tsx'
import { businessVatInvoicesApi } from '#domain/banking/invoices/api.ts'
import type { InvoiceQuery } from './invoice-data.ts'
import { useInvoiceExport } from './invoice-export.ts'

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
  const mayEnter = may(businessVatInvoicesApi.create)
  const actions: (PageAct & { isOffered: boolean })[] = [
    {
      label: '智能对账',
      icon: ArrowsLeftRightIcon,
      isOffered: may(businessVatInvoicesApi.statistics),
      run: () => void navigate('/invoices/reconciliation'),
    },
    {
      label: '统计分析',
      icon: ChartBarIcon,
      isOffered: may(businessVatInvoicesApi.statistics),
      run: () => void navigate('/invoices/statistics'),
    },
    {
      label: '导出Excel',
      icon: DownloadSimpleIcon,
      isOffered: true,
      isDisabled: isEmpty,
      isBusy: saving.isPending,
      run: () => saving.mutate(query),
    },
    { label: '批量导入', icon: FileArrowUpIcon, isOffered: mayEnter, run: onImport },
  ]
  return (
    <PageActions
      actions={actions.filter(({ isOffered }) => isOffered)}
      main={mayEnter && { label: '录入发票', icon: PlusIcon, run: () => void navigate('/invoices/new') }}
    />
  )
}
