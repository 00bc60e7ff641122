import { ArrowLeftIcon } from '@phosphor-icons/react/ArrowLeft'
import { type ReactNode, useState } from 'react'
import { useNavigate } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { useUnsavedChanges } from '#client/shell/tabs/unsaved-changes.ts'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { DayInput } from '#client/ui/day-input.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import type { CustomLedgerView } from '#domain/ledgers/custom/api.ts'
import { type CustomLedgerDefinition, CustomLedgerTemplates } from '#domain/ledgers/custom/definition.ts'
import { type EditorMode, type LedgerForm, withDay } from '#domain/ledgers/custom/editing.ts'
import { ComponentList } from './component-list.tsx'
import { addressOf, savedBy, useCustomLedgerViewMutations, useMayManageLedgers } from './custom-ledgers.ts'
import { LedgerPlan } from './ledger-plan.tsx'
import { MetricList } from './metric-list.tsx'
import { CustomLedger } from './preview-panel.tsx'

const modeLabels: Record<EditorMode, string> = { duplicate: '复制', edit: '编辑', blank: '空白', template: '模板' }

interface LedgerEditorProps {
  mode: EditorMode
  /** The ledger that gets a next version; without it a new one is made. */
  view: CustomLedgerView | undefined
  /** Read once: what comes later must not write over what was typed. */
  start: LedgerForm
}

export function LedgerEditor({ mode, view, start }: LedgerEditorProps) {
  const [form, setForm] = useState(start)
  const { name, definition } = form
  const setDefinition = (next: CustomLedgerDefinition) => setForm({ ...form, definition: next })
  return (
    <div className="@container grid gap-3">
      <EditorHead mode={mode} />
      <div className="grid grid-cols-1 items-start gap-3 @4xl:grid-cols-2">
        <div className="grid min-w-0 gap-3">
          <Basics form={form} onChange={setForm} />
          <MetricList definition={definition} onChange={setDefinition} />
          <ComponentList definition={definition} onChange={setDefinition} />
        </div>
        <SaveAndPreview form={{ name: name.trim(), definition }} start={start} view={view} />
      </div>
    </div>
  )
}

function EditorHead({ mode }: { mode: EditorMode }) {
  const navigate = useNavigate()
  return (
    <header className="flex flex-wrap items-end justify-between gap-3">
      <div>
        <div className="flex items-center gap-2">
          <h1 className="font-semibold text-lg">{mode === 'edit' ? '编辑个性账本' : '新建个性账本'}</h1>
          <ToneBadge>{modeLabels[mode]}工作台</ToneBadge>
        </div>
        <p className="text-muted-foreground text-sm">配置名称、日期、指标和组件，保存前可先预览并确认 Action Plan。</p>
      </div>
      <Button type="button" variant="outline" onClick={() => void navigate(addressOf(undefined))}>
        <ArrowLeftIcon aria-hidden />
        返回列表
      </Button>
    </header>
  )
}

function Basics({ form, onChange }: { form: LedgerForm; onChange: (form: LedgerForm) => void }) {
  const today = useToday()
  const { name, definition } = form
  const { from = '', to = '' } = definition.dataScope.dateRange ?? {}
  const change = (next: CustomLedgerDefinition) => onChange({ ...form, definition: next })
  return (
    <Card>
      <CardBar title="基本信息" note="账本名称和数据期间" />
      <div className="grid gap-3 p-card sm:grid-cols-2">
        <Field label="名称" className="sm:col-span-2">
          <Input
            maxLength={160}
            autoComplete="off"
            placeholder="例如：经营现金流账本"
            value={name}
            onChange={({ target }) => onChange({ ...form, name: target.value })}
          />
        </Field>
        <Field label="开始日期">
          <DayInput value={from} onChange={(day) => change(withDay(definition, 'from', day, today))} />
        </Field>
        <Field label="结束日期">
          <DayInput value={to} onChange={(day) => change(withDay(definition, 'to', day, today))} />
        </Field>
        <Field label="模板">
          <Choice
            value={definition.template}
            options={CustomLedgerTemplates}
            onChange={(template) => change({ ...definition, template })}
          />
        </Field>
      </div>
    </Card>
  )
}

interface SaveAndPreviewProps extends Pick<LedgerEditorProps, 'view' | 'start'> {
  form: LedgerForm
}

function SaveAndPreview({ form, start, view }: SaveAndPreviewProps) {
  const navigate = useNavigate()
  const mayManage = useMayManageLedgers()
  const saving = useCustomLedgerViewMutations()
  /** Which version the next save follows: never a colleague's, which nobody has looked at here. */
  const [base, setBase] = useState(view && { viewId: view.id, version: view.latest_version ?? undefined })
  const [proposed, setProposed] = useState(start)
  const [saved, setSaved] = useState(start)
  const [previewed, setPreviewed] = useState<{ definition: CustomLedgerDefinition; time: number } | null>(null)
  useUnsavedChanges(JSON.stringify(form) !== JSON.stringify(saved))

  const save = () => {
    setProposed(form)
    saving.propose({
      operation: base ? 'update' : 'create',
      ...form,
      ...(base && { viewId: base.viewId, expectedVersion: base.version }),
    })
  }
  return (
    <div className="grid min-w-0 gap-3">
      <div className="flex flex-wrap justify-end gap-2">
        <Button
          type="button"
          variant="outline"
          onClick={() => setPreviewed({ definition: form.definition, time: Date.now() })}
        >
          预览
        </Button>
        <Button type="button" disabled={!mayManage || !form.name || saving.isProposing} onClick={save}>
          {saving.isProposing ? '正在生成确认方案' : '保存并生成 Action Plan'}
        </Button>
      </div>
      {saving.failure && (
        <Alert variant="destructive">
          <AlertTitle>保存失败</AlertTitle>
          <AlertDescription>{saving.failure}</AlertDescription>
        </Alert>
      )}
      <LedgerPlan
        saving={saving}
        finish={() => '打开账本'}
        onFinish={(viewId) => void navigate(addressOf(viewId))}
        onConfirmed={(plan) => {
          setBase(savedBy(plan) ?? base)
          setSaved(proposed)
        }}
      />
      <PreviewCard isAsked={previewed !== null}>
        {previewed && <CustomLedger key={previewed.time} definition={previewed.definition} />}
      </PreviewCard>
    </div>
  )
}

const PreviewCard = ({ isAsked, children }: { isAsked: boolean; children: ReactNode }) => (
  <Card>
    <CardBar title="预览" note={isAsked ? '以下为当前定义的预览结果' : '点击预览后加载真实数据'} />
    <div className="p-card">
      {isAsked ? children : <p className="py-6 text-center text-muted-foreground text-sm">尚未请求预览</p>}
    </div>
  </Card>
)
