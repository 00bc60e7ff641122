import { InfoIcon } from '@phosphor-icons/react/Info'
import { type ReactNode, useMemo, useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { newestOf } from '#client/shell/newest-of.ts'
import { BatchSelectionBar, useBatchSelection } from '#client/ui/batch-selection.tsx'
import { Card, CardBar, TableBar } from '#client/ui/card.tsx'
import { DataTable } from '#client/ui/data-table.tsx'
import { listed } from '#client/ui/list-state.tsx'
import type { PageAct } from '#client/ui/page-actions.tsx'
import { useElementWidth } from '#client/ui/use-element-width.ts'
import { type IncomeEntry, type IncomeFilterValues, incomeApis } from '#domain/payroll/registers/api.ts'
import type { IncomeRegister as Register } from '#domain/payroll/registers/register.ts'
import { namedAs, toldApart } from '#domain/payroll/staff/namesakes.ts'
import { useEmployees } from '../staff/employees.ts'
import { BatchButtons } from './batch-buttons.tsx'
import { useIncomeEntries } from './entries.ts'
import { ImportDialog } from './import-dialog.tsx'
import { IncomeDetails } from './income-details.tsx'
import { IncomeDialog } from './income-dialog.tsx'
import { IncomeFilters, usualFilter } from './income-filters.tsx'
import { IncomeQuestion } from './income-question.tsx'
import { actionsWidth, columnsWithin, type IncomeAct, IncomeCard, RowButtons } from './income-row.tsx'
import { IncomeTools } from './income-tools.tsx'
import { payeeOf } from './texts.ts'

const noEntries: IncomeEntry[] = []
const isOpen = ({ status }: IncomeEntry) => status === 'draft' || status === 'void'

/** What stands over the register. */
type Opened = { what: 'new' | 'import' } | { what: 'details' | IncomeAct; entry: IncomeEntry }

interface IncomeRegisterProps {
  register: Register
  /** What only this register has, at the beginning of its bar and among what it can do. */
  switcher?: ReactNode
  tools?: readonly PageAct[]
}

/** Income on which the company withholds tax, from the draft to its voucher. Each register is told by its definition. */
export function IncomeRegister({ register, switcher, tools = [] }: IncomeRegisterProps) {
  const { texts, needsEmployee = false } = register
  const today = useToday()
  const { may } = usePermissions()
  const [chosen, choose] = useState<IncomeFilterValues>({})
  const filter = { ...usualFilter(register, today), ...chosen }
  const isWaiting = needsEmployee && !filter.employee_id
  const answer = useIncomeEntries(register, filter, !isWaiting)
  const everybody = useEmployees().data
  const staff = useMemo(() => toldApart(everybody ?? []), [everybody])
  const entries = useMemo(() => namedAs(answer.data ?? noEntries, staff), [answer.data, staff])
  const list = isWaiting ? listed(noEntries) : { ...answer, data: answer.data && entries }
  const selection = useBatchSelection(list.data ?? noEntries, isOpen)
  const [opened, setOpened] = useState<Opened>()
  const close = () => setOpened(undefined)
  const act = (what: IncomeAct, entry: IncomeEntry) => setOpened({ what, entry })
  const { element, width } = useElementWidth<HTMLDivElement>()
  const columns = useMemo(() => columnsWithin(register, width), [register, width])
  const isBatched = register.batch !== undefined && may(incomeApis[register.kind].remove)
  const when = filter.period ? `${filter.period} ` : filter.year ? `${filter.year}年` : ''
  return (
    <Card ref={element} className="mouse:@container">
      <CardBar title={switcher ?? texts.title}>
        <IncomeFilters
          register={register}
          filter={filter}
          onChange={(change) => choose({ ...chosen, ...change })}
          staff={staff}
          today={today}
        />
        <IncomeTools
          register={register}
          filter={filter}
          entries={(!isWaiting && answer.data) || noEntries}
          tools={tools}
          onAdd={() => setOpened({ what: 'new' })}
          onImport={() => setOpened({ what: 'import' })}
        />
      </CardBar>
      {isBatched && selection.selectableCount > 0 && (
        <TableBar>
          <BatchSelectionBar selection={selection}>
            <BatchButtons register={register} selected={selection.selectedItems} onDone={selection.clear} />
          </BatchSelectionBar>
        </TableBar>
      )}
      <DataTable
        label={texts.title}
        what={`${texts.entry}记录`}
        list={list}
        columns={columns}
        actionsWidth={actionsWidth}
        {...(!register.hasPlainAmounts && { currency: 'CNY' })}
        keyOf={({ id }) => id}
        onOpen={(entry) => setOpened({ what: 'details', entry })}
        {...(isBatched && {
          selection: {
            rows: selection,
            labelOf: (entry: IncomeEntry) => `选择${texts.entry}记录 ${payeeOf(register, entry)}`,
            isSelectable: isOpen,
          },
        })}
        actions={(entry) => <RowButtons register={register} entry={entry} onAct={act} />}
        card={(entry) => (
          <IncomeCard register={register} entry={entry} onOpen={() => setOpened({ what: 'details', entry })}>
            <RowButtons register={register} entry={entry} onAct={act} />
          </IncomeCard>
        )}
        cardHeight={90}
        empty={{
          title: isWaiting ? '请选择员工，查看和登记其股权激励' : `${when}暂无${texts.entry}记录`,
          description: texts.about,
        }}
      />
      {texts.hint && (
        <p className="flex items-center gap-1.5 border-t px-table-cell-x py-2 text-muted-foreground text-xs">
          <InfoIcon aria-hidden className="size-icon shrink-0" />
          {texts.hint}
        </p>
      )}
      {opened?.what === 'details' && (
        <IncomeDetails register={register} entry={newestOf(list.data, opened.entry)} onClose={close} />
      )}
      {opened?.what === 'import' && <ImportDialog register={register} onClose={close} />}
      {(opened?.what === 'new' || opened?.what === 'edit') && (
        <IncomeDialog
          register={register}
          entry={opened.what === 'edit' ? newestOf(list.data, opened.entry) : undefined}
          filter={filter}
          staff={staff}
          onClose={close}
        />
      )}
      {opened && 'entry' in opened && opened.what !== 'details' && opened.what !== 'edit' && (
        <IncomeQuestion register={register} act={opened.what} entry={opened.entry} onClose={close} />
      )}
    </Card>
  )
}
