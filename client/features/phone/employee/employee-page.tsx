import type { Icon } from '@phosphor-icons/react'
import { MoneyIcon } from '@phosphor-icons/react/Money'
import { WalletIcon } from '@phosphor-icons/react/Wallet'
import { useState } from 'react'
import { Link } from 'react-router'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { canOpen } from '#client/shell/menus/menu.ts'
import { useNavContext } from '#client/shell/menus/use-nav-context.ts'
import { PhonePage } from '#client/shell/phone/phone-page.tsx'
import { JurisdictionConfig, jurisdictionOf } from '#domain/jurisdictions/index.ts'
import { pageNameFor } from '#domain/pages.ts'
import { OwnClaims } from './own-claims.tsx'
import type { WayToAll } from './own-list.tsx'
import { Payslips } from './payslips.tsx'

/** One's own pay and claims. For whom the pages behind them are closed, the rest unfolds here. */
export default function MobileEmployeePortal() {
  const [unfolded, setUnfolded] = useState({ payslips: false, claims: false })
  const visitor = useNavContext()
  const way = (to: string, list: keyof typeof unfolded): WayToAll =>
    canOpen(to, visitor) ? { to } : { onUnfold: () => setUnfolded({ ...unfolded, [list]: true }) }
  const toPayslips = way('/payroll', 'payslips')
  const toClaims = way('/expense-claims', 'claims')
  // Companies from elsewhere keep their wages outside the product.
  const hasWages = JurisdictionConfig[jurisdictionOf(useWorkspace().currentWorkspace ?? {})].supportsMainlandPayrollTax
  return (
    <PhonePage>
      <section className="grid grid-cols-1 gap-1.5">
        <h2 className="flex flex-wrap items-baseline justify-between gap-x-3 px-1 text-muted-foreground text-sm">
          快捷功能<span className="text-xs">自助服务与信息查询</span>
        </h2>
        <div className="grid grid-cols-2 gap-2">
          {hasWages && <Shortcut label="工资条" line="查看月度工资明细" icon={MoneyIcon} way={toPayslips} />}
          <Shortcut label={pageNameFor('/expense-claims')} line="提交和查看报销申请" icon={WalletIcon} way={toClaims} />
        </div>
      </section>
      {hasWages && <Payslips isUnfolded={unfolded.payslips} toAll={toPayslips} />}
      <OwnClaims isUnfolded={unfolded.claims} toAll={toClaims} />
    </PhonePage>
  )
}

interface ShortcutProps {
  label: string
  line: string
  icon: Icon
  way: WayToAll
}

function Shortcut({ label, line, icon: ShortcutIcon, way }: ShortcutProps) {
  const look =
    'focus-ring flex min-h-15 items-center gap-2.5 rounded-card border bg-card px-3 py-2 text-left shadow-sm active:bg-accent'
  const content = (
    <>
      <ShortcutIcon aria-hidden className="size-5 shrink-0 text-primary" />
      <span className="min-w-0">
        <span className="block text-base leading-6">{label}</span>
        <span className="block text-muted-foreground text-xs">{line}</span>
      </span>
    </>
  )
  return 'to' in way ? (
    <Link to={way.to} className={look}>
      {content}
    </Link>
  ) : (
    <button type="button" onClick={way.onUnfold} className={look}>
      {content}
    </button>
  )
}
