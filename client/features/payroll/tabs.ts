import type { Icon } from '@phosphor-icons/react'
import { BabyIcon } from '@phosphor-icons/react/Baby'
import { BriefcaseIcon } from '@phosphor-icons/react/Briefcase'
import { BuildingsIcon } from '@phosphor-icons/react/Buildings'
import { ChartLineIcon } from '@phosphor-icons/react/ChartLine'
import { CoinsIcon } from '@phosphor-icons/react/Coins'
import { ConfettiIcon } from '@phosphor-icons/react/Confetti'
import { CurrencyCnyIcon } from '@phosphor-icons/react/CurrencyCny'
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { FolderUserIcon } from '@phosphor-icons/react/FolderUser'
import { GiftIcon } from '@phosphor-icons/react/Gift'
import { HandCoinsIcon } from '@phosphor-icons/react/HandCoins'
import { HouseLineIcon } from '@phosphor-icons/react/HouseLine'
import { MoneyIcon } from '@phosphor-icons/react/Money'
import { PenNibIcon } from '@phosphor-icons/react/PenNib'
import { PiggyBankIcon } from '@phosphor-icons/react/PiggyBank'
import { SignatureIcon } from '@phosphor-icons/react/Signature'
import { StackIcon } from '@phosphor-icons/react/Stack'
import { SwapIcon } from '@phosphor-icons/react/Swap'
import { TrendUpIcon } from '@phosphor-icons/react/TrendUp'
import { UmbrellaIcon } from '@phosphor-icons/react/Umbrella'
import { UsersIcon } from '@phosphor-icons/react/Users'
import { lazyPage } from '#client/shell/lazy-page.ts'
import type { LoadablePage } from '#client/shell/pages.ts'
import type { WithheldKind } from '#domain/payroll/kinds.ts'
import type { PayrollGroupLabel, PayrollTabId } from '#domain/payroll/workbench.ts'

export const groupIcons: Readonly<Record<PayrollGroupLabel, Icon>> = {
  档案管理: FolderUserIcon,
  综合所得: CurrencyCnyIcon,
  资本所得: TrendUpIcon,
  其他所得: StackIcon,
}

const registerTab = (kind: WithheldKind) =>
  lazyPage(async () => ({ default: (await import('./registers/register-tabs.tsx')).registerTabs[kind] }))

export const payrollTabs: Readonly<Record<PayrollTabId, { icon: Icon; body: LoadablePage }>> = {
  employees: { icon: UsersIcon, body: lazyPage(() => import('./staff/employees-tab.tsx')) },
  'labor-contracts': { icon: SignatureIcon, body: lazyPage(() => import('./contracts/labor-contracts-tab.tsx')) },
  'withholding-agent': { icon: BuildingsIcon, body: lazyPage(() => import('./withholding-agent-panel.tsx')) },
  'special-deductions': {
    icon: BabyIcon,
    body: lazyPage(() => import('./deductions/special-deduction-tab.tsx')),
  },
  filings: { icon: FileTextIcon, body: lazyPage(() => import('./filings/iit-filings-tab.tsx')) },
  'pension-deductions': { icon: UmbrellaIcon, body: registerTab('pension_deduction') },

  payroll: { icon: MoneyIcon, body: lazyPage(() => import('./wages/payroll-records-tab.tsx')) },
  'annual-bonus': { icon: GiftIcon, body: registerTab('annual_bonus') },
  'severance-payments': { icon: HandCoinsIcon, body: registerTab('severance') },
  'labor-fee': { icon: BriefcaseIcon, body: registerTab('labor_fee') },
  'royalty-income': { icon: PenNibIcon, body: registerTab('royalty') },

  'equity-incentive': { icon: ChartLineIcon, body: registerTab('equity_incentive') },
  dividend: { icon: CoinsIcon, body: registerTab('dividend') },
  'property-transfer': { icon: SwapIcon, body: registerTab('property_transfer') },
  'incidental-income': { icon: ConfettiIcon, body: registerTab('incidental') },

  'discount-housing': { icon: HouseLineIcon, body: registerTab('discount_housing') },
  'pension-payments': { icon: PiggyBankIcon, body: registerTab('pension_payment') },
}
