/*
 * Lists the contracts with filters, figures and tools above them, and opens one beside the list,
 * to read or to edit. Search text, status and type become one filter, which feeds the list, the
 * counts and the export. Which contract is open stands in the address: a row rewrites the query,
 * and the sheet follows from it. The tab itself holds what the address doesn't say, namely the
 * dialog in use, the debt it is about, the contract to edit and the one to delete. Rows get
 * callbacks that set this state, and get none for what the person may not do.
 */
import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { FilesIcon } from '@phosphor-icons/react/Files'
import { UploadSimpleIcon } from '@phosphor-icons/react/UploadSimple'
import { useState } from 'react'
import { useSearchParams } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { withParameters } from '#client/core/with-parameters.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { DataTable } from '#client/ui/data-table.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { FilterBar, FilterChoice, FilterSearch } from '#client/ui/filter-bar.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { MoreBelow } from '#client/ui/more-below.tsx'
import { PageAction } from '#client/ui/page-action.tsx'
import { useHasCards } from '#client/ui/page-place.tsx'
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'
import { describeFailure, failureFrom } from '#domain/failures.ts'
import { type ContractCounts, contractsApi } from '#domain/legal/contracts/api.ts'
import {
  type ContractStatus,
  ContractStatusLabels,
  type ContractType,
  ContractTypeLabels,
} from '#domain/legal/contracts/catalogues.ts'
import type { ContractFilter } from '#domain/legal/contracts/inputs.ts'
import type { ContractRow } from '#domain/legal/contracts/records.ts'
import { optionsOf } from '#domain/options.ts'
import { ExpiringContractsBanner } from '../reminders/expiring-contracts-banner.tsx'
import { ContractCard, ContractRowActions, contractColumns } from './contract-row.tsx'
import { useContractCounts, useContracts, useExportContracts } from './contracts.ts'
import { DeleteContractDialog } from './delete-contract-dialog.tsx'
import { type Maker, Makers, NewContractMenu } from './new-contract-menu.tsx'

const ContractSheet = lazyPart(async () => (await import('./contract-sheet.tsx')).ContractSheet)

/**
 * `all` is no status or type of the domain, just the choice that leaves the filter out. The `as
 * const` keeps its literal type, so the options fit the state.
 */
const choices = <Value extends string>(all: string, labels: Readonly<Record<Value, string>>) => [
  { value: 'all' as const, label: all },
  ...optionsOf(labels),
]
const statuses = choices('全部状态', ContractStatusLabels)
const types = choices('全部类型', ContractTypeLabels)

