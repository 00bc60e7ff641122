import { zodResolver } from '@hookform/resolvers/zod'
import { useId, useState } from 'react'
import { useForm } from 'react-hook-form'
import { z } from 'zod'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { ChoiceButtons } from '#client/ui/choice-buttons.tsx'
import { ChoiceList } from '#client/ui/choice-list.tsx'
import { ControlButton, ControlInput, ControlSelect, ControlTextarea } from '#client/ui/control.tsx'
import { DatePicker } from '#client/ui/date-picker.tsx'
import { Field } from '#client/ui/field.tsx'
import { FileButton } from '#client/ui/file-button.tsx'
import { Form } from '#client/ui/form.tsx'
import { ChoiceField, LongTextField, TextField } from '#client/ui/form-fields.tsx'
import { Input } from '#client/ui/input.tsx'
import { Label } from '#client/ui/label.tsx'
import { listed } from '#client/ui/list-state.tsx'
import { RadioGroup, RadioGroupItem } from '#client/ui/radio-group.tsx'
import { SearchChoice } from '#client/ui/search-choice.tsx'
import {
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectLabel,
  SelectTrigger,
  SelectValue,
} from '#client/ui/select.tsx'
import { SettingRow } from '#client/ui/setting-row.tsx'
import { Switch } from '#client/ui/switch.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'
import { CompactFields } from './compact-fields.tsx'
import { Papers } from './papers.tsx'
import { Row, Section } from './section.tsx'

const columns = 'grid items-start gap-4 sm:grid-cols-2 lg:grid-cols-4'

const accounts = [
  ['1001', '库存现金'],
  ['1002', '银行存款'],
  ['1122', '应收账款'],
  ['2202', '应付账款'],
] as const

const accountOptions = accounts.map(([value, name]) => ({ value, label: `${value} ${name}` }))

function AccountOptions() {
  return (
    <SelectContent>
      <SelectGroup>
        <SelectLabel>常用科目</SelectLabel>
        {accounts.map(([code, name]) => (
          <SelectItem key={code} value={code}>
            {code} {name}
          </SelectItem>
        ))}
        <SelectItem value="1901" disabled>
          1901 待处理财产损溢
        </SelectItem>
      </SelectGroup>
    </SelectContent>
  )
}

const accountSchema = z.object({
  code: z.string().min(4, '科目编码至少4位'),
  name: z.string().min(1, '请填写科目名称'),
  category: z.string().min(1, '请选择上级科目'),
  note: z.string(),
})

function AccountForm() {
  const form = useForm({
    resolver: zodResolver(accountSchema),
    defaultValues: { code: '10', name: '', category: '', note: '' },
  })
  const [saved, setSaved] = useState(0)
  return (
    <Section title="表单">
      <Form {...form}>
        <form
          aria-label="新增科目"
          className="grid gap-4"
          onSubmit={form.handleSubmit(() => setSaved((count) => count + 1))}
        >
          <div className={columns}>
            <TextField
              control={form.control}
              name="code"
              label="科目编码"
              inputMode="numeric"
              hint="一级科目 4 位，每下一级加 2 位。"
            />
            <TextField control={form.control} name="name" label="科目名称" placeholder="如 银行存款" />
            <ChoiceField control={form.control} name="category" label="上级科目" options={accountOptions} />
            <LongTextField control={form.control} name="note" label="备注" />
          </div>
          <Row>
            <Button type="submit">保存科目</Button>
            <Button type="reset" variant="outline" onClick={() => form.reset()}>
              取消
            </Button>
            <output className="text-muted-foreground text-sm">已保存 {saved} 次</output>
          </Row>
        </form>
      </Form>
    </Section>
  )
}

function SettledSearch() {
  const id = useId()
  const [text, setText] = useState('')
  const [searched, setSearched] = useState('')
  const settled = useDebouncedValue(text)
  return (
    <Field label="搜索摘要" htmlFor={id}>
      <Input
        id={id}
        value={text}
        onChange={(event) => setText(event.target.value)}
        onKeyDown={(event) => event.key === 'Enter' && setSearched(text)}
      />
      <p className="text-muted-foreground text-xs">
        停顿后：<output aria-label="停顿后的搜索词">{settled}</output>；回车后：
        <output aria-label="回车后的搜索词">{searched}</output>
      </p>
    </Field>
  )
}

function SearchedChoice() {
  const [search, setSearch] = useState('')
  const [chosen, setChosen] = useState<string>()
  const found = accountOptions.filter(({ label }) => label.includes(search))
  return (
    <Field label="对方科目">
      <SearchChoice
        what="科目"
        none="不指定"
        value={accountOptions.find(({ value }) => value === chosen)}
        list={{ ...listed(found), isPlaceholderData: false }}
        onSearch={setSearch}
        onChange={setChosen}
        empty="没有匹配的科目。"
      />
    </Field>
  )
}

