import { useState } from 'react'
import { AmountInput } from '#client/ui/amount-input.tsx'
import { Choice, OptionalChoice } from '#client/ui/choice.tsx'
import { DayInput } from '#client/ui/day-input.tsx'
import { Field } from '#client/ui/field.tsx'
import { HelpTip } from '#client/ui/help-tip.tsx'
import { MonthInput } from '#client/ui/month-input.tsx'
import { NamedChoice, NamedInput } from '#client/ui/named-control.tsx'
import { NativeSelect } from '#client/ui/native-select.tsx'
import { QrCode } from '#client/ui/qr-code.tsx'
import { SearchInput } from '#client/ui/search-input.tsx'
import { Section } from './section.tsx'

const currencies = [
  { value: 'CNY', label: '人民币' },
  { value: 'HKD', label: '港币' },
] as const
type Currency = (typeof currencies)[number]['value']

/** Fields of the books: days and amounts as they are typed, and names inside where no line above can be spared. */
export function CompactFields() {
  const [day, setDay] = useState('2026-12-23')
  const [month, setMonth] = useState('2026-12')
  const [amount, setAmount] = useState('12300.5')
  const [currency, setCurrency] = useState<Currency>('CNY')
  const [sought, setSought] = useState('')
  const [quoted, setQuoted] = useState<string | null>(null)
  return (
    <Section title="账务输入">
      <div className="grid items-start gap-4 sm:grid-cols-2 lg:grid-cols-4">
        <Field label="记账日期">
          <DayInput value={day} onChange={setDay} />
        </Field>
        <MonthInput label="工资月份" value={month} onChange={setMonth} />
        <Field label="借方金额" help={<HelpTip label="借方金额">离开输入框后显示千位分隔符，保存的值不变。</HelpTip>}>
          <AmountInput value={amount} onChange={setAmount} />
        </Field>
        <Field label="记账币种">
          <Choice value={currency} options={currencies} onChange={setCurrency} />
        </Field>
        <Field label="报价币种" isOptional>
          <OptionalChoice value={quoted} options={currencies} onChange={setQuoted} />
        </Field>
        <DayInput caption="日期" aria-label="凭证日期（名称在内）" value={day} onChange={setDay} />
        <NamedInput label="业务摘要" placeholder="支付三月办公室租金" />
        <NamedChoice label="币种" value={currency} options={currencies} onChange={setCurrency} />
        <NativeSelect aria-label="分录币种">
          {currencies.map(({ value, label }) => (
            <option key={value} value={value}>
              {label}
            </option>
          ))}
        </NativeSelect>
        <SearchInput aria-label="搜索凭证" placeholder="搜索凭证号/摘要" value={sought} onChange={setSought} />
        <QrCode text="https://example.com" label="示例二维码" className="size-28" />
      </div>
    </Section>
  )
}