/** The contracts of the company. What the address names stands open beside them, whatever the filters say. */
export function ContractLedgerTab() {
  const [parameters, setParameters] = useSearchParams()
  const { may, hasPermission } = usePermissions()
  const [search, setSearch] = useState('')
  const [status, setStatus] = useState<ContractStatus | 'all'>('all')
  const [type, setType] = useState<ContractType | 'all'>('all')
  const [maker, setMaker] = useState<Maker | null>(null)
  const [debt, setDebt] = useState<ContractRow | null>(null)
  const [editing, setEditing] = useState<string | null>(null)
  const [removing, setRemoving] = useState<Pick<ContractRow, 'id' | 'title'> | null>(null)

  const q = useDebouncedValue(search.trim())
  // Spreading `false` adds nothing, so an unused choice has no key at all. With status `active`,
  // type `all` and no text the filter is just `{ status: 'active' }`.
  const filter: ContractFilter = {
    ...(status !== 'all' && { status }),
    ...(type !== 'all' && { contract_type: type }),
    ...(q && { q }),
  }
  // Reads the raw text instead of `q`, so an empty list doesn't invite the first upload while
  // something stands in the search box.
  const isFiltered = search !== '' || status !== 'all' || type !== 'all'
  const list = useContracts(filter)
  const counts = useContractCounts(filter)

  // Links may use either spelling. `show` writes the first and removes the second, so a leftover
  // `contract_id` can't name a different contract afterwards.
  const openId = parameters.get('contractId') ?? parameters.get('contract_id')
  // A null takes the key out of the address. The obligation goes too, since it belonged to the
  // contract opened before. With `replace`, opening and closing contracts adds no entries to the
  // browser's history.
  const show = (id: string | null) =>
    setParameters(withParameters({ contractId: id, contract_id: null, obligationId: null }), { replace: true })
  const mayAdd = hasPermission('contracts:create') || hasPermission('contracts:import')
  const nextOf = (contract: ContractRow) => ({
    onEdit: may(contractsApi.change)
      ? () => {
          // The sheet is told to edit when the open id equals this one, so both have to be set.
          setEditing(contract.id)
          show(contract.id)
        }
      : undefined,
    onCollect: hasPermission('demand_letter:manage')
      ? () => {
          // Both changes land in one render, so the letter opens with its debt already known.
          setDebt(contract)
          setMaker('letter')
        }
      : undefined,
  })
  const actionsOf = (contract: ContractRow) => (
    <ContractRowActions
      contract={contract}
      {...nextOf(contract)}
      onOpen={() => show(contract.id)}
      onDelete={may(contractsApi.remove) ? () => setRemoving(contract) : undefined}
    />
  )
  // The failure takes the place of the table only while there are no rows; if a later read fails,
  // the rows at hand stay. The figures are stricter and turn to dashes on any error. `MoreBelow`
  // is remounted through its key when the number of rows or the reading state changes, and the
  // sheet when another contract is opened, so neither carries its own state over. After a deletion
  // the address is cleared only if the deleted contract is the one open.
  return (
    <div className="grid grid-cols-1 gap-3 max-md:gap-2.5">
      <FilterBar
        search={
          <FilterSearch
            maxLength={200}
            placeholder="搜索合同标题、编号或对方名称"
            value={search}
            onChange={setSearch}
          />
        }
        actions={<Tools filter={filter} isEmpty={!list.data?.length} onChoose={setMaker} />}
      >
        <FilterChoice label="状态" value={status} onChange={setStatus} options={statuses} />
        <FilterChoice label="类型" value={type} onChange={setType} options={types} />
      </FilterBar>
      <Card>
        <div className="flex min-h-table-bar flex-wrap items-center gap-x-5 gap-y-1 border-b px-table-cell-x py-1.5 text-xs">
          <ExpiringContractsBanner days={30} onViewAll={() => setStatus('active')} />
          <Counts counts={counts.error ? undefined : counts.data?.counts} />
        </div>
        {list.error && !list.data ? (
          <LoadFailure error={list.error} onRetry={() => void list.refetch()} />
        ) : (
          <DataTable
            label="合同"
            what="合同"
            list={list}
            columns={contractColumns}
            keyOf={({ id }) => id}
            onOpen={({ id }) => show(id)}
            actions={actionsOf}
            actionsWidth="w-22"
            cardHeight={78}
            card={(contract) => (
              <ContractCard contract={contract} onOpen={() => show(contract.id)} {...nextOf(contract)} />
            )}
            empty={
              isFiltered ? (
                '无匹配结果，试试调整筛选条件'
              ) : (
                <EmptyState
                  variant="bare"
                  icon={FilesIcon}
                  title="还没有合同记录"
                  description="上传合同，AI 自动提取关键信息和到期日"
                  action={mayAdd ? { label: '上传第一份合同', onClick: () => setMaker('contract') } : undefined}
                />
              )
            }
          />
        )}
        {list.hasMore && (
          <MoreBelow
            key={`${list.data?.length} ${list.isReading}`}
            what="合同"
            hasFailed={list.hasFailedBelow}
            onReach={list.loadMore}
          />
        )}
      </Card>
      {openId && (
        <ContractSheet
          key={openId}
          id={openId}
          obligationId={parameters.get('obligationId') ?? undefined}
          isEdited={openId === editing}
          onClose={() => {
            // Left in place, the mark would bring the contract up for editing the next time it is
            // merely viewed.
            setEditing(null)
            show(null)
          }}
          onDelete={setRemoving}
        />
      )}
      {removing && (
        <DeleteContractDialog
          contract={removing}
          onDeleted={() => removing.id === openId && show(null)}
          onClose={() => setRemoving(null)}
        />
      )}
      <Makers
        open={maker}
        debt={debt}
        onOpen={(next) => {
          // The debt belongs to the letter started from a row; what is opened from here on must
          // not inherit it.
          setMaker(next)
          setDebt(null)
        }}
        onFound={show}
      />
    </div>
  )
}

