import type { Icon } from '@phosphor-icons/react'
import { LinkIcon } from '@phosphor-icons/react/Link'
import { MagicWandIcon } from '@phosphor-icons/react/MagicWand'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { UploadSimpleIcon } from '@phosphor-icons/react/UploadSimple'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { PageActions } from '#client/ui/page-actions.tsx'

const acts = [
  { name: 'onImport', label: '导入银行流水', icon: UploadSimpleIcon },
  { name: 'onMatchInvoices', label: '智能匹配', icon: MagicWandIcon },
  { name: 'onMatch', label: '手动对账', icon: LinkIcon },
  { name: 'onCreateStatement', label: '生成调节表', icon: ScalesIcon },
] as const satisfies { name: string; label: string; icon: Icon }[]

type ReconciliationToolbarProps = { [Name in (typeof acts)[number]['name']]?: () => void }

export function ReconciliationToolbar(does: ReconciliationToolbarProps) {
  const { canReconcile } = usePermissions()
  const offered = acts.flatMap(({ name, ...act }) => {
    const run = does[name]
    return run ? [{ ...act, run, isDisabled: !canReconcile }] : []
  })
  return <PageActions actions={offered.slice(0, -1)} main={offered.at(-1)} />
}
