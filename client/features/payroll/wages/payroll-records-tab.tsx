import { type KeyboardEvent, type Ref, useMemo, useRef, useState } from 'react'
import { showWarning } from '#client/core/errors/report.ts'
import { downloadQuotedCsv } from '#client/core/files/csv.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { BatchSelectionBar, useBatchSelection } from '#client/ui/batch-selection.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar, TableBar } from '#client/ui/card.tsx'
import { exportAct, importAct } from '#client/ui/file-acts.ts'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { MonthInput } from '#client/ui/month-input.tsx'
import { PageActions } from '#client/ui/page-actions.tsx'
import { useHasCards } from '#client/ui/page-place.tsx'
import type { Employee } from '#domain/payroll/staff/api.ts'
import { namedAs, toldApart } from '#domain/payroll/staff/namesakes.ts'
import { type PayrollRecord, payrollRecordsApi } from '#domain/payroll/wages/api.ts'
import { payableIn, payrollRows } from '#domain/payroll/wages/file.ts'
import { useEmployees } from '../staff/employees.ts'
import { useForgetCreated, useWageMonth, useWagesTyped } from './typed-wages.tsx'
import { WageCards } from './wage-cards.tsx'
import { isDraft, type WageAction, type WagesProps } from './wage-parts.tsx'
import { DraftButtons, type Question, WageQuestion } from './wage-questions.tsx'
import { WageSheet } from './wage-sheet.tsx'
import { WageTable } from './wage-table.tsx'
import { useBatchCreatePayrollRecords, useImportPayrollRecords, usePayrollRecords } from './wages.ts'

/** The wages of a month: those that stand, and below them a row for everybody who has none yet. */
export default function PayrollRecordsTab() {
  const [period, setPeriod] = useWageMonth()
  const staff = useEmployees()
  const answer = usePayrollRecords(period)
  const payable = useMemo(() => (period && staff.data ? payableIn(staff.data, period) : []), [period, staff.data])
  return (
    <Card>
      <CardBar title={period ? `工资单 · ${period}` : '工资单'}>
        <MonthInput label="工资月份" value={period} onChange={setPeriod} />
        <FileButtons period={period} records={answer.data?.records ?? []} payable={payable} />
      </CardBar>
      <ListState list={staff} what="员工档案">
        {(everybody) => (
          <ListState list={answer} what="工资单">
            {({ records, special_deductions }) => (
              <Wages
                period={period}
                records={records}
                specialDeductions={special_deductions}
                staff={period ? payable : everybody}
              />
            )}
          </ListState>
        )}
      </ListState>
    </Card>
  )
}

interface MonthProps {
  period: string
  records: readonly PayrollRecord[]
  payable: readonly Employee[]
}

function FileButtons({ period, records, payable }: MonthProps) {
  const { may } = usePermissions()
  const imports = useImportPayrollRecords(period, payable)
  const save = () => {
    if (records.length === 0) return showWarning('当前期间无工资单可导出')
    downloadQuotedCsv(payrollRows(records, payable), `payroll_${records[0]?.period}.csv`)
  }
  const importing = importAct(
    { label: '导入工资单', accept: '.csv,text/csv,.xlsx', onFile: (file) => imports.mutate(file) },
    { label: imports.isPending ? '导入中…' : '导入 CSV', isDisabled: !period || imports.isPending },
  )
  return (
    <PageActions
      actions={[exportAct(save, { label: '导出 CSV' }), ...(may(payrollRecordsApi.createAll) ? [importing] : [])]}
    />
  )
}

interface WagesOfMonth extends Pick<WagesProps, 'period' | 'records' | 'specialDeductions'> {
  /** Who can be paid in the month; without one, everybody. */
  staff: readonly Employee[]
}

function Wages({ period, records: found, specialDeductions, staff }: WagesOfMonth) {
  const people = useMemo(() => toldApart(staff), [staff])
  const records = useMemo(() => namedAs(found, people), [found, people])
  const { may } = usePermissions()
  const mayManage = may(payrollRecordsApi.createAll)
  const selection = useBatchSelection(records, isDraft)
  useForgetCreated(records)
  const [open, setOpen] = useState<PayrollRecord>()
  const [question, ask] = useState<Question>()
  const paid = new Set(records.map(({ employee_id }) => employee_id))
  const unpaid = period ? people.filter(({ id }) => !paid.has(id)) : []
  const Rows = useHasCards() ? WageCards : WageTable
  const createButton = useRef<HTMLButtonElement>(null)
  const createWithKeys = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return
    event.preventDefault()
    // From there, Tab leads on to the new drafts.
    createButton.current?.focus()
    createButton.current?.click()
  }
  const act = (action: WageAction, record: PayrollRecord) =>
    action === 'view' ? setOpen(record) : ask({ action, records: [record] })
  if (records.length + unpaid.length === 0)
    return (
      <p className="px-card py-10 text-center text-muted-foreground text-sm">
        {period ? '该月份无员工，请先在"员工档案"添加在职员工' : '还没有工资单'}
      </p>
    )
  return (
    <>
      {mayManage && unpaid.length + selection.selectableCount > 0 && (
        <TableBar>
          <BatchSelectionBar selection={selection}>
            <DraftButtons period={period} selected={selection.selectedItems} ask={ask} />
          </BatchSelectionBar>
          {unpaid.length > 0 && <CreateButton ref={createButton} period={period} unpaid={unpaid} />}
        </TableBar>
      )}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the fields inside */}
      <div onKeyDown={createWithKeys}>
        <Rows {...{ period, records, unpaid, specialDeductions, selection, mayManage }} onAction={act} />
      </div>
      {open && <WageSheet record={open} onClose={() => setOpen(undefined)} />}
      {question && (
        <WageQuestion period={period} question={question} onDone={selection.clear} onClose={() => ask(undefined)} />
      )}
    </>
  )
}

interface CreateButtonProps {
  ref: Ref<HTMLButtonElement>
  period: string
  unpaid: readonly Employee[]
}

function CreateButton({ ref, period, unpaid }: CreateButtonProps) {
  const creation = useBatchCreatePayrollRecords()
  const wagesOf = useWagesTyped(period)
  const create = () => {
    const items = wagesOf(unpaid.map(({ id }) => id))
    if (items.length > 0) creation.mutate({ body: { period, items } })
  }
  return (
    <Button ref={ref} type="button" size="sm" className="ml-auto" aria-disabled={creation.isPending} onClick={create}>
      {creation.isPending && <LoadingIndicator label="正在创建" />}
      批量创建工资单 ({unpaid.length})
    </Button>
  )
}