interface ToolsProps {
  filter: ContractFilter
  isEmpty: boolean
  onChoose: (maker: Maker) => void
}

/** On phones all of them are in one menu. */
function Tools({ filter, isEmpty, onChoose }: ToolsProps) {
  const { hasPermission } = usePermissions()
  const exporting = useExportContracts()
  const today = useToday()
  // Hands over the filter and not the loaded rows, so the export doesn't depend on how far the
  // list was scrolled.
  const exportAll = () => exporting.mutate({ filter, today })
  if (useHasCards()) return <NewContractMenu onChoose={onChoose} onExport={exportAll} />
  return (
    <>
      <PageAction
        icon={DownloadSimpleIcon}
        label="导出"
        variant="outline"
        disabled={isEmpty || exporting.isPending}
        onClick={exportAll}
      />
      {hasPermission('contracts:import') && (
        <PageAction icon={UploadSimpleIcon} label="批量上传" variant="outline" onClick={() => onChoose('batch')} />
      )}
      <NewContractMenu onChoose={onChoose} />
    </>
  )
}

/** Nobody should take a list that didn't come for an empty one. */
function LoadFailure({ error, onRetry }: { error: Error; onRetry: () => void }) {
  const { status } = failureFrom(error)
  const company = useWorkspace().currentWorkspace?.name ?? '未选择'
  // A refusal gets its own words, because the number of contracts is then unknown, not zero.
  // Elsewhere `||` lets an empty description fall back to the general sentence, which `??` would
  // not.
  const reason =
    status === 403 || status === 401
      ? `当前账号在这个工作区没有合同查看权限（${status}），或登录状态已失效。这不是「没有合同」——合同总数未知。`
      : describeFailure(error).text || '请求未能完成，未能确认是否已有合同记录。'
  return (
    <ErrorState
      variant="bare"
      title="合同列表加载失败"
      message={
        <>
          {reason}
          <br />
          当前工作区：{company}
        </>
      }
      onRetry={onRetry}
    />
  )
}

/**
 * Label, key in the counts, and colour when above zero. `satisfies` checks the keys against
 * `ContractCounts`, while `as const` keeps them exact enough to index with.
 */
const figures = [
  ['合同总数', 'total', ''],
  ['生效中', 'active', ''],
  ['即将到期', 'expiring', 'text-warning'],
  ['已到期', 'expired', 'text-destructive'],
] as const satisfies [string, keyof ContractCounts, string][]

/**
 * Unknown counts show dashes and no colour, whereas a known 0 is printed as 0. With `expiring: 1,
 * expired: 0` just the first of the two is coloured.
 */
const Counts = ({ counts }: { counts: ContractCounts | undefined }) => (
  <dl className="ml-auto flex gap-x-5 max-md:ml-0 max-md:w-full max-md:justify-between max-md:gap-x-2">
    {figures.map(([name, key, look]) => (
      <div key={key} className="flex gap-1.5">
        <dt className="text-muted-foreground">{name}</dt>
        <dd className={cn('font-semibold tabular-nums', counts && counts[key] > 0 && look)}>{counts?.[key] ?? '—'}</dd>
      </div>
    ))}
  </dl>
)