function TextFields() {
  const id = useId()
  return (
    <Section title="输入框">
      <div className={columns}>
        <Field label="摘要" htmlFor={`${id}summary`}>
          <Input id={`${id}summary`} defaultValue="支付三月办公室租金" />
        </Field>
        <Field label="金额" htmlFor={`${id}invalid`}>
          <Input id={`${id}invalid`} aria-invalid className="text-right" defaultValue="12,300.0x" />
        </Field>
        <Field label="凭证号" htmlFor={`${id}disabled`}>
          <Input id={`${id}disabled`} disabled defaultValue="记-2025-0032" />
        </Field>
        <Field label="凭证日期" htmlFor={`${id}date`}>
          <DatePicker id={`${id}date`} defaultValue="2025-03-31" />
        </Field>
        <Field label="附件" htmlFor={`${id}file`}>
          <Input id={`${id}file`} type="file" />
        </Field>
        <ChosenFile />
        <Field label="科目" htmlFor={`${id}account`}>
          <Select>
            <SelectTrigger id={`${id}account`}>
              <SelectValue placeholder="选择科目" />
            </SelectTrigger>
            <AccountOptions />
          </Select>
        </Field>
        <Field label="说明" htmlFor={`${id}note`}>
          <Textarea id={`${id}note`} placeholder="给审核人的说明" />
        </Field>
        <SettledSearch />
        <SearchedChoice />
      </div>
    </Section>
  )
}

const types = [
  { value: 'salary', label: '工资薪金', count: 12 },
  { value: 'labor', label: '劳务报酬', count: 3 },
  { value: 'business', label: '经营所得' },
]

function Choices() {
  const id = useId()
  const [type, setType] = useState('salary')
  return (
    <Section title="选择">
      <div className={columns}>
        <div className="grid content-start gap-selection-gap">
          {(['未选', '已选', '部分选中'] as const).map((label) => (
            <div key={label} className="flex items-center gap-2">
              <Checkbox id={id + label} defaultChecked={label === '部分选中' ? 'indeterminate' : label === '已选'} />
              <Label htmlFor={id + label}>{label}</Label>
            </div>
          ))}
          <div className="flex items-center gap-2">
            <Checkbox id={`${id}off`} disabled defaultChecked />
            <Label htmlFor={`${id}off`}>不可用</Label>
          </div>
        </div>
        <RadioGroup defaultValue="general" aria-label="纳税人类型">
          {(
            [
              ['general', '一般纳税人'],
              ['small', '小规模纳税人'],
              ['none', '非纳税人'],
            ] as const
          ).map(([value, label]) => (
            <div key={value} className="flex items-center gap-2">
              <RadioGroupItem id={id + value} value={value} disabled={value === 'none'} />
              <Label htmlFor={id + value}>{label}</Label>
            </div>
          ))}
        </RadioGroup>
        <div className="grid content-start gap-selection-gap">
          {(
            [
              ['自动编号', true, false],
              ['允许红字', false, false],
              ['多币种', true, true],
            ] as const
          ).map(([label, on, off]) => (
            <div key={label} className="flex items-center gap-2">
              <Switch id={id + label} defaultChecked={on} disabled={off} />
              <Label htmlFor={id + label}>{label}</Label>
            </div>
          ))}
        </div>
      </div>
      <ChoiceButtons label="所得类型" value={type} options={types} onChange={setType} className="mt-4" />
      <Card className="mt-4">
        <CardBar title="对话" />
        <SettingRow name="流式输出" hint="逐字显示回复，网络中断时保留已收到的内容。" htmlFor={`${id}stream`}>
          <Switch id={`${id}stream`} defaultChecked />
        </SettingRow>
        <SettingRow name="保留天数" hint="固定的会话一直保留。" htmlFor={`${id}days`}>
          <Input id={`${id}days`} defaultValue="365" className="w-28 shrink-0 text-right" />
        </SettingRow>
      </Card>
    </Section>
  )
}

const vouchers = Array.from({ length: 500 }, (_, place) => `记-202612-${String(500 - place).padStart(4, '0')}`)

function LongChoice() {
  const [chosen, setChosen] = useState<string>()
  return (
    <Section title="长列表中选一">
      <ChoiceList
        label="凭证"
        rows={vouchers}
        keyOf={(number) => number}
        chosen={chosen}
        onChoose={setChosen}
        question=""
        rowHeight={46}
        className="h-44 max-w-md"
      >
        {(number) => <span className="tabular-nums">{number}</span>}
      </ChoiceList>
    </Section>
  )
}

function BareControls() {
  return (
    <Section title="素控件">
      <Row>
        <ControlButton type="button" className="underline underline-offset-4">
          素按钮
        </ControlButton>
        <ControlInput aria-label="素输入框" className="border-b bg-transparent" defaultValue="素输入框" />
        <ControlInput type="checkbox" aria-label="素复选框" />
        <ControlSelect aria-label="素选择框" className="border-b bg-transparent">
          <option value="cny">人民币</option>
          <option value="hkd">港币</option>
        </ControlSelect>
        <ControlTextarea aria-label="素文本框" rows={1} className="border-b bg-transparent" defaultValue="素文本框" />
      </Row>
    </Section>
  )
}

export const Fields = () => (
  <>
    <AccountForm />
    <TextFields />
    <CompactFields />
    <Choices />
    <LongChoice />
    <BareControls />
    <Papers />
  </>
)

function ChosenFile() {
  const [name, setName] = useState('选择余额表')
  return (
    <FileButton label="余额表" accept=".xlsx,.csv" className="self-end" onFile={(file) => setName(file.name)}>
      {name}
    </FileButton>
  )
}
