import { ListChecksIcon } from '@phosphor-icons/react/ListChecks'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { useState } from 'react'
import { z } from 'zod'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { BatchSelectionBar, useBatchSelection } from '#client/ui/batch-selection.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar, TableBar } from '#client/ui/card.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { type Column, DataTable, figureColumn } from '#client/ui/data-table.tsx'
import { DateRangeFilter } from '#client/ui/date-range-preset-select.tsx'
import { exportAct } from '#client/ui/file-acts.ts'
import { FilterBar, FilterChoice, FilterSearch } from '#client/ui/filter-bar.tsx'
import { AmountField, ChoiceField, DayField, LongTextField, SwitchField, TextField } from '#client/ui/form-fields.tsx'
import { PageActions } from '#client/ui/page-actions.tsx'
import { RowActs } from '#client/ui/row-acts.tsx'
import { ShareBar } from '#client/ui/share-bar.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { isDay } from '#domain/dates.ts'
import { parseAmount } from '#domain/money.ts'
import { Section } from './section.tsx'

interface Asset {
  id: string
  name: string
  kind: string
  count: number
  bought: string
  cost: string
  worth: string
  isInUse: boolean
}

const kinds = ['电子设备', '办公家具', '运输工具'].map((kind) => ({ value: kind, label: kind }))

const assets: Asset[] = Array.from({ length: 8 }, (_, index) => ({
  id: `GZ-${String(index + 1).padStart(3, '0')}`,
  name: ['笔记本电脑', '会议桌', '货车', '打印机'][index % 4] ?? '',
  kind: kinds[index % 3]?.value ?? '',
  count: 480 * (index + 1),
  bought: `2025-0${index + 1}-15`,
  cost: `${12_800 * (index + 1)}.00`,
  worth: index === 3 ? '0.00' : `${9_600 * (index + 1) - 1280}.50`,
  isInUse: index !== 3,
}))

const columns: Column<Asset>[] = [
  { title: '资产编号', value: ({ id }) => id },
  { title: '名称', value: ({ name }) => name, below: ({ kind }) => kind },
  figureColumn({ title: '数量', value: ({ count }) => count }),
  { title: '购入日期', value: ({ bought }) => bought, isWideOnly: true },
  { title: '原值', value: ({ cost }) => cost, isAmount: true, hasTotal: true },
  {
    title: '净值',
    value: ({ worth }) => worth,
    isAmount: true,
    isBlankAtZero: true,
    side: ({ worth }) => (worth === '0.00' ? '平' : '借'),
    hasTotal: true,
  },
  {
    title: '对比',
    value: () => '',
    show: ({ cost }) => <ShareBar share={Number(cost) / 102_400} className="w-24" />,
    isWideOnly: true,
  },
  {
    title: '状态',
    value: ({ isInUse }) => (isInUse ? '在用' : '已处置'),
    show: ({ isInUse }) => (isInUse ? '在用' : <ToneBadge tone="warning">已处置</ToneBadge>),
    isQuiet: true,
  },
]

const states = [
  { value: 'rows', label: '有数据' },
  { value: 'loading', label: '加载中' },
  { value: 'empty', label: '空' },
  { value: 'failed', label: '失败' },
  { value: 'forbidden', label: '无权限' },
] as const
type State = (typeof states)[number]['value']

function listIn(state: State, rows: Asset[]) {
  const refetch = () => undefined
  if (state === 'failed') return { data: undefined, error: new TypeError('Failed to fetch'), refetch }
  if (state === 'forbidden') return { data: undefined, error: Object.assign(new Error(), { status: 403 }), refetch }
  if (state === 'loading') return { data: undefined, error: null, refetch }
  return { data: state === 'empty' ? [] : rows, error: null, refetch }
}

