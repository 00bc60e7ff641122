import { FileXlsIcon } from '@phosphor-icons/react/FileXls'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { UsersIcon } from '@phosphor-icons/react/Users'
import { useState } from 'react'
import { downloadQuotedCsv } from '#client/core/files/csv.ts'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { newestOf } from '#client/shell/newest-of.ts'
import { Card, CardBar } from '#client/ui/card.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { exportAct, importAct } from '#client/ui/file-acts.ts'
import { ListState } from '#client/ui/list-state.tsx'
import { type FileAct, type PageAct, PageActions } from '#client/ui/page-actions.tsx'
import { useHasCards } from '#client/ui/page-place.tsx'
import { type Employee, employeesApi } from '#domain/payroll/staff/api.ts'
import { employeeRows } from '#domain/payroll/staff/file.ts'
import { EmployeeDetailSheet } from './employee-detail-sheet.tsx'
import { EmployeeFormDialog } from './employee-form-dialog.tsx'
import { EmployeeRegister, type StaffView, StaffViews } from './employee-register.tsx'
import { useEmployees, useExportPersonnel, useImportEmployees } from './employees.ts'
import { OffboardDialog } from './offboard-dialog.tsx'

/** What stands over the register. */
type Opened =
  | { what: 'form'; employee: Employee | null }
  | { what: 'details'; employee: Employee }
  | { what: 'offboarding'; leaving: readonly Employee[] }

const noStaff: Employee[] = []

/** Everybody who works here or did, from the first day to the archive. */
export default function EmployeesTab() {
  const { may, hasPermission } = usePermissions()
  const list = useEmployees()
  const staff = list.data ?? noStaff
  const exchange = useExchange(staff)
  const [view, setView] = useState<StaffView>('active')
  const [opened, setOpened] = useState<Opened | null>(null)
  const close = () => setOpened(null)
  const add = may(employeesApi.create) ? () => setOpened({ what: 'form', employee: null }) : undefined
  const edit = may(employeesApi.update) ? (employee: Employee) => setOpened({ what: 'form', employee }) : undefined
  const offboard =
    edit && hasPermission('employees:terminate')
      ? (leaving: readonly Employee[]) => setOpened({ what: 'offboarding', leaving })
      : undefined
  const hasCards = useHasCards()
  const views = staff.length > 0 && <StaffViews staff={staff} view={view} onView={setView} />
  const actions = <PageActions actions={exchange} main={add && { label: '新增员工', icon: PlusIcon, run: add }} />
  // A table's ticked rows have their line here too, so that the first row stands as high as in other lists.
  const hasOneBar = !hasCards && views
  return (
    <Card className="mouse:@container">
      {!hasOneBar && <CardBar title="员工档案">{actions}</CardBar>}
      {hasCards && views && <div className="border-b p-2">{views}</div>}
      <ListState list={list} what="员工档案">
        {() =>
          staff.length > 0 ? (
            <EmployeeRegister
              staff={staff}
              view={view}
              {...(hasOneBar && { views, actions })}
              onOpen={(employee) => setOpened({ what: 'details', employee })}
              onEdit={edit}
              onOffboard={offboard}
            />
          ) : (
            <EmptyState
              variant="bare"
              icon={UsersIcon}
              title="还没有员工档案"
              description="添加员工后可以管理薪酬和个税申报"
              {...(add && { action: { label: '添加第一位员工', onClick: add } })}
            />
          )
        }
      </ListState>
      {opened?.what === 'form' && (
        <EmployeeFormDialog employee={opened.employee && newestOf(staff, opened.employee)} onClose={close} />
      )}
      {opened?.what === 'offboarding' && <OffboardDialog leaving={opened.leaving} onClose={close} />}
      {opened?.what === 'details' && (
        <EmployeeDetailSheet
          employee={newestOf(staff, opened.employee)}
          onEdit={edit}
          onOffboard={offboard}
          onClose={close}
        />
      )}
    </Card>
  )
}

/** The staff as files, out and in. */
function useExchange(staff: readonly Employee[]): (PageAct | FileAct)[] {
  const { may } = usePermissions()
  const today = useToday()
  const personnel = useExportPersonnel()
  const imports = useImportEmployees()
  const exports: PageAct[] = [
    {
      label: '人员信息',
      icon: FileXlsIcon,
      isDisabled: staff.length === 0 || personnel.isPending,
      run: () => personnel.mutate(),
    },
    exportAct(() => downloadQuotedCsv(employeeRows(staff), `employees_${today}.csv`), { label: 'CSV' }),
  ]
  const importing = importAct(
    { label: '选择员工文件', accept: '.csv,text/csv,.xlsx', onFile: (file) => imports.mutate(file) },
    { label: imports.isPending ? '导入中…' : '导入', isDisabled: imports.isPending },
  )
  return [...(may(employeesApi.export) ? exports : []), ...(may(employeesApi.import) ? [importing] : [])]
}
