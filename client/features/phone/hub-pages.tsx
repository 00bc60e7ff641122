/*
 * Gives the phone two menu pages, each with one group of links to the bookkeeping or the tax
 * tools. The bookkeeping rows are built once when the module loads, while the tax rows are built
 * on each render because one of them depends on the jurisdiction of the current workspace. Both
 * groups go through Hub, which puts them on a phone page.
 */
import { BankIcon } from '@phosphor-icons/react/Bank'
import { InvoiceIcon } from '@phosphor-icons/react/Invoice'
import { NotePencilIcon } from '@phosphor-icons/react/NotePencil'
import { PercentIcon } from '@phosphor-icons/react/Percent'
import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { UsersThreeIcon } from '@phosphor-icons/react/UsersThree'
import { WalletIcon } from '@phosphor-icons/react/Wallet'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { type MenuGroup, MenuGroups, pageRow } from '#client/shell/phone/menu-groups.tsx'
import { PhonePage } from '#client/shell/phone/phone-page.tsx'
import { type JurisdictionCode, jurisdictionOf } from '#domain/jurisdictions/index.ts'
import { headerFor } from '#domain/pages.ts'

const BookkeepingHubItems: MenuGroup = {
  title: '记账工具',
  rows: [
    pageRow('/journal-entries/new', NotePencilIcon, '手工录入会计凭证'),
    pageRow('/journal-entries', ReceiptIcon, '查看和管理记账凭证'),
    pageRow('/invoices', InvoiceIcon, '发票开具、管理、统计'),
    pageRow('/reconciliation', BankIcon, '银行流水匹配与对账'),
  ],
}

/**
 * Only the line under /tax varies: 'CN' gets the text written here, any other code the description
 * that headerFor gives for it.
 */
const taxHubItems = (jurisdiction: JurisdictionCode): MenuGroup => ({
  title: '财税工具',
  rows: [
    pageRow(
      '/tax',
      PercentIcon,
      jurisdiction === 'CN' ? '税金计算、税务申报' : headerFor('/tax', jurisdiction).description,
    ),
    pageRow('/legal', ScalesIcon, '合同审查、法律咨询'),
    pageRow('/payroll', UsersThreeIcon, '工资计算、个税申报'),
    pageRow('/expense-claims', WalletIcon, '费用申请、报销审批'),
  ],
})

const Hub = ({ group }: { group: MenuGroup }) => (
  <PhonePage>
    <MenuGroups groups={[group]} />
  </PhonePage>
)

export const MobileBookkeepingHub = () => <Hub group={BookkeepingHubItems} />

/**
 * Without a current workspace an empty object goes in, which leaves the choice of jurisdiction to
 * jurisdictionOf.
 */
export const MobileTaxHub = () => <Hub group={taxHubItems(jurisdictionOf(useWorkspace().currentWorkspace ?? {}))} />