/** A page as most are: filters, a list with its states, a form and a question. */
export function ListPage() {
  const [rows, setRows] = useState(assets)
  const [search, setSearch] = useState('')
  const [range, setRange] = useState({ startDate: '2025-01-01', endDate: '2025-12-31' })
  const [state, setState] = useState<State>('rows')
  const [isAdding, setAdding] = useState(false)
  const [removing, setRemoving] = useState<Asset | null>(null)
  const found = rows.filter(({ id, name }) => (id + name).includes(search))
  const selection = useBatchSelection(found)
  return (
    <Section title="列表页">
      <div className="grid min-w-0 gap-3">
        <FilterBar
          search={<FilterSearch placeholder="搜索编号/名称" value={search} onChange={setSearch} />}
          actions={
            <PageActions
              actions={[{ label: '盘点', icon: ListChecksIcon, run: () => toast('已开始盘点') }]}
              rare={[exportAct(() => toast('已导出'))]}
              main={{ label: '新建资产', icon: PlusIcon, run: () => setAdding(true) }}
            />
          }
        >
          <DateRangeFilter value={range} today="2025-12-31" onChange={setRange} />
          <FilterChoice label="列表状态" value={state} options={states} onChange={setState} />
        </FilterBar>
        <Card>
          <CardBar
            title="固定资产"
            note={`${range.startDate} 至 ${range.endDate}`}
            facts={[
              { name: '在用', value: rows.filter(({ isInUse }) => isInUse).length },
              { name: '已处置', value: rows.filter(({ isInUse }) => !isInUse).length, isOpen: true },
            ]}
          />
          <TableBar>
            <BatchSelectionBar selection={selection}>
              <Button type="button" variant="outline" onClick={() => toast('已导出')}>
                导出所选
              </Button>
            </BatchSelectionBar>
          </TableBar>
          <DataTable
            label="固定资产"
            what="固定资产"
            list={listIn(state, found)}
            columns={columns}
            currency="CNY"
            keyOf={({ id }) => id}
            selection={{ rows: selection, labelOf: ({ id }) => `勾选 ${id}` }}
            onOpen={({ name }) => toast(name)}
            empty={{ title: '还没有固定资产', action: { label: '新建资产', onClick: () => setAdding(true) } }}
            actions={(asset) => (
              <RowActs
                of={asset.id}
                next={asset.isInUse && { label: '盘点', run: () => toast(`${asset.name}已盘点`) }}
                others={[{ label: '删除', isRemoval: true, run: () => setRemoving(asset) }]}
              />
            )}
          />
        </Card>
      </div>
      {isAdding && <AssetForm onSave={(asset) => setRows([asset, ...rows])} onClose={() => setAdding(false)} />}
      {removing && (
        <ConfirmDialog
          title="删除资产？"
          action="删除"
          onConfirm={() => setRows(rows.filter((row) => row !== removing))}
          onClose={() => setRemoving(null)}
        >
          {removing.id} {removing.name} 的折旧记录也会删除。
        </ConfirmDialog>
      )}
    </Section>
  )
}

const NewAsset = z.object({
  name: z.string().trim().min(1, '请填写名称'),
  kind: z.string().min(1, '请选择类别'),
  bought: z.string().refine(isDay, '请选择有效的日期'),
  cost: z.string().refine((text) => (parseAmount(text) ?? 0n) > 0n, '请填写原值'),
  isInUse: z.boolean(),
  note: z.string(),
})

function AssetForm({ onSave, onClose }: { onSave: (asset: Asset) => void; onClose: () => void }) {
  return (
    <FormDialog
      title="新建资产"
      description="购入当月入账，次月起计提折旧。"
      schema={NewAsset}
      start={{ name: '', kind: '', bought: '2025-12-31', cost: '', isInUse: true, note: '' }}
      save={async (asset) => onSave({ count: 1, ...asset, id: `GZ-${Date.now() % 1000}`, worth: asset.cost })}
      action="保存资产"
      onClose={onClose}
    >
      {({ control }) => (
        <>
          <TextField control={control} name="name" label="名称" isRequired />
          <ChoiceField control={control} name="kind" label="类别" isRequired options={kinds} />
          <DayField control={control} name="bought" label="购入日期" isRequired />
          <AmountField control={control} name="cost" label="原值" isRequired hint="不含可抵扣的进项税额" />
          <LongTextField control={control} name="note" label="备注（可选）" className="col-span-full" />
          <SwitchField
            control={control}
            name="isInUse"
            label="已投入使用"
            hint="未投入使用的资产暂不计提折旧"
            className="col-span-full"
          />
        </>
      )}
    </FormDialog>
  )
}
