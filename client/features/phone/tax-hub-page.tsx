/*
 * Shows one fixed group of four links, to tax, legal, payroll and expense claims, as a page of the
 * phone.
 */
import { PercentIcon } from '@phosphor-icons/react/Percent'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { UsersThreeIcon } from '@phosphor-icons/react/UsersThree'
import { WalletIcon } from '@phosphor-icons/react/Wallet'
import { type MenuGroup, MenuGroups } from '#client/shell/phone/menu-groups.tsx'
import { PhonePage } from '#client/shell/phone/phone-page.tsx'

/**
 * Built once outside the component, so each render passes the same array. Labels and lines are
 * written out here and do not follow the workspace.
 */
const groups: readonly MenuGroup[] = [
  {
    title: '财税工具',
    rows: [
      { label: '税务中心', line: '税金计算、税务申报', to: '/tax', icon: PercentIcon },
      { label: '法律事务', line: '合同审查、法律咨询', to: '/legal', icon: ScalesIcon },
      { label: '薪酬个税', line: '工资计算、个税申报', to: '/payroll', icon: UsersThreeIcon },
      { label: '费控报销', line: '费用申请、报销审批', to: '/expense-claims', icon: WalletIcon },
    ],
  },
]

export default function MobileTaxHub() {
  return (
    <PhonePage>
      <MenuGroups groups={groups} />
    </PhonePage>
  )
}
