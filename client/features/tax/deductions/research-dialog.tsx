import { z } from 'zod'
import { useToday } from '#client/core/today.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { AmountField, ChoiceField, TextField } from '#client/ui/form-fields.tsx'
import { type Cents, formatFigure, parseAmount } from '#domain/money.ts'
import { NewResearchExpense } from '#domain/tax/deductions/inputs.ts'
import {
  eachCost,
  type ResearchCost,
  ResearchCostFields,
  ResearchCosts,
  type ResearchFigures,
  researchFigures,
} from '#domain/tax/deductions/research.ts'
import { useCreateRdExpenseDeduction } from './deductions.ts'

const wholeYear = 'year'
const quarters = [
  { value: wholeYear, label: '年度汇总' },
  ...[1, 2, 3, 4].map((quarter) => ({ value: String(quarter), label: `第${quarter}季度` })),
]
const rates = [
  { value: '1', label: '100% (标准)' },
  { value: '0.75', label: '75%' },
]

const TypedExpense = NewResearchExpense.extend({ quarter: z.string() })

type Typed = Readonly<Partial<Record<ResearchCost, string | undefined>>> & { super_deduction_rate: unknown }

/** What can't be read counts as nothing until it is put right. */
const figuresOf = (typed: Typed): ResearchFigures =>
  researchFigures(
    eachCost((field) => parseAmount(typed[field] ?? '') ?? 0n),
    String(typed.super_deduction_rate),
  )

export function ResearchDialog({ onClose }: { onClose: () => void }) {
  const thisYear = useToday().slice(0, 4)
  const creation = useCreateRdExpenseDeduction()
  return (
    <FormDialog
      title="新增研发费用记录"
      description="按照研发费用分类录入，系统自动计算加计扣除金额"
      schema={TypedExpense}
      start={{ fiscal_year: thisYear, quarter: wholeYear, ...eachCost(() => ''), super_deduction_rate: '1' }}
      action="创建"
      isReady={(typed) => !figuresOf(typed).isAboveCap}
      save={({ quarter, ...expense }) =>
        creation.mutateAsync({ body: { ...expense, quarter: quarter === wholeYear ? null : quarter } })
      }
      onClose={onClose}
    >
      {({ control, watch }) => {
        const figures = figuresOf(watch())
        return (
          <>
            <TextField
              control={control}
              name="fiscal_year"
              label="会计年度"
              isRequired
              inputMode="numeric"
              maxLength={4}
            />
            <ChoiceField control={control} name="quarter" label="季度（可选）" options={quarters} />
            {ResearchCostFields.map((field) => (
              <AmountField
                key={field}
                control={control}
                name={field}
                label={`${ResearchCosts[field]}（元）`}
                placeholder="0.00"
                hint={field === 'other_cost' && <Cap {...figures} />}
              />
            ))}
            <ChoiceField
              control={control}
              name="super_deduction_rate"
              label="加计扣除比例"
              options={rates}
              className="col-span-full"
            />
            <Totals {...figures} />
          </>
        )
      }}
    </FormDialog>
  )
}

const Cap = ({ cap, isAboveCap }: ResearchFigures) => (
  <span role="status">
    上限：前5项合计的10%（{formatFigure(cap)}元）{isAboveCap && <span className="text-destructive">超出上限</span>}
  </span>
)

function Totals({ total, superDeduction, deductible }: ResearchFigures) {
  const lines: [string, Cents][] = [
    ['研发费用合计：', total],
    ['加计扣除金额：', superDeduction],
    ['实际可扣除总额：', deductible],
  ]
  return (
    <dl className="col-span-full grid gap-1 rounded-card bg-muted/50 p-3 text-sm">
      {lines.map(([name, amount]) => (
        <div key={name} className="flex justify-between gap-3 last:font-semibold">
          <dt>{name}</dt>
          <dd className="tabular-nums">{formatFigure(amount)} 元</dd>
        </div>
      ))}
    </dl>
  )
}
