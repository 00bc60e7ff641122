import { BankIcon } from '@phosphor-icons/react/Bank'
import { InvoiceIcon } from '@phosphor-icons/react/Invoice'
import { NotePencilIcon } from '@phosphor-icons/react/NotePencil'
import { PercentIcon } from '@phosphor-icons/react/Percent'
import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { UsersThreeIcon } from '@phosphor-icons/react/UsersThree'
import { WalletIcon } from '@phosphor-icons/react/Wallet'
import { type MenuGroup, MenuGroups } from '#client/shell/phone/menu-groups.tsx'
import { PhonePage } from '#client/shell/phone/phone-page.tsx'

const BookkeepingHubItems: MenuGroup = {
  title: '记账工具',
  rows: [
    { label: '人工记账', line: '手工录入会计凭证', to: '/journal-entries/new', icon: NotePencilIcon },
    { label: '凭证管理', line: '查看和管理记账凭证', to: '/journal-entries', icon: ReceiptIcon },
    { label: '发票台账', line: '发票开具、管理、统计', to: '/invoices', icon: InvoiceIcon },
    { label: '银行对账', line: '银行流水匹配与对账', to: '/reconciliation', icon: BankIcon },
  ],
}

const TaxHubItems: MenuGroup = {
  title: '财税工具',
  rows: [
    { label: '税务中心', line: '税金计算、税务申报', to: '/tax', icon: PercentIcon },
    { label: '法律事务', line: '合同审查、法律咨询', to: '/legal', icon: ScalesIcon },
    { label: '薪酬个税', line: '工资计算、个税申报', to: '/payroll', icon: UsersThreeIcon },
    { label: '费控报销', line: '费用申请、报销审批', to: '/expense-claims', icon: WalletIcon },
  ],
}

const hub = (group: MenuGroup) => () => (
  <PhonePage>
    <MenuGroups groups={[group]} />
  </PhonePage>
)

export const MobileBookkeepingHub = hub(BookkeepingHubItems)
export const MobileTaxHub = hub(TaxHubItems)
