import { CheckIcon } from '@phosphor-icons/react/Check'
import { CopyIcon } from '@phosphor-icons/react/Copy'
import { ListPlusIcon } from '@phosphor-icons/react/ListPlus'
import { UsersIcon } from '@phosphor-icons/react/Users'
import { type KeyboardEvent, type RefObject, useMemo, useRef, useState } from 'react'
import { showWarning } from '#client/core/errors/report.ts'
import { downloadQuotedCsv } from '#client/core/files/csv.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { newestOf } from '#client/shell/newest-of.ts'
import { BatchSelectionBar, useBatchSelection } from '#client/ui/batch-selection.tsx'
import { Card, CardBar, CardTitle, TableBar } from '#client/ui/card.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { exportAct, importAct } from '#client/ui/file-acts.ts'
import { HelpTip } from '#client/ui/help-tip.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { MonthInput } from '#client/ui/month-input.tsx'
import { type PageAct, PageActions } from '#client/ui/page-actions.tsx'
import { useHasCards } from '#client/ui/page-place.tsx'
import type { Employee } from '#domain/payroll/staff/api.ts'
import { namedAs, toldApart } from '#domain/payroll/staff/namesakes.ts'
import { type PayrollRecord, payrollRecordsApi } from '#domain/payroll/wages/api.ts'
import { payableIn, payrollRows } from '#domain/payroll/wages/file.ts'
import { useEmployees } from '../staff/employees.ts'
import { useForgetCreated, useRepeatWages, useWageMonth, useWagesTyped } from './typed-wages.tsx'
import { WageCards } from './wage-cards.tsx'
import { isDraft, type WageAction, type WagesProps } from './wage-parts.tsx'
import { DraftButtons, type Question, WageQuestion } from './wage-questions.tsx'
import { WageSheet } from './wage-sheet.tsx'
import { WageTable } from './wage-table.tsx'
import { useBatchCreatePayrollRecords, useImportPayrollRecords, useLastWages, usePayrollRecords } from './wages.ts'

const noRecords: readonly PayrollRecord[] = []

/** The wages of a month: those that stand, and below them a row for everybody who has none yet. */
export default function PayrollRecordsTab() {
  const [period, setPeriod] = useWageMonth()
  const staff = useEmployees()
  const answer = usePayrollRecords(period)
  const found = answer.data?.records ?? noRecords
  const payable = useMemo(() => (period && staff.data ? payableIn(staff.data, period) : []), [period, staff.data])
  const people = useMemo(() => toldApart(period ? payable : (staff.data ?? [])), [period, payable, staff.data])
  const records = useMemo(() => namedAs(found, people), [found, people])
  const paid = new Set(records.map(({ employee_id }) => employee_id))
  const unpaid = period && answer.data ? people.filter(({ id }) => !paid.has(id)) : []
  const selection = useBatchSelection(records, isDraft)
  const [question, ask] = useState<Question>()
  const mainButton = useRef<HTMLButtonElement>(null)
  const month = { period, records, unpaid, ask, mainButton }
  const hasCards = useHasCards()
  const mayManage = usePermissions().may(payrollRecordsApi.createAll)
  const batch = mayManage && selection.selectableCount > 0 && (
    <BatchSelectionBar selection={selection}>
      <DraftButtons period={period} selected={selection.selectedItems} ask={ask} />
    </BatchSelectionBar>
  )
  const title = period ? `工资单 · ${period}` : '工资单'
  const steps = (
    <>
      <MonthInput label="工资月份" value={period} onChange={setPeriod} />
      <Steps {...month} payable={payable} />
    </>
  )
  return (
    <Card className="mouse:@container">
      {hasCards ? (
        <CardBar title={title}>{steps}</CardBar>
      ) : (
        <TableBar isHead>
          <CardTitle className="flex items-center gap-1">
            {title}
            {unpaid.length > 0 && <HelpTip label="工资单">填写应发后系统自动计算</HelpTip>}
          </CardTitle>
          {batch}
          <div className="ml-auto flex gap-2">{steps}</div>
        </TableBar>
      )}
      {hasCards && batch && <TableBar>{batch}</TableBar>}
      <ListState list={staff} what="员工档案">
        {() => (
          <ListState list={answer} what="工资单">
            {({ special_deductions }) => (
              <Wages {...month} selection={selection} specialDeductions={special_deductions} />
            )}
          </ListState>
        )}
      </ListState>
      {question && (
        <WageQuestion period={period} question={question} onDone={selection.clear} onClose={() => ask(undefined)} />
      )}
    </Card>
  )
}

