/*
 * Words the confirmation for suspending, activating or deleting tenants and leaves the doing to
 * onConfirm. What is asked decides title, button colour and text, and whether the operator is
 * warned about a company of their own.
 */
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import type { AdminTenantRow } from '#domain/admin/companies/companies.ts'
import { OwnCompanyWarning } from './own-company-warning.tsx'
import { type TenantAction, TenantActionLabels } from './use-companies.ts'

export interface AskedOfTenants {
  type: TenantAction
  tenants: readonly AdminTenantRow[]
  /**
   * Kept apart from the number of tenants: one row ticked in the list is still a batch, with the
   * batch's wording and its way of running.
   */
  isBatch: boolean
}

/**
 * Batch deletion is caught before the general batch sentence, which doesn't say that there is no
 * way back. Three tenants to suspend give 将对 3 个租户执行停用操作。
 */
function questionOf({ type, tenants, isBatch }: AskedOfTenants): string {
  if (isBatch && type === 'delete') {
    return `此操作不可撤销，将删除 ${tenants.length} 个租户。只有无凭证的工作区才能删除。`
  }
  if (isBatch) return `将对 ${tenants.length} 个租户执行${TenantActionLabels[type]}操作。`
  const name = `"${tenants[0]?.name}"`
  if (type === 'suspend') return `停用后，${name} 的所有成员将无法访问。`
  if (type === 'activate') return `确认恢复 ${name} 的访问权限？`
  return '此操作不可撤销。只有无凭证的工作区才能删除。'
}

interface TenantQuestionProps {
  asked: AskedOfTenants
  onConfirm: () => void
  onClose: () => void
}

export const TenantQuestion = ({ asked, onConfirm, onClose }: TenantQuestionProps) => (
  <ConfirmDialog
    title={`确认${asked.isBatch ? '批量' : ''}${TenantActionLabels[asked.type]}`}
    action="确认"
    variant={asked.type === 'activate' ? 'default' : 'destructive'}
    onConfirm={onConfirm}
    onClose={onClose}
  >
    {/* Of all that is asked for here only this can't be taken back. */}
    {asked.type === 'delete' && (
      <strong className="mb-1 block text-foreground">{asked.tenants.map(({ name }) => name).join('、')}</strong>
    )}
    {questionOf(asked)}
    {asked.type !== 'activate' && <OwnCompanyWarning companies={asked.tenants} />}
  </ConfirmDialog>
)
