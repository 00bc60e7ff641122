import { BankIcon } from '@phosphor-icons/react/Bank'
import { InvoiceIcon } from '@phosphor-icons/react/Invoice'
import { NotePencilIcon } from '@phosphor-icons/react/NotePencil'
import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import { type MenuGroup, MenuGroups } from '#client/shell/phone/menu-groups.tsx'
import { PhonePage } from '#client/shell/phone/phone-page.tsx'

const groups: readonly MenuGroup[] = [
  {
    title: '记账工具',
    rows: [
      { label: '人工记账', line: '手工录入会计凭证', to: '/journal-entries/new', icon: NotePencilIcon },
      { label: '凭证管理', line: '查看和管理记账凭证', to: '/journal-entries', icon: ReceiptIcon },
      { label: '发票台账', line: '发票开具、管理、统计', to: '/invoices', icon: InvoiceIcon },
      { label: '银行对账', line: '银行流水匹配与对账', to: '/reconciliation', icon: BankIcon },
    ],
  },
]

export default function MobileBookkeepingHub() {
  return (
    <PhonePage>
      <MenuGroups groups={groups} />
    </PhonePage>
  )
}
