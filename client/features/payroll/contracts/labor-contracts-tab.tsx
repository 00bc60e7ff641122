/*
 * Shows the company's labour contracts as a table or as cards, and opens the sheet and dialogs
 * that act on them. The search runs in the browser over the loaded list, and its result feeds both
 * the table and the counts below it. State in the tab decides which overlay is mounted: the viewed
 * contract, the one to be removed, or the wizard for a new one. Rows hand a contract up for
 * viewing and removal, while an export starts in the row itself.
 */
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { newestOf } from '#client/shell/newest-of.ts'
import { Card, CardBar } from '#client/ui/card.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { FilterSearch } from '#client/ui/filter-bar.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { PageAction } from '#client/ui/page-action.tsx'
import { RowActs } from '#client/ui/row-acts.tsx'
import { Sheet, SheetContent, SheetHeader, SheetTitle } from '#client/ui/sheet.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { formatFigure } from '#domain/money.ts'
import { labelOf } from '#domain/options.ts'
import { type LaborContract, type LaborContractStatus, laborContractsApi } from '#domain/payroll/contracts/api.ts'
import { LaborContractTypeLabels } from '#domain/payroll/contracts/types.ts'
import { PersonCard } from '../person-card.tsx'
import { contractsWith, useDeleteLaborContract, useExportLaborContract, useLaborContracts } from './labor-contracts.ts'

/**
 * The import sits inside the function, so the wizard's module is fetched only when lazyPart calls
 * for it and not together with this tab.
 */
const LaborContractWizard = lazyPart(async () => (await import('./labor-contract-wizard.tsx')).LaborContractWizard)

/**
 * The Record type demands a text for each status, so a new status fails the type check until it is
 * named here. The order of the keys is the order in which Counts lists them.
 */
const states: Readonly<Record<LaborContractStatus, string>> = {
  active: '有效',
  expired: '已过期',
  terminated: '已终止',
}

const typeOf = ({ contract_type }: LaborContract) => labelOf(LaborContractTypeLabels, contract_type)
/**
 * A contract without an end date reads 无固定期限. Table, card, sheet and the question before a removal
 * share this wording.
 */
const endOf = ({ end_date }: LaborContract) => end_date ?? '无固定期限'

/**
 * Needs only the status; callers spread a whole contract into it and the rest is ignored.
 */
const Status = ({ status }: Pick<LaborContract, 'status'>) => <StateBadge>{states[status]}</StateBadge>

/**
 * The pay is left out when missing or empty, the term is not: a start on 2026-01-01 without an end
 * gives 2026-01-01 至 无固定期限. `as const` keeps each entry a pair of name and value rather than a
 * loose array.
 */
const factsOf = (contract: LaborContract) => [
  ...(contract.monthly_salary ? [['月薪', formatFigure(contract.monthly_salary)] as const] : []),
  ['期限', `${contract.start_date} 至 ${endOf(contract)}`] as const,
]

/**
 * `value` gives a cell as text and `show`, where there is one, as markup. Both must tell the same,
 * so change them together.
 */
const columns: Column<LaborContract>[] = [
  { title: '员工姓名', value: ({ employee_name }) => employee_name, width: 'w-28' },
  {
    title: '身份证号',
    // A dash stands for a number that isn't given. The search doesn't see this dash, since it
    // reads the record and not the cell.
    value: ({ id_card_no }) => id_card_no ?? '—',
    show: ({ id_card_no }) => <span className="font-mono text-xs">{id_card_no ?? '—'}</span>,
    width: 'w-44',
    isWideOnly: true,
  },
  { title: '合同类型', value: typeOf, isWideOnly: true },
  { title: '职位', value: ({ position }) => position },
  { title: '月薪（元）', value: ({ monthly_salary }) => monthly_salary ?? '', isAmount: true, width: 'w-26' },
  { title: '起始日期', value: ({ start_date }) => start_date, width: 'w-28' },
  { title: '终止日期', value: endOf, width: 'w-28' },
  {
    title: '状态',
    // The label and not the raw status, so the text agrees with the badge.
    value: ({ status }) => states[status],
    show: (contract) => <Status {...contract} />,
    width: 'w-20',
  },
]

