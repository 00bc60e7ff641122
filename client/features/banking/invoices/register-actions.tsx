import { ArrowsLeftRightIcon } from '@phosphor-icons/react/ArrowsLeftRight'
import { ChartBarIcon } from '@phosphor-icons/react/ChartBar'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { useNavigate } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { exportAct, importAct } from '#client/ui/file-acts.ts'
import { PageActions } from '#client/ui/page-actions.tsx'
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
  const mayCount = may(businessVatInvoicesApi.statistics)
  const goTo = (page: string) => () => void navigate(page)
  const actions = [
    mayCount && { label: '智能对账', icon: ArrowsLeftRightIcon, run: goTo('/invoices/reconciliation') },
    mayCount && { label: '统计分析', icon: ChartBarIcon, run: goTo('/invoices/statistics') },
    exportAct(() => saving.mutate(query), { label: '导出Excel', isDisabled: isEmpty, isBusy: saving.isPending }),
    mayEnter && importAct(onImport, { label: '批量导入' }),
  ]
  return (
    <PageActions
      actions={actions.filter((act) => act !== false)}
      main={mayEnter && { label: '录入发票', icon: PlusIcon, run: goTo('/invoices/new') }}
    />
  )
}
