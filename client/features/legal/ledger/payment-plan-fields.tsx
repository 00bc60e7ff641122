/*
 * Edits the payments of a contract as a controlled list. PaymentPlanFields keeps no rows of its
 * own: a change, a removal or an addition builds a new array for onChange, and the result comes
 * back as value. PaymentRow reports only the fields that changed, and its parent merges them into
 * the row at that place. What is kept here is a list of React keys that runs parallel to the rows
 * and must be changed in step with them.
 */
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { TrashIcon } from '@phosphor-icons/react/Trash'
import { useRef } from 'react'
import { useToday } from '#client/core/today.ts'
import { AmountInput } from '#client/ui/amount-input.tsx'
import { Button } from '#client/ui/button.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { DayInput } from '#client/ui/day-input.tsx'
import { FieldError } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import type { ContractType } from '#domain/legal/contracts/catalogues.ts'
import { newPaymentPlanRow, type PaymentPlanRow } from '#domain/legal/contracts/form.ts'
import { PaymentDirectionLabels } from '#domain/legal/contracts/obligations.ts'
import { optionsOf } from '#domain/options.ts'

const directions = optionsOf(PaymentDirectionLabels)

/**
 * A field without an entry has no error; an entry may also come without a message.
 */
type RowErrors = Partial<Record<keyof PaymentPlanRow, { message?: string }>>

interface PaymentPlanFieldsProps {
  value: readonly PaymentPlanRow[]
  onChange: (rows: PaymentPlanRow[]) => void
  contractType: ContractType
  /** As the form has them: of the rows, or of what they add up to. */
  error?: unknown
  /** Why a payment must stay, where it must. */
  whyKept?: (row: PaymentPlanRow) => string | undefined
}

/** When is what to be paid. Each payment becomes a duty of its own. */
export function PaymentPlanFields({ value: rows, onChange, contractType, error, whyKept }: PaymentPlanFieldsProps) {
  // Passed to newPaymentPlanRow together with the contract type when a row is added.
  const today = useToday()
  // A row that goes must not hand its focus and half-typed day to the next one.
  const keys = useRef<number[]>([])
  // Gives each row a key before the rows are drawn. Starting from nothing, three rows get 1, 2 and
  // 3; when the middle one goes, 1 and 3 remain and the next addition gets 4. The 0 makes the
  // first key 1, since the maximum of an empty list would be minus infinity.
  while (keys.current.length < rows.length) keys.current.push(Math.max(0, ...keys.current) + 1)
  // Only the row at this place is copied; the others are passed on as the same objects.
  const change = (place: number, changes: Partial<PaymentPlanRow>) =>
    onChange(rows.map((row, at) => (at === place ? { ...row, ...changes } : row)))
  const remove = (place: number) => {
    // The key has to go from the same place as the row. The loop above only appends, so without
    // this the following row would inherit the key, and with it the inputs, of the removed one.
    keys.current.splice(place, 1)
    onChange(rows.filter((_, at) => at !== place))
  }
  // The error comes in two shapes: one object with a message for the whole list, or an array with
  // an entry for each row, on which react-hook-form puts errors of the list itself under root.
  const { message, root } = (error ?? {}) as { message?: string; root?: { message?: string } }
  // A message for the list goes below the rows, whereas those of single fields are shown by
  // PaymentRow.
  const ofSums = message ?? root?.message
  return (
    <div className="grid gap-2">
      {rows.length === 0 && <p className="text-muted-foreground text-sm">暂未设置付款节点</p>}
      {rows.map((row, place) => (
        <PaymentRow
          key={keys.current[place]}
          row={row}
          number={place + 1}
          errors={((error as RowErrors[] | undefined)?.[place] ?? {}) as RowErrors}
          whyKept={whyKept?.(row)}
          onChange={(changes) => change(place, changes)}
          onRemove={() => remove(place)}
        />
      ))}
      {ofSums && <FieldError>{ofSums}</FieldError>}
      <Button
        type="button"
        variant="outline"
        size="sm"
        className="justify-self-start"
        onClick={() => onChange([...rows, newPaymentPlanRow(contractType, today)])}
      >
        <PlusIcon aria-hidden />
        添加节点
      </Button>
    </div>
  )
}

interface PaymentRowProps {
  row: PaymentPlanRow
  /**
   * Counted from 1 by position, so the rows after a removed one are renumbered while their keys
   * stay as they were.
   */
  number: number
  errors: RowErrors
  /**
   * Does two things at once: a text disables the delete button and serves as its tooltip, and
   * undefined leaves the row removable.
   */
  whyKept: string | undefined
  /**
   * Takes the changed fields alone, such as the amount by itself, so a row need not know the rest
   * of the list.
   */
  onChange: (changes: Partial<PaymentPlanRow>) => void
  onRemove: () => void
}

function PaymentRow({ row, number, errors, whyKept, onChange, onRemove }: PaymentRowProps) {
  const name = `付款节点 ${number}`
  // Entries without a message become an empty array, which flatMap drops, so no blank error lines
  // appear.
  const messages = Object.values(errors).flatMap((error) => error?.message ?? [])
  // False is turned into undefined, because React then leaves aria-invalid out instead of writing
  // it as "false".
  const isWrong = (field: keyof PaymentPlanRow) => errors[field] !== undefined || undefined
  return (
    <div className="grid gap-1">
      <div className="grid grid-cols-[minmax(0,1fr)_5.5rem_7.5rem_8.75rem_5.5rem_auto] items-center gap-2 max-md:grid-cols-2">
        <Input
          aria-label={`${name} 名称`}
          aria-invalid={isWrong('label')}
          placeholder={`节点 ${number} 名称`}
          autoComplete="off"
          value={row.label}
          onChange={({ target }) => onChange({ label: target.value })}
        />
        <Input
          aria-label={`${name} 比例`}
          aria-invalid={isWrong('percentage')}
          placeholder="比例 %"
          inputMode="decimal"
          autoComplete="off"
          value={row.percentage}
          onChange={({ target }) => onChange({ percentage: target.value })}
        />
        <AmountInput
          aria-label={`${name} 金额`}
          aria-invalid={isWrong('amount')}
          placeholder="金额"
          value={row.amount}
          onChange={(amount) => onChange({ amount })}
        />
        <DayInput
          label={`${name} 日期`}
          aria-invalid={isWrong('expectedDate')}
          value={row.expectedDate}
          onChange={(expectedDate) => onChange({ expectedDate })}
        />
        <Choice
          label={`${name} 方向`}
          value={row.direction}
          options={directions}
          onChange={(direction) => onChange({ direction })}
        />
        <Button
          type="button"
          variant="ghost"
          size="icon"
          className="text-muted-foreground max-md:justify-self-end"
          aria-label={`删除付款节点 ${number}`}
          title={whyKept}
          disabled={whyKept !== undefined}
          onClick={onRemove}
        >
          <TrashIcon aria-hidden />
        </Button>
      </div>
      {messages.map((message) => (
        <FieldError key={message}>{message}</FieldError>
      ))}
    </div>
  )
}
