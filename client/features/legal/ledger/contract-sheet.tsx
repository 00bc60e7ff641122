/*
 * Shows one contract in a sheet and lets it be edited in place. ContractSheet reads the contract
 * by id, and both the heading and the body draw on that one read. isEditing decides whether the
 * body is the facts with their tabs or the edit form, and it takes the buttons out of the heading
 * while the form is open. The form puts its own leave function into a ref that the sheet holds, so
 * closing the sheet goes through the form first. Deleting isn't carried out here: the contract is
 * handed to the owner through onDelete.
 */
import { DotsThreeIcon } from '@phosphor-icons/react/DotsThree'
import { useRef, useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import type { Leaving } from '#client/shell/tabs/leave-question.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from '#client/ui/dropdown-menu.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { Sheet, SheetContent, SheetTitle } from '#client/ui/sheet.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { contractsApi } from '#domain/legal/contracts/api.ts'
import { ContractEditLabels as labels } from '#domain/legal/contracts/edit.ts'
import type { ContractDetail } from '#domain/legal/contracts/records.ts'
import { DutyList } from '../duties/duty-list.tsx'
import { ContractRemindersPanel } from '../reminders/contract-reminders-panel.tsx'
import { ContractClauseComparison } from './clause-comparison.tsx'
import { amountOf, EndDay, EndHint, statusLabel, typeLabel } from './contract-row.tsx'
import { useContract } from './contracts.ts'
import { EditContractForm } from './edit-contract-form.tsx'
import { ContractFileSection } from './file-section.tsx'

interface ContractSheetProps {
  id: string
  /** The duty that the address names. */
  obligationId: string | undefined
  /** Opened to be changed. */
  isEdited: boolean
  onClose: () => void
  /**
   * Gets the whole contract as it was read, and only starts the deletion; asking and removing are
   * up to the owner.
   */
  onDelete: (contract: ContractDetail) => void
}

/** All that is known of one contract, and the work on it. */
export function ContractSheet({ id, obligationId, isEdited, onClose, onDelete }: ContractSheetProps) {
  const contract = useContract(id)
  // The prop gives only the first value. From then on the edit button, a finished save and the
  // form's cancel button change it, and a later change of isEdited has no effect while the sheet
  // stays mounted.
  const [isEditing, setEditing] = useState(isEdited)
  // Filled by EditContractForm while it is mounted, and null again once it is gone. A ref does, as
  // it is read only at the moment of closing and nothing has to be drawn anew when it changes.
  const leaving = useRef<Leaving['leave']>(null)
  // Undefined until the first answer is there. Until then the title reads 合同 and Head is left out,
  // so Head can count on a contract.
  const { data } = contract
  // Closing the sheet goes to the form's leave with onClose as what to do next. Where no form is
  // open, the stand-by function runs onClose at once. Calling onClose directly would pass over the
  // form and whatever has been typed into it. The form's own onClose is another one: it only turns
  // isEditing off, so that the sheet stays and shows the details again.
  return (
    <Sheet open onOpenChange={() => (leaving.current ?? ((go) => go()))(onClose)}>
      <SheetContent aria-describedby={undefined} className="gap-4 max-sm:w-full sm:max-w-3xl">
        <header className="grid gap-1">
          <div className="-mt-2 flex min-h-7 items-center gap-2 pr-7 text-muted-foreground text-xs max-md:-mt-4 max-md:pr-10">
            <span className="max-sm:hidden">合同详情</span>
            {data && <Head contract={data} isEditing={isEditing} onEdit={() => setEditing(true)} onDelete={onDelete} />}
          </div>
          <SheetTitle tabIndex={-1} data-autofocus className="truncate outline-none">
            {data?.title ?? '合同'}
          </SheetTitle>
        </header>
        <ListState list={contract} what="合同">
          {(found) =>
            isEditing ? (
              <EditContractForm contract={found} leaving={leaving} onClose={() => setEditing(false)} />
            ) : (
              <Details contract={found} obligationId={obligationId} />
            )
          }
        </ListState>
      </SheetContent>
    </Sheet>
  )
}

interface HeadProps {
  contract: ContractDetail
  isEditing: boolean
  onEdit: () => void
  onDelete: (contract: ContractDetail) => void
}

/**
 * Fills the line above the title. The number is left out where the contract has none, and the
 * actions are left out during editing, so neither a second edit nor a deletion can be started from
 * here over an open form.
 */
function Head({ contract, isEditing, onEdit, onDelete }: HeadProps) {
  // Changing and removing are asked for separately, so a person may see the edit button without
  // the menu, or the menu without the button.
  const { may } = usePermissions()
  const { contract_number: number, contract_type: type, status } = contract
  return (
    <>
      {number && <span className="truncate tabular-nums">{number}</span>}
      <ToneBadge className="max-sm:hidden">{typeLabel(type)}</ToneBadge>
      <StateBadge>{statusLabel(status)}</StateBadge>
      {!isEditing && (
        <span className="ml-auto flex items-center gap-1 text-foreground">
          {may(contractsApi.change) && (
            <Button type="button" variant="outline" size="sm" onClick={onEdit}>
              编辑
            </Button>
          )}
          {may(contractsApi.remove) && (
            <DropdownMenu>
              <DropdownMenuTrigger asChild>
                <Button type="button" variant="ghost" size="icon-sm" aria-label="更多操作">
                  <DotsThreeIcon aria-hidden weight="bold" />
                </Button>
              </DropdownMenuTrigger>
              <DropdownMenuContent align="end">
                <DropdownMenuItem className="text-destructive" onSelect={() => onDelete(contract)}>
                  删除
                </DropdownMenuItem>
              </DropdownMenuContent>
            </DropdownMenu>
          )}
        </span>
      )}
    </>
  )
}

/**
 * Each value must have a TabsContent of the same value in Details, which also names 'duties' as
 * the tab to start with. The order here is the order on the screen.
 */
const tabs = [
  { value: 'duties', label: '履约与证据' },
  { value: 'files', label: '文件' },
  { value: 'reminders', label: '到期提醒' },
  { value: 'comparison', label: '条款差异比对' },
]

/**
 * Facts that many contracts lack, such as the contact or the remark, appear only where they are
 * filled in, while parties, amount and dates keep their place even when empty. The reminder days
 * are joined in the order they come: [30, 7] reads 提前 30 天、提前 7 天, and an empty list drops the
 * whole entry.
 */
function Details({ contract, obligationId }: { contract: ContractDetail; obligationId: string | undefined }) {
  // The duties come along with the contract, so their tab needs no read in this component. With
  // none of them a hint takes the place of DutyList, and obligationId then goes unused.
  const { id, title, obligations } = contract
  return (
    <>
      <dl className="grid grid-cols-4 gap-x-4 gap-y-3 border-y py-3 max-sm:grid-cols-2">
        <div className="col-span-2">
          <Fact name="甲方">{contract.party_a}</Fact>
        </div>
        <div className="col-span-2">
          <Fact name="乙方">{contract.party_b}</Fact>
        </div>
        {contract.counterparty_credit_code && (
          <div className="col-span-2">
            <Fact name={labels.counterparty_credit_code} isCode>
              {contract.counterparty_credit_code}
            </Fact>
          </div>
        )}
        {contract.counterparty_contact && (
          <Fact name={labels.counterparty_contact}>{contract.counterparty_contact}</Fact>
        )}
        {contract.counterparty_phone && <Fact name={labels.counterparty_phone}>{contract.counterparty_phone}</Fact>}
        {contract.contract_subject && (
          <Fact name={labels.contract_subject} isWide>
            {contract.contract_subject}
          </Fact>
        )}
        <Fact name="金额">
          <span className="font-semibold tabular-nums">{amountOf(contract)}</span>
        </Fact>
        <Fact name="签署日期">{contract.signed_date}</Fact>
        <Fact name="生效日期">{contract.effective_date}</Fact>
        <Fact name="到期日期">
          <EndDay contract={contract} /> <EndHint contract={contract} />
        </Fact>
        {contract.auto_renewal && (
          <div className="col-span-2">
            <Fact name={labels.auto_renewal}>{`提前 ${contract.renewal_notice_days} 天提醒`}</Fact>
          </div>
        )}
        {contract.alert_days.length > 0 && (
          <div className="col-span-2">
            <Fact name="提醒设置">{contract.alert_days.map((days) => `提前 ${days} 天`).join('、')}</Fact>
          </div>
        )}
        {contract.remark && (
          <div className="col-span-2">
            <Fact name="备注">{contract.remark}</Fact>
          </div>
        )}
      </dl>
      <Tabs defaultValue="duties">
        <TabsList aria-label="合同内容">
          {tabs.map(({ value, label }) => (
            <TabsTrigger key={value} value={value}>
              {label}
            </TabsTrigger>
          ))}
        </TabsList>
        <TabsContent value="duties" className="grid gap-2">
          {obligations.length > 0 ? (
            <>
              <p className="text-muted-foreground text-xs">确认分配或撤销后，由服务端统一重算履约完成度与风险。</p>
              <DutyList contractId={id} obligations={obligations} markedId={obligationId} />
            </>
          ) : (
            <p className="text-muted-foreground text-sm">
              该合同暂无可核销义务。请在合同台账中补充收付款节点后再关联证据。
            </p>
          )}
        </TabsContent>
        <TabsContent value="files">
          <ContractFileSection contract={contract} />
        </TabsContent>
        <TabsContent value="reminders">
          <ContractRemindersPanel contractId={id} contractTitle={title} />
        </TabsContent>
        <TabsContent value="comparison">
          <ContractClauseComparison contractId={id} />
        </TabsContent>
      </Tabs>
    </>
  )
}
