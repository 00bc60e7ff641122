import { type ReactNode, useState } from 'react'
import { useNavigate } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { useTabTitle } from '#client/shell/tabs/tab-context.ts'
import { useUnsavedChanges } from '#client/shell/tabs/unsaved-changes.ts'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { BackArrow } from '#client/ui/back-arrow.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { FilterChoice, FilterDay } from '#client/ui/filter-bar.tsx'
import { NamedInput } from '#client/ui/named-control.tsx'
import type { ActionPlan } from '#domain/agent/plans/plans.ts'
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
  const [previewed, setPreviewed] = useState<{ definition: CustomLedgerDefinition; time: number } | null>(null)
  const navigate = useNavigate()
  const { definition } = form
  const setDefinition = (next: CustomLedgerDefinition) => setForm({ ...form, definition: next })
  const { saving, save, finishSaving } = useSaving({ form: { name: form.name.trim(), definition }, start, view })
  const title = mode === 'edit' ? '编辑个性账本' : '新建个性账本'
  useTabTitle(title)
  return (
    <div className="@container grid gap-3">
      <header className="sr-only">
        <h2>{title}</h2>
        <p>{modeLabels[mode]}工作台</p>
        <p>配置名称、日期、指标和组件，保存前可先预览，再确认改动。</p>
      </header>
      <Basics form={form} onChange={setForm}>
        <Button
          type="button"
          variant="outline"
          onClick={() => setPreviewed({ definition: form.definition, time: Date.now() })}
        >
          预览
        </Button>
        <Button type="button" disabled={!save} onClick={save}>
          {saving.isProposing ? '正在生成确认方案' : '保存并查看改动'}
        </Button>
      </Basics>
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
        onConfirmed={finishSaving}
      />
      <div className="grid grid-cols-1 items-start gap-3 @4xl:grid-cols-2">
        <div className="grid min-w-0 gap-3">
          <MetricList definition={definition} onChange={setDefinition} />
          <ComponentList definition={definition} onChange={setDefinition} />
        </div>
        <PreviewCard isAsked={previewed !== null}>
          {previewed && <CustomLedger key={previewed.time} definition={previewed.definition} />}
        </PreviewCard>
      </div>
    </div>
  )
}

interface BasicsProps {
  form: LedgerForm
  onChange: (form: LedgerForm) => void
  /** What can be done with the ledger. */
  children: ReactNode
}

/** One line where there is room; else the days and the template take the second. */
function Basics({ form, onChange, children }: BasicsProps) {
  const navigate = useNavigate()
  const today = useToday()
  const { name, definition } = form
  const { from = '', to = '' } = definition.dataScope.dateRange ?? {}
  const change = (next: CustomLedgerDefinition) => onChange({ ...form, definition: next })
  return (
    <section aria-label="基本信息" aria-description="账本名称和数据期间" className="flex flex-wrap items-center gap-2">
      <BackArrow label="返回列表" className="ml-0" onClick={() => void navigate(addressOf(undefined))} />
      <NamedInput
        label="名称"
        maxLength={160}
        placeholder="例如：经营现金流账本"
        className="w-auto min-w-48 flex-1"
        value={name}
        onChange={({ target }) => onChange({ ...form, name: target.value })}
      />
      <div className="flex flex-wrap items-center gap-2 @max-5xl:order-last @max-lg:grid @max-5xl:w-full @max-lg:grid-cols-2">
        <FilterDay label="开始日期" value={from} onChange={(day) => change(withDay(definition, 'from', day, today))} />
        <FilterDay label="结束日期" value={to} onChange={(day) => change(withDay(definition, 'to', day, today))} />
        <FilterChoice
          label="模板"
          value={definition.template}
          options={CustomLedgerTemplates}
          onChange={(template) => change({ ...definition, template })}
        />
      </div>
      <div className="flex gap-2 @max-lg:w-full @max-lg:*:flex-1">{children}</div>
    </section>
  )
}

interface Saving extends Pick<LedgerEditorProps, 'view' | 'start'> {
  form: LedgerForm
}

function useSaving({ form, start, view }: Saving) {
  const mayManage = useMayManageLedgers()
  const saving = useCustomLedgerViewMutations()
  /** Which version the next save follows: never a colleague's, which nobody has looked at here. */
  const [base, setBase] = useState(view && { viewId: view.id, version: view.latest_version ?? undefined })
  const [proposed, setProposed] = useState(start)
  const [saved, setSaved] = useState(start)
  useUnsavedChanges(JSON.stringify(form) !== JSON.stringify(saved))

  const save = () => {
    setProposed(form)
    saving.propose({
      operation: base ? 'update' : 'create',
      ...form,
      ...(base && { viewId: base.viewId, expectedVersion: base.version }),
    })
  }
  return {
    saving,
    save: mayManage && form.name && !saving.isProposing ? save : undefined,
    finishSaving: (plan: ActionPlan) => {
      setBase(savedBy(plan) ?? base)
      setSaved(proposed)
    },
  }
}

const PreviewCard = ({ isAsked, children }: { isAsked: boolean; children: ReactNode }) => (
  <Card>
    <CardBar title="预览" note={isAsked ? '以下为当前定义的预览结果' : '点击预览后加载真实数据'} />
    <div className="p-card">
      {isAsked ? children : <p className="py-6 text-center text-muted-foreground text-sm">尚未请求预览</p>}
    </div>
  </Card>
)
