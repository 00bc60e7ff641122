/*
 * The part of the demand letter form that deals with its tone, the payment deadline and account,
 * and the delivery. Inputs write through control, while values is read to decide what else is
 * shown: the EMS instructions appear only for that delivery method. The tones on offer are
 * prepared once, when the module loads.
 */
import type { Control } from 'react-hook-form'
import { BoundField, DayField, TextField } from '#client/ui/form-fields.tsx'
import { Segments } from '#client/ui/segments.tsx'
import { DeliveryMethodOptions, DemandLetterToneLabels, type LetterNumber } from '#domain/legal/letters/kinds.ts'
import type { LetterValues } from './letter-form.ts'

/**
 * Keyed by the number of the letter, growing more severe from 1 to 3; a further number needs an
 * entry here and in the list below.
 */
export const letterTones = { 1: 'info', 2: 'warning', 3: 'destructive' } as const

const letters = ([1, 2, 3] as const).map((number) => {
  // The text before the full-width colon becomes the label, and what follows it the note. Without
  // a colon the note is empty.
  const [label = '', note = ''] = DemandLetterToneLabels[number].split('：')
  // The segments work with strings, so the number is turned into text here and back into a number
  // when one is chosen; the form itself holds a number.
  return { value: String(number), label, note, tone: letterTones[number] }
})

interface CollectionFieldsProps {
  control: Control<LetterValues>
  /**
   * Has to be the current state of the form behind control, or the EMS steps would not follow the
   * chosen method.
   */
  values: LetterValues
}

/** How stern the letter is, until when and where to pay, and how it gets there. */
export const CollectionFields = ({ control, values }: CollectionFieldsProps) => (
  <div className="grid gap-3">
    <BoundField control={control} name="letter_number" label="催款函序号（语气自动调整）">
      {({ value, onChange }) => (
        <Segments
          label="催款函序号"
          value={String(value)}
          options={letters}
          onChange={(number) => onChange(Number(number) as LetterNumber)}
          className="h-12"
        />
      )}
    </BoundField>
    <div className="grid grid-cols-2 gap-x-2.5 gap-y-3">
      <DayField control={control} name="payment_due_date" label="要求还款日期" />
      <TextField control={control} name="creditor_account_name" label="收款户名" />
      <TextField control={control} name="creditor_bank" label="收款开户行" />
      <TextField control={control} name="creditor_account" label="收款账号" />
    </div>
    <BoundField control={control} name="delivery_method" label="送达方式">
      {({ value, onChange }) => (
        <Segments label="送达方式" value={value} options={DeliveryMethodOptions} onChange={onChange} />
      )}
    </BoundField>
    {values.delivery_method === 'ems' && (
      <div className="text-muted-foreground text-xs">
        <p className="font-medium text-foreground">EMS 送达操作步骤</p>
        <p className="mt-1">
          ① 在信封上注明"催款函（保留回执）"；② 快递单注明"催款函"；③ 保存快递收件人签收截图；④
          登录中国邮政官网或APP查询派送记录存档。
        </p>
      </div>
    )}
  </div>
)
