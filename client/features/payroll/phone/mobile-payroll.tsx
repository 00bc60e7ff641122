import type { Icon } from '@phosphor-icons/react'
import { BriefcaseIcon } from '@phosphor-icons/react/Briefcase'
import { BuildingsIcon } from '@phosphor-icons/react/Buildings'
import { ChartPieSliceIcon } from '@phosphor-icons/react/ChartPieSlice'
import { CopyrightIcon } from '@phosphor-icons/react/Copyright'
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { GiftIcon } from '@phosphor-icons/react/Gift'
import { GlobeIcon } from '@phosphor-icons/react/Globe'
import { HandCoinsIcon } from '@phosphor-icons/react/HandCoins'
import { HouseIcon } from '@phosphor-icons/react/House'
import { MoneyIcon } from '@phosphor-icons/react/Money'
import { ShieldCheckIcon } from '@phosphor-icons/react/ShieldCheck'
import { SignOutIcon } from '@phosphor-icons/react/SignOut'
import { TicketIcon } from '@phosphor-icons/react/Ticket'
import { TrendUpIcon } from '@phosphor-icons/react/TrendUp'
import { UmbrellaIcon } from '@phosphor-icons/react/Umbrella'
import { Link } from 'react-router'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { type MenuGroup, MenuGroups } from '#client/shell/phone/menu-groups.tsx'
import { MenuWithTools } from '#client/shell/phone/menu-with-tools.tsx'
import { PhonePage } from '#client/shell/phone/phone-page.tsx'
import { cn } from '#client/ui/cn.ts'
import { JurisdictionConfig, jurisdictionOf } from '#domain/jurisdictions/index.ts'
import { pageNameFor } from '#domain/pages.ts'
import type { PayrollTabId } from '#domain/payroll/workbench.ts'
import PayrollPage from '../payroll-page.tsx'

const addressOf = (tab: PayrollTabId) => `/payroll?tab=${tab}`
const row = (label: string, line: string, tab: PayrollTabId, icon: Icon) => ({ label, line, icon, to: addressOf(tab) })

const PayrollMenuCatalogue: readonly MenuGroup[] = [
  {
    title: '薪酬个税',
    rows: [
      row('工资薪酬', '月度工资计算与发放', 'payroll', MoneyIcon),
      row('全年一次性奖金', '年终奖个税优化计算', 'annual-bonus', GiftIcon),
      row('股息红利', '股东分红个税计算', 'dividend', ChartPieSliceIcon),
    ],
  },
  { title: '个税申报', rows: [row('个税申报管理', '个税申报与汇算清缴', 'filings', FileTextIcon)] },
  {
    title: '特殊所得',
    rows: [
      row('劳务报酬', '劳务费个税代扣代缴', 'labor-fee', BriefcaseIcon),
      row('特许权使用费', '版权/专利收入计税', 'royalty-income', CopyrightIcon),
      row('股权激励', '股票期权/限制性股票', 'equity-incentive', TrendUpIcon),
      // Whoever works abroad is paid like the others.
      row('境外派遣', '外派人员个税处理', 'payroll', GlobeIcon),
      row('财产转让', '房产/股权转让所得', 'property-transfer', BuildingsIcon),
      row('离职补偿', '辞退福利与经济补偿', 'severance-payments', SignOutIcon),
      row('偶然所得', '中奖/受赠等偶然所得', 'incidental-income', TicketIcon),
    ],
  },
  {
    title: '社保公积金',
    rows: [
      row('社保缴纳', '养老保险费缴纳管理', 'pension-payments', ShieldCheckIcon),
      row('社保扣除', '个人社保费税前扣除', 'pension-deductions', UmbrellaIcon),
      row('优惠住房', '人才安居购房补贴', 'discount-housing', HouseIcon),
    ],
  },
]

const tiles = [
  { label: '发工资', line: '月度薪酬计算', tab: 'payroll', icon: HandCoinsIcon, isMain: true },
  { label: '报个税', line: '个税申报管理', tab: 'filings', icon: FileTextIcon, isMain: false },
] as const

const titleOf = (tab: string): string =>
  PayrollMenuCatalogue.flatMap(({ rows }) => rows).find(({ to }) => to === `/payroll?tab=${tab}`)?.label ??
  pageNameFor('/payroll')

export default function MobilePayroll() {
  const company = useWorkspace().currentWorkspace
  if (company && !JurisdictionConfig[jurisdictionOf(company)].supportsMainlandPayrollTax) return <PayrollPage />
  return (
    <MenuWithTools menu={<Menu />} titleOf={titleOf}>
      {() => <PayrollPage />}
    </MenuWithTools>
  )
}

const Menu = () => (
  <PhonePage>
    <div className="grid grid-cols-2 gap-2">
      {tiles.map(({ label, line, tab, icon: TileIcon, isMain }) => (
        <Link
          key={label}
          to={addressOf(tab)}
          className={cn(
            'focus-ring flex min-h-16 items-center gap-3 rounded-card border px-3 py-2',
            isMain ? 'border-transparent bg-button-primary text-button-primary-foreground' : 'bg-card',
          )}
        >
          <TileIcon aria-hidden className={cn('size-6 shrink-0', !isMain && 'text-primary')} />
          <span className="min-w-0">
            <span className="block font-medium text-base leading-6">{label}</span>
            <span className={cn('block truncate text-xs', !isMain && 'text-muted-foreground')}>{line}</span>
          </span>
        </Link>
      ))}
    </div>
    <MenuGroups groups={PayrollMenuCatalogue} />
  </PhonePage>
)
