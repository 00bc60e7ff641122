import { type ReactNode, useMemo } from 'react'
import { BatchSelectionBar, useBatchSelection } from '#client/ui/batch-selection.tsx'
import { Button } from '#client/ui/button.tsx'
import { TableBar } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { FilterTabs } from '#client/ui/filter-tabs.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { RowActs } from '#client/ui/row-acts.tsx'
import { shownNumber } from '#domain/id-number.ts'
import { formatAmount } from '#domain/money.ts'
import { keysOf } from '#domain/options.ts'
import type { Employee } from '#domain/payroll/staff/api.ts'
import { PersonCard } from '../person-card.tsx'
import { EmployeeStatusBadge, MethodBadge } from './employee-badges.tsx'
import { EmployeeLifecycleStrip } from './lifecycle-strip.tsx'

const isActive = ({ status }: Employee) => status === 'active'

const departmentAndPosition = ({ department, position }: Employee) => [department, position].filter(Boolean).join(' · ')

const factsOf = ({ hire_date, leave_date, special_deduction_in_force: deduction }: Employee) => [
  ['入职', hire_date] as const,
  ...(leave_date ? [['离职日期', leave_date] as const] : []),
  ...(deduction ? [['专项扣除/月', formatAmount(deduction)] as const] : []),
]

const columns: Column<Employee>[] = [
  { title: '姓名', value: ({ name }) => name, width: 'w-28' },
  { title: '部门 / 职位', value: (employee) => departmentAndPosition(employee) || '—' },
  {
    title: '身份证号',
    value: ({ id_card_no }) => (id_card_no ? shownNumber(id_card_no) : '—'),
    width: 'w-44',
    isQuiet: true,
    isWideOnly: true,
  },
  { title: '入职日期', value: ({ hire_date }) => hire_date, width: 'w-28' },
  {
    title: '专项附加扣除/月',
    value: ({ special_deduction_in_force: amount }) => amount ?? '',
    isAmount: true,
    width: 'w-36',
  },
  {
    title: '累计预扣',
    value: ({ is_cumulative }) => (is_cumulative ? '累计' : '单月'),
    show: ({ is_cumulative }) => <MethodBadge isCumulative={is_cumulative} />,
    width: 'w-24',
    isWideOnly: true,
  },
  {
    title: '状态',
    value: ({ status }) => (status === 'active' ? '在职' : '已离职'),
    show: (employee) => <EmployeeStatusBadge {...employee} />,
    width: 'w-20',
  },
]

const views = {
  active: {
    label: '在职员工',
    empty: { title: '暂无在职员工', description: '新增员工后，会进入在职员工视图并参与薪酬与个税流程。' },
  },
  terminated: {
    label: '离职归档',
    empty: {
      title: '暂无离职归档',
      description: '员工办理离职后，会从在职视图移入这里，历史工资与申报记录仍会保留。',
    },
  },
  all: { label: '全部档案', empty: '' },
} as const
export type StaffView = keyof typeof views

const rowsOf = (staff: readonly Employee[]) => ({
  active: staff.filter(isActive),
  terminated: staff.filter((employee) => !isActive(employee)),
  all: staff,
})

interface StaffViewsProps {
  staff: readonly Employee[]
  view: StaffView
  onView: (view: StaffView) => void
}

export function StaffViews({ staff, view, onView }: StaffViewsProps) {
  const rows = rowsOf(staff)
  return (
    <FilterTabs
      label="员工视图"
      value={view}
      options={keysOf(views).map((value) => ({ value, label: views[value].label, count: rows[value].length }))}
      onChange={onView}
    />
  )
}

interface EmployeeRegisterProps {
  staff: readonly Employee[]
  view: StaffView
  /** Stand beside what concerns the ticked rows, where there is room. */
  views?: ReactNode
  actions?: ReactNode
  onOpen: (employee: Employee) => void
  onEdit: ((employee: Employee) => void) | undefined
  onOffboard: ((leaving: readonly Employee[]) => void) | undefined
}

export function EmployeeRegister({
  staff,
  view,
  views: switcher,
  actions,
  onOpen,
  onEdit,
  onOffboard,
}: EmployeeRegisterProps) {
  const rows = useMemo(() => rowsOf(staff), [staff])
  const shown = rows[view]
  const selection = useBatchSelection(shown, isActive)
  const actionsOf = (employee: Employee) =>
    onEdit && (
      <RowActions employee={employee} onEdit={onEdit} onOffboard={isActive(employee) ? onOffboard : undefined} />
    )
  const batch = onOffboard && selection.selectableCount > 0 && (
    <BatchSelectionBar selection={selection}>
      <Button type="button" variant="outline" onClick={() => onOffboard(selection.selectedItems)}>
        办理离职 ({selection.selectedCount})
      </Button>
    </BatchSelectionBar>
  )
  return (
    <>
      {(switcher || batch) && (
        <TableBar isHead={switcher !== undefined}>
          {switcher}
          {batch}
          {actions}
        </TableBar>
      )}
      <DataTable
        label={views[view].label}
        list={listed(shown)}
        columns={columns}
        currency="CNY"
        keyOf={({ id }) => id}
        onOpen={onOpen}
        {...(onOffboard &&
          view !== 'terminated' && {
            selection: {
              rows: selection,
              allLabel: '选择全部在职员工',
              labelOf: ({ name }: Employee) => `选择 ${name}`,
              isSelectable: isActive,
            },
          })}
        actions={onEdit && actionsOf}
        card={(employee) => (
          <PersonCard
            name={employee.name}
            state={<EmployeeStatusBadge {...employee} />}
            about={departmentAndPosition(employee) || '未设置部门/职位'}
            facts={factsOf(employee)}
            onOpen={() => onOpen(employee)}
          >
            {actionsOf(employee)}
          </PersonCard>
        )}
        cardHeight={90}
        actionsWidth="w-12"
        empty={views[view].empty}
      />
      <EmployeeLifecycleStrip
        counts={[staff.length, rows.active.length, selection.selectedCount, rows.terminated.length]}
      />
    </>
  )
}

interface RowActionsProps {
  employee: Employee
  onEdit: (employee: Employee) => void
  onOffboard: ((leaving: readonly Employee[]) => void) | undefined
}

const RowActions = ({ employee, onEdit, onOffboard }: RowActionsProps) => (
  <RowActs
    of={employee.name}
    others={[
      { label: '编辑', run: () => onEdit(employee) },
      onOffboard !== undefined && { label: '办理离职', run: () => onOffboard([employee]) },
    ]}
  />
)
