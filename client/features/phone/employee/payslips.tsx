/*
 * Shows a person their own payslips on the phone, with at most one of them unfolded to its
 * figures. Payslips reads the records and holds which slip is open; OwnList lays out the rows, and
 * a Payslip reports a tap back through onToggle. Details is mounted only under the open slip and
 * works out its bar and lines from that record alone.
 */
import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import { useState } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { cn } from '#client/ui/cn.ts'
import { FactLine } from '#client/ui/fact.tsx'
import { formatAmount, toCents } from '#domain/money.ts'
import { type PayrollRecord, payrollRecordsApi } from '#domain/payroll/wages/api.ts'
import { OwnList, type WayToAll } from './own-list.tsx'

interface PayslipsProps {
  isUnfolded: boolean
  toAll: WayToAll
}

export function Payslips(place: PayslipsProps) {
  const list = useRead('payroll-records', payrollRecordsApi.list, { query: { own: 'true' } })
  // The first record counts as the newest, so this rests on the order in which the list arrives.
  // With no records it is undefined and no slip is open.
  const newest = list.data?.records[0]?.id
  const [toggled, setToggled] = useState<{ id: string | undefined }>()
  // The id is wrapped in an object to tell "not tapped yet" from "closed by hand". With slips a
  // and b, a is open at first; a tap on a stores { id: undefined }, which closes it without
  // falling back to the newest, and a tap on b then stores { id: 'b' }.
  const open = toggled ? toggled.id : newest
  return (
    <OwnList
      {...place}
      title="最近工资条"
      what="工资条"
      list={{ ...list, data: list.data?.records }}
      empty={
        <>
          <span className="text-base text-foreground">暂无工资记录</span>
          如已发放工资，请联系管理员将账号绑定到员工档案
        </>
      }
    >
      {(slip) => (
        <Payslip
          key={slip.id}
          slip={slip}
          isOpen={slip.id === open}
          onToggle={() => setToggled({ id: slip.id === open ? undefined : slip.id })}
        />
      )}
    </OwnList>
  )
}

interface PayslipProps {
  slip: PayrollRecord
  isOpen: boolean
  onToggle: () => void
}

function Payslip({ slip, isOpen, onToggle }: PayslipProps) {
  // Number() drops the leading zero of the month: '2025-03' is shown as 2025年3月.
  const [year, month] = slip.period.split('-')
  return (
    <li>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={onToggle}
        className="focus-ring flex min-h-12 w-full items-center gap-2 px-3 py-1.5 text-left -outline-offset-2"
      >
        <span className="min-w-0 flex-1 text-base">
          {year}年{Number(month)}月{isOpen && <span className="block text-muted-foreground text-xs">实发工资</span>}
        </span>
        <span className={cn('font-semibold tabular-nums', isOpen ? 'text-2xl' : 'text-base')}>
          {formatAmount(slip.net_salary)}
        </span>
        <CaretDownIcon
          aria-hidden
          className={cn('size-4 shrink-0 text-muted-foreground transition-transform', isOpen && 'rotate-180')}
        />
      </button>
      {isOpen && <Details slip={slip} />}
    </li>
  )
}

/** How the pay is made up: a glance at the bar, then the figures. */
function Details({ slip }: { slip: PayrollRecord }) {
  // Deductions of nothing are left out here once, so they get neither a piece of the bar nor a
  // line below it. The comparison is with 0n because toCents gives a bigint.
  const parts = [
    { name: '社会保险', amount: slip.social_insurance, colour: 'bg-chart-2' },
    { name: '住房公积金', amount: slip.housing_fund, colour: 'bg-chart-3' },
    { name: '其他扣款', amount: slip.other_deduction, colour: 'bg-chart-6' },
    { name: '个人所得税', amount: slip.income_tax, colour: 'bg-chart-5' },
  ].filter(({ amount }) => toCents(amount) !== 0n)
  // The amounts serve as flex weights, so no percentages are needed: a net pay of 8000 beside
  // deductions of 1500 and 500 takes about 80, 15 and 5 percent of the bar. The bar is hidden from
  // screen readers since the list below tells the same in figures, there with the deductions
  // negated. The special deduction is a note on the tax and no part of the bar.
  return (
    <div className="grid gap-3 px-3 pb-3">
      <div aria-hidden className="flex h-2 gap-0.5 overflow-hidden rounded-pill">
        <span className="bg-chart-1" style={{ flexGrow: slip.net_salary }} />
        {parts.map(({ name, amount, colour }) => (
          <span key={name} className={colour} style={{ flexGrow: amount }} />
        ))}
      </div>
      <dl className="grid gap-1.5 text-sm">
        <FactLine name="应发工资">{formatAmount(slip.gross_salary)}</FactLine>
        {parts.map(({ name, amount, colour }) => (
          <div key={name} className="flex items-center gap-2">
            <dt className="flex flex-1 items-center gap-2 text-muted-foreground">
              <span aria-hidden className={cn('size-2 rounded-full', colour)} />
              {name}
            </dt>
            <dd className="tabular-nums">{formatAmount(-toCents(amount))}</dd>
          </div>
        ))}
      </dl>
      {toCents(slip.special_deduction) > 0n && (
        <p className="text-muted-foreground text-xs tabular-nums">
          个人所得税已计入专项附加扣除 {formatAmount(slip.special_deduction)}
        </p>
      )}
    </div>
  )
}