interface MonthProps {
  period: string
  records: readonly PayrollRecord[]
  /** Those who have no record of the month yet. */
  unpaid: readonly Employee[]
  ask: (question: Question) => void
  mainButton: RefObject<HTMLButtonElement | null>
}

/** What comes next for the month as a whole: creating its records, then posting them. */
function useNextStep({ period, records, unpaid, ask }: MonthProps): PageAct | false {
  const { may } = usePermissions()
  const creation = useBatchCreatePayrollRecords()
  const wagesOf = useWagesTyped(period)
  const drafts = records.filter(isDraft)
  if (unpaid.length > 0 && may(payrollRecordsApi.createAll))
    return {
      label: `批量创建工资单 (${unpaid.length})`,
      icon: ListPlusIcon,
      isBusy: creation.isPending,
      run: () => {
        const items = wagesOf(unpaid.map(({ id }) => id))
        if (items.length > 0) creation.mutate({ body: { period, items } })
      },
    }
  return (
    period !== '' &&
    drafts.length > 0 &&
    may(payrollRecordsApi.post) && {
      label: `过账草稿 (${drafts.length})`,
      icon: CheckIcon,
      run: () => ask({ action: 'post', records: drafts }),
    }
  )
}

/** Begins a month's wages with those of the month before. */
function useRepetition({ period, unpaid }: MonthProps): PageAct {
  const repeat = useRepeatWages(period)
  const repeating = useLastWages(period, (last) => {
    const wages = last.filter(
      ({ employee_id, status }) => status !== 'void' && unpaid.some(({ id }) => id === employee_id),
    )
    if (wages.length === 0) showWarning('这些员工上月没有工资单')
    repeat(wages)
  })
  return {
    label: '填入上月工资',
    icon: CopyIcon,
    isDisabled: unpaid.length === 0 || repeating.isPending,
    run: () => repeating.mutate(),
  }
}

function Steps({ payable, ...month }: MonthProps & { payable: readonly Employee[] }) {
  const { period, records, mainButton } = month
  const mayCreate = usePermissions().may(payrollRecordsApi.createAll)
  const imports = useImportPayrollRecords(period, payable)
  const repetition = useRepetition(month)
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
      rare={[
        ...(mayCreate ? [repetition] : []),
        exportAct(save, { label: '导出 CSV' }),
        ...(mayCreate ? [importing] : []),
      ]}
      main={useNextStep(month)}
      mainButton={mainButton}
    />
  )
}

type WagesOfMonth = MonthProps & Pick<WagesProps, 'selection' | 'specialDeductions'>

function Wages({ period, records, unpaid, ask, mainButton, selection, specialDeductions }: WagesOfMonth) {
  const mayManage = usePermissions().may(payrollRecordsApi.createAll)
  useForgetCreated(records)
  const [open, setOpen] = useState<PayrollRecord>()
  const Rows = useHasCards() ? WageCards : WageTable
  const createWithKeys = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey) || unpaid.length === 0) return
    event.preventDefault()
    // There the next step will stand: posting what has been created.
    mainButton.current?.focus()
    mainButton.current?.click()
  }
  const act = (action: WageAction, record: PayrollRecord) =>
    action === 'view' ? setOpen(record) : ask({ action, records: [record] })
  if (records.length + unpaid.length === 0)
    return (
      <EmptyState
        variant="bare"
        icon={UsersIcon}
        title={period ? '该月份无员工' : '还没有工资单'}
        description={period && '请先在"员工档案"添加在职员工'}
      />
    )
  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the fields inside */}
      <div onKeyDown={createWithKeys}>
        <Rows {...{ period, records, unpaid, specialDeductions, selection, mayManage }} onAction={act} />
      </div>
      {open && <WageSheet record={newestOf(records, open)} onClose={() => setOpen(undefined)} />}
    </>
  )
}
