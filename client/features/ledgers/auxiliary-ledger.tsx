import { useState } from 'react'
import { forgetPrevious } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { useLastChoice } from '#client/core/workspace/last-choice.ts'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { type Column, DataTable, figureColumn, recordsOf } from '#client/ui/data-table.tsx'
import { ListState, listed } from '#client/ui/list-state.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { type Dimension, Dimensions, dimensionsApi } from '#domain/dimensions/api.ts'
import {
  type AuxiliaryAccount,
  type AuxiliaryAccountPreset,
  type AuxiliaryLedgerResult,
  type AuxiliarySum,
  auxiliaryAccountPresets,
  auxiliaryApi,
} from '#domain/ledgers/auxiliary.ts'
import { formatAmount } from '#domain/money.ts'
import { ExportMenu } from './export-menu.tsx'
import { LedgerLines, type LedgerPart, ledgerRecords } from './ledger-lines.tsx'
import { Problem, periodOf, procedureDaysOf, type ReportProps } from './report-parts.tsx'

const accounts = auxiliaryAccountPresets.map(({ code, name }) => ({ value: code, label: `${code} - ${name}` }))
const noData = '所选期间内无数据'
const words = { debit: '借方金额', credit: '贷方金额', balance: '余额' }
const all = 'all'

const listOf = {
  department: dimensionsApi.departments,
  project: dimensionsApi.projects,
  partner: dimensionsApi.partners,
}
const familyOf = { department: 'departments', project: 'projects', partner: 'partners' }

/** Those that can still be chosen; projects are listed whether or not they go on. */
function useItems(dimension: Dimension) {
  const query = dimension === 'project' ? {} : { is_active: 'true' as const }
  return useRead(familyOf[dimension], listOf[dimension], { query }, forgetPrevious).data ?? []
}

const amount = { isAmount: true, width: 'w-44 @max-5xl:w-36' }

const columnsOf = (label: string): Column<AuxiliarySum>[] => [
  { title: label, value: (item) => item.auxiliary_name },
  { title: '借方金额', value: (item) => item.total_debit, isBlankAtZero: true, hasTotal: true, ...amount },
  { title: '贷方金额', value: (item) => item.total_credit, isBlankAtZero: true, hasTotal: true, ...amount },
  { title: '净额', value: (item) => item.total_net, hasTotal: true, ...amount },
  figureColumn({ title: '交易笔数', value: (item) => item.transaction_count, isQuiet: true, width: 'w-24' }),
]

