import { BankIcon } from '@phosphor-icons/react/Bank'
import { ChartBarIcon } from '@phosphor-icons/react/ChartBar'
import { PercentIcon } from '@phosphor-icons/react/Percent'
import { Link } from 'react-router'
import { canOpen } from '#client/shell/menus/menu.ts'
import { useNavContext } from '#client/shell/menus/use-nav-context.ts'
import { getJurisdictionSettings } from '#domain/jurisdictions/index.ts'

export function QuickFunctions() {
  const visitor = useNavContext()
  const workpapers = getJurisdictionSettings(visitor.jurisdiction ?? 'CN')
  const functions = [
    { label: 'AI 助手', to: '/agent', icon: undefined },
    {
      label: workpapers?.workpaperLabel ?? '税务计算',
      to: workpapers?.workpaperHref ?? '/tax-calculator',
      icon: PercentIcon,
    },
    { label: '报表中心', to: '/reports', icon: ChartBarIcon },
    { label: '银行对账', to: '/reconciliation', icon: BankIcon },
  ].filter(({ to }) => canOpen(to, visitor))
  if (functions.length === 0) return null
  return (
    <section aria-label="快捷功能" className="grid auto-cols-fr grid-flow-col">
      {functions.map(({ label, to, icon: FunctionIcon }) => (
        <Link
          key={label}
          to={to}
          className="focus-ring grid content-start justify-items-center gap-1 rounded-card py-1 text-center text-sm"
        >
          <span className="flex size-11 items-center justify-center rounded-card bg-primary/8 font-semibold text-base text-primary">
            {FunctionIcon ? <FunctionIcon aria-hidden className="size-5" /> : 'AI'}
          </span>
          {label}
        </Link>
      ))}
    </section>
  )
}
