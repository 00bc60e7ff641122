/*
 * The part of the demand letter form that says who owes what and since when. Inputs are bound
 * through control, while values feeds two things worked out anew on each render: the interest
 * estimate and the advice on the rate. Both are only shown, and neither is written into the form.
 * OverdueDebts spares the typing by passing the details of a known debt up through onTake.
 */
import { useState } from 'react'
import type { Control } from 'react-hook-form'
import { useToday } from '#client/core/today.ts'
import { Choice } from '#client/ui/choice.tsx'
import { DayInput } from '#client/ui/day-input.tsx'
import { Field } from '#client/ui/field.tsx'
import { AmountField, BoundField, DayField, TextField } from '#client/ui/form-fields.tsx'
import { Input } from '#client/ui/input.tsx'
import { letterAbout } from '#domain/legal/letters/debts.ts'
import { lawfulRates } from '#domain/legal/letters/interest.ts'
import { formatAmount, toDecimal } from '#domain/money.ts'
import { useYuanLabel } from '../papers/mainland-law-note.tsx'
import { useOverdueDebts } from './demand-letters.ts'
import { estimateOf, isRateText, type LetterValues } from './letter-form.ts'

interface DebtFieldsProps {
  control: Control<LetterValues>
  values: LetterValues
  /**
   * Takes a part of the letter only: all that a chosen debt tells, or just an emptied
   * last_due_date when the day is corrected.
   */
  onTake: (known: Partial<LetterValues>) => void
}

/**
 * Gives one of three results: the rates that can be claimed when none was entered, a remark when
 * the entered one lies above the ceiling, or nothing.
 */
function rateAdvice({ interest_start_date: start, interest_rate: rate }: LetterValues): string | undefined {
  // The rates depend on the day from which interest runs, so without that day there is no advice
  // at all.
  const lawful = start ? lawfulRates(start) : undefined
  if (!lawful) return undefined
  // Tests for empty text. A typed "0" is not empty and goes on to the comparison below.
  if (!rate)
    return `没有约定利率的，货款可按年利率 ${lawful.sale.join('% 至 ')}% 主张，借款可按 ${lawful.loan}% 主张；大型企业或者机关拖欠中小企业的，可按每日 0.05% 主张。`
  // Compared as numbers, since as text "9" would rank above "12". With a ceiling of 12, a rate of
  // 12.5 brings up the remark and exactly 12 does not.
  return Number(rate) > Number(lawful.loanCeiling)
    ? `借款利率以合同成立时一年期 LPR 的四倍为限，按利息起算日计为 ${lawful.loanCeiling}%。`
    : undefined
}

/** Whoever is late by contract needs no typing. */
function OverdueDebts({ onTake }: Pick<DebtFieldsProps, 'onTake'>) {
  const debts = useOverdueDebts()
  // Only remembers which entry the list shows as chosen. Correcting the fields afterwards does not
  // change it.
  const [chosen, setChosen] = useState<string>()
  // Stands after the hooks, which React needs to see in the same order on each render, even when
  // there is no debt to offer.
  if (debts.length === 0) return null
  return (
    <Field label="从逾期应收款带入" className="col-span-2">
      <Choice
        placeholder="选择逾期应收款"
        value={chosen}
        options={debts.map(({ obligation_id: value, debtor_name: name, amount, due_date: due }) => ({
          value,
          label: `${name} · ${formatAmount(amount)} · ${due} 到期`,
        }))}
        onChange={(id) => {
          // The list hands back nothing but the id, so the debt is looked up again to get at its
          // details.
          const debt = debts.find(({ obligation_id }) => obligation_id === id)
          setChosen(id)
          if (debt) onTake(letterAbout(debt))
        }}
      />
    </Field>
  )
}

/** Who owes what, and since when. */
export function DebtFields({ control, values, onTake }: DebtFieldsProps) {
  // A bigint, hence the comparisons with 0n. Above zero it becomes the placeholder and the hint of
  // the interest field; otherwise the placeholder is 0 and the hint is left out.
  const estimate = estimateOf(values, useToday())
  const advice = rateAdvice(values)
  const inYuan = useYuanLabel()
  // In the rate field, text that isRateText refuses does not reach the form, so the input keeps
  // what it had before that keystroke.
  return (
    <div className="grid grid-cols-2 gap-x-2.5 gap-y-3">
      <OverdueDebts onTake={onTake} />
      <TextField control={control} name="debtor_name" label="债务方名称" isRequired className="col-span-2" />
      <TextField control={control} name="debtor_legal_rep" label="债务方法定代表人（可选）" className="col-span-2" />
      <TextField control={control} name="debtor_address" label="债务方地址（用于邮寄）" className="col-span-2" />
      <AmountField
        control={control}
        name="principal"
        label={inYuan('欠款本金（元）')}
        isRequired
        className="col-span-2"
        placeholder="0.00"
      />
      <TextField
        control={control}
        name="debt_reason"
        label="欠款原因（如：货款、服务费）"
        isRequired
        className="col-span-2"
      />
      <TextField control={control} name="contract_number" label="相关合同编号（可选）" />
      <TextField control={control} name="invoice_number" label="发票编号（可选）" />
      <BoundField control={control} name="due_date" label="应付款日（可选）">
        {({ onChange, ...bound }) => (
          <DayInput
            {...bound}
            onChange={(day) => {
              // The form's own handler is taken out of the bound props so that both steps happen
              // on one change: first the day is stored, then last_due_date is emptied.
              onChange(day)
              // Whoever corrects the day speaks of another payment than the contract's.
              onTake({ last_due_date: '' })
            }}
          />
        )}
      </BoundField>
      <DayField control={control} name="interest_start_date" label="利息起算日（可选）" />
      <BoundField control={control} name="interest_rate" label="年利率（%）">
        {({ value, onChange, ...field }) => (
          <Input
            {...field}
            value={value}
            inputMode="decimal"
            autoComplete="off"
            placeholder="如 3.6"
            className="text-right tabular-nums"
            onChange={({ target }) => isRateText(target.value) && onChange(target.value)}
          />
        )}
      </BoundField>
      <AmountField
        control={control}
        name="interest"
        label={inYuan('利息金额（元）')}
        placeholder={estimate > 0n ? toDecimal(estimate) : '0'}
        hint={
          estimate > 0n && (
            <>
              ≈ {formatAmount(estimate)} (按 ACT/365 计算，仅供参考)
              <br />* 利息计算仅供参考，实际金额以法院判决为准
            </>
          )
        }
      />
      {advice && <p className="col-span-2 text-muted-foreground text-xs">{advice}</p>}
    </div>
  )
}