/** The labour contracts of the company, with what each says of pay and days. */
export default function LaborContractsTab() {
  const list = useLaborContracts()
  const [search, setSearch] = useState('')
  // The contract as it was when opened. It passes through newestOf with the loaded items before
  // Details shows it.
  const [viewed, setViewed] = useState<LaborContract | null>(null)
  // Doubles as the switch of the question before a removal. Its id goes into the request and its
  // name and days into the text, so it has to stay set while the question is open.
  const [removing, setRemoving] = useState<LaborContract | null>(null)
  // The wizard is mounted only while this is true, so each opening starts with an empty form and a
  // new draft id.
  const [isDrawing, setDrawing] = useState(false)
  const { may } = usePermissions()
  const removal = useDeleteLaborContract()
  // Undefined until the list has loaded, which also keeps the counts away. An empty search keeps
  // every contract, since any name includes ''.
  const found = list.data && contractsWith(search, list.data.items)
  // DataTable gets the list's own state with only the data exchanged for what was found, so
  // loading and failure still reach it. The text for an empty table depends on the search: a
  // search without a match reads differently from a company without contracts.
  return (
    <Card>
      <CardBar title="劳动合同管理" className="max-md:py-2.5 max-md:*:w-full">
        <FilterSearch
          className="md:w-80"
          placeholder="搜索员工姓名、身份证号或职位..."
          value={search}
          onChange={setSearch}
        />
        {may(laborContractsApi.generate) && (
          <PageAction icon={PlusIcon} label="新建劳动合同" onClick={() => setDrawing(true)} />
        )}
      </CardBar>
      <DataTable
        label="劳动合同"
        what="劳动合同"
        list={{ ...list, data: found }}
        columns={columns}
        keyOf={({ id }) => id}
        onOpen={setViewed}
        actions={(contract) => <RowActions contract={contract} onView={setViewed} onRemove={setRemoving} />}
        actionsWidth="w-12"
        card={(contract) => (
          <PersonCard
            name={contract.employee_name}
            state={<Status {...contract} />}
            about={[contract.position, typeOf(contract)].filter(Boolean).join(' · ')}
            facts={factsOf(contract)}
            onOpen={() => setViewed(contract)}
          >
            <RowActions contract={contract} onView={setViewed} onRemove={setRemoving} />
          </PersonCard>
        )}
        cardHeight={90}
        empty={search ? '未找到匹配的劳动合同' : '暂无劳动合同记录'}
      />
      {found && <Counts contracts={found} />}
      {viewed && <Details contract={newestOf(list.data?.items, viewed)} onClose={() => setViewed(null)} />}
      {isDrawing && <LaborContractWizard onClose={() => setDrawing(false)} />}
      {removing && (
        <ConfirmDialog
          title="删除劳动合同？"
          action="删除"
          onConfirm={() => removal.mutateAsync({ params: { id: removing.id } })}
          onClose={() => setRemoving(null)}
        >
          <p>确定要删除这份劳动合同吗？</p>
          <p>
            {removing.employee_name}，{removing.start_date} 至 {endOf(removing)}
          </p>
        </ConfirmDialog>
      )}
    </Card>
  )
}

interface RowActionsProps {
  contract: LaborContract
  /**
   * This and onRemove only set state in the tab; nothing is deleted before the user confirms.
   */
  onView: (contract: LaborContract) => void
  onRemove: (contract: LaborContract) => void
}

/**
 * Viewing is offered in each row, exporting only where the record carries a monthly_salary, and
 * deleting only with the permission of the remove endpoint. An entry whose condition fails stays
 * in the list as false, so RowActs has to skip it.
 */
function RowActions({ contract, onView, onRemove }: RowActionsProps) {
  const { may } = usePermissions()
  const exporting = useExportLaborContract()
  return (
    <RowActs
      of={`${contract.employee_name}的合同`}
      others={[
        { label: '查看', run: () => onView(contract) },
        contract.monthly_salary !== undefined && {
          label: '导出',
          isDisabled: exporting.isPending,
          // The hook wants the whole contract, since it takes the id from it for both the request
          // and the record it names.
          run: () => exporting.mutate(contract),
        },
        may(laborContractsApi.remove) && { label: '删除', isRemoval: true, run: () => onRemove(contract) },
      ]}
    />
  )
}

/**
 * Counts what was found and not the whole list. It goes through `states` rather than the
 * contracts, so a status that none of them has still appears with 0.
 */
function Counts({ contracts }: { contracts: readonly LaborContract[] }) {
  // Takes a plain string because Object.entries loses the literal type of the keys.
  const count = (status: string) => contracts.filter((contract) => contract.status === status).length
  return (
    <p className="flex flex-wrap gap-x-4 gap-y-1 border-t px-table-cell-x py-2 text-muted-foreground text-xs tabular-nums">
      <span>共 {contracts.length} 份劳动合同</span>
      {Object.entries(states).map(([status, label]) => (
        <span key={status}>
          {label}：{count(status)}
        </span>
      ))}
    </p>
  )
}

/**
 * Mounted only while a contract is viewed, hence the constant `open`; closing clears the state in
 * the tab, which unmounts the sheet.
 */
const Details = ({ contract, onClose }: { contract: LaborContract; onClose: () => void }) => (
  <Sheet open onOpenChange={onClose}>
    <SheetContent aria-describedby={undefined} className="max-sm:w-full">
      <SheetHeader>
        <SheetTitle>劳动合同详情</SheetTitle>
      </SheetHeader>
      <dl className="grid grid-cols-2 gap-4">
        <Fact name="员工姓名">{contract.employee_name}</Fact>
        <Fact name="身份证号" isCode>
          {contract.id_card_no}
        </Fact>
        <Fact name="合同类型">{typeOf(contract)}</Fact>
        <Fact name="职位">{contract.position}</Fact>
        {contract.monthly_salary && <Fact name="月薪">{formatFigure(contract.monthly_salary)} 元</Fact>}
        <Fact name="状态">
          <Status {...contract} />
        </Fact>
        <Fact name="起始日期">{contract.start_date}</Fact>
        <Fact name="终止日期">{endOf(contract)}</Fact>
      </dl>
    </SheetContent>
  </Sheet>
)