/** An account by department, project or partner: what each moved, and the lines behind it. */
export function AuxiliaryLedger({ days, onOpenEntry }: ReportProps) {
  const [code, setCode] = useLastChoice<AuxiliaryAccount>(
    'auxiliary-ledger',
    auxiliaryAccountPresets.map(({ code }) => code),
    auxiliaryAccountPresets[0].code,
  )
  const [wanted, setWanted] = useState<Dimension>('department')
  const [chosen, setChosen] = useState({ dimension: wanted, id: all })
  const [view, setView] = useState('summary')
  const preset: AuxiliaryAccountPreset =
    auxiliaryAccountPresets.find((account) => account.code === code) ?? auxiliaryAccountPresets[0]
  // An account that isn't told apart in the wanted way is shown in its own.
  const dimension = preset.types.includes(wanted) ? wanted : preset.types[0]
  const itemId = chosen.dimension === dimension ? chosen.id : all
  const items = useItems(dimension)
  const label = Dimensions.find(({ value }) => value === dimension)?.label ?? ''
  const item = items.find(({ id }) => id === itemId)

  const asked = { p_account_code: code, p_auxiliary_type: dimension, ...procedureDaysOf(days) }
  const summary = useRead('auxiliary-summary', auxiliaryApi.summary, { body: asked }, forgetPrevious)
  const body = { ...asked, p_auxiliary_id: itemId === all ? null : itemId }
  const ledger = useRead('auxiliary-ledger', auxiliaryApi.ledger, { body }, forgetPrevious)
  const name = `${preset.name} · ${label}${item ? ` · ${item.name}` : ''}`
  const rows =
    view === 'summary'
      ? recordsOf(summary.data?.success ? summary.data.items : [], columnsOf(label))
      : ledger.data?.success && ledger.data.data.length > 0
        ? [...ledgerRecords(partOf(ledger.data), words), totalsOf(ledger.data)]
        : []
  return (
    <Tabs value={view} onValueChange={setView}>
      <Card>
        <CardBar title="辅助核算账簿" note={<span title={name}>{periodOf(days)}</span>}>
          <TabsList aria-label="辅助核算">
            <TabsTrigger value="summary">汇总</TabsTrigger>
            <TabsTrigger value="detail">明细</TabsTrigger>
          </TabsList>
          <Choice label="会计科目" className="w-44" value={code} options={accounts} onChange={setCode} />
          <Choice
            label="辅助核算类型"
            className="w-29"
            value={dimension}
            options={Dimensions.filter(({ value }) => preset.types.includes(value))}
            onChange={setWanted}
          />
          {items.length > 0 && (
            <Choice
              label={`${label}（可选）`}
              className="w-44"
              value={itemId}
              options={[
                { value: all, label: `全部${label}` },
                ...items.map(({ id, code, name }) => ({ value: id, label: `${code} - ${name}` })),
              ]}
              onChange={(id) => {
                setChosen({ dimension, id })
                if (id !== all) setView('detail')
              }}
            />
          )}
          <ExportMenu name={`辅助核算账 ${name}`} period={periodOf(days)} rows={rows} />
        </CardBar>
        <TabsContent value="summary" className="mt-0">
          <ListState list={summary} what="辅助核算汇总">
            {(sums) => (sums.success ? <Sums items={sums.items} label={label} /> : <Problem>{sums.error}</Problem>)}
          </ListState>
        </TabsContent>
        <TabsContent value="detail" className="mt-0">
          <ListState list={ledger} what="辅助核算明细">
            {(lines) =>
              lines.success ? <Lines ledger={lines} onOpenEntry={onOpenEntry} /> : <Problem>{lines.error}</Problem>
            }
          </ListState>
        </TabsContent>
      </Card>
    </Tabs>
  )
}

const Sums = ({ items, label }: { items: AuxiliarySum[]; label: string }) => (
  <DataTable
    label={`${label}汇总`}
    list={listed(items)}
    columns={columnsOf(label)}
    currency={useBookCurrency()}
    keyOf={({ auxiliary_id }) => auxiliary_id ?? ''}
    empty={noData}
  />
)

type Ledger = Extract<AuxiliaryLedgerResult, { success: true }>

const partOf = ({ data }: Ledger): LedgerPart => ({
  lines: data.map(({ date, net_amount, ...line }) => ({ ...line, entry_date: date, balance: net_amount })),
})

/** The last row of a file, which says what the file leaves out. */
const totalsOf = ({ data, summary }: Ledger): Record<string, string | number> => ({
  摘要: summary.count > data.length ? `合计（共 ${summary.count} 笔，以上是前 ${data.length} 笔）` : '合计',
  [words.debit]: Number(summary.total_debit),
  [words.credit]: Number(summary.total_credit),
})

function Lines({ ledger, onOpenEntry }: Pick<ReportProps, 'onOpenEntry'> & { ledger: Ledger }) {
  const currency = useBookCurrency()
  const { data, summary } = ledger
  if (data.length === 0) return <p className="px-card py-10 text-center text-muted-foreground text-sm">{noData}</p>
  return (
    <>
      <LedgerLines label="辅助核算明细" part={partOf(ledger)} words={words} onOpenEntry={onOpenEntry} />
      <p className="flex flex-wrap justify-end gap-x-5 gap-y-1 border-t px-table-cell-x py-2.5 text-sm tabular-nums">
        {summary.count > data.length && (
          <span className="mr-auto text-muted-foreground text-xs">
            以上是前 {data.length} 笔；合计包含全部。缩短日期范围可查看其余明细。
          </span>
        )}
        <span>借方合计: {formatAmount(summary.total_debit, currency)}</span>
        <span>贷方合计: {formatAmount(summary.total_credit, currency)}</span>
        <span>总笔数: {summary.count}</span>
      </p>
    </>
  )
}
