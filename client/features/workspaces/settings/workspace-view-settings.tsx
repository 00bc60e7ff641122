import { type ReactNode, useId, useState } from 'react'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { useUpdateWorkspace } from '#client/core/workspace-changes/update-workspace.ts'
import { useUnsavedChanges } from '#client/shell/tabs/unsaved-changes.ts'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { Switch } from '#client/ui/switch.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { jurisdictionOf } from '#domain/jurisdictions/index.ts'
import { enterpriseScaleLabel } from '#domain/workspaces/options.ts'
import {
  AdvancedPayrollFeatures,
  CorePayrollFeatures,
  defaultPayrollFeatures,
  type PayrollFeature,
  togglePayrollGroup,
} from '#domain/workspaces/payroll-features.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { type ViewChoices, viewChanges, viewChoicesOf } from '#domain/workspaces/view-choices.ts'
import { JurisdictionFeatureNotice } from '../jurisdiction-feature-notice.tsx'
import { EnterpriseVerificationCard } from './enterprise-verification-card.tsx'

export function WorkspaceViewSettings() {
  const { currentWorkspace } = useWorkspace()
  return currentWorkspace ? <ViewSettings workspace={currentWorkspace} /> : null
}

/** Like the profile's editor, it compares the choices with those that the user saw when beginning to change them. */
function useViewEditing(workspace: Workspace) {
  const [draft, setDraft] = useState<{ before: ViewChoices; chosen: ViewChoices } | null>(null)
  const { mutateAsync, isPending } = useUpdateWorkspace({
    workspaceId: workspace.id,
    action: '保存视图设置',
    successMessage: '视图设置已保存',
  })
  const saved = viewChoicesOf(workspace)
  const changes = draft ? viewChanges(draft.before, draft.chosen) : {}
  const isChanged = Object.keys(changes).length > 0
  useUnsavedChanges(isChanged)

  const { before, chosen } = isChanged && draft ? draft : { before: saved, chosen: saved }
  const save = () =>
    mutateAsync(changes).then(
      () => setDraft(null),
      () => undefined,
    )
  return {
    shown: chosen,
    isChanged,
    isPending,
    save,
    choose: (changed: Partial<ViewChoices>) => setDraft({ before, chosen: { ...chosen, ...changed } }),
  }
}

function ViewSettings({ workspace }: { workspace: Workspace }) {
  const { shown, isChanged, isPending, save, choose } = useViewEditing(workspace)
  const jurisdiction = jurisdictionOf(workspace)
  const { enterprise_scale: scale } = workspace
  const saveButton = (
    <Button type="button" disabled={!isChanged || isPending} onClick={() => void save()}>
      {isPending ? '保存中...' : '保存更改'}
    </Button>
  )
  const timeline = (
    <SwitchCard
      title="合规时间轴"
      description="在现有日历待办中增加时间轴视图，沿用税务、法务、合同和自定义事项；不会创建独立项目管理模块。"
      label="启用时间轴视图"
      help="启用后，从“日历待办”页面的“时间轴视图”查看同一批事项。默认仍保留日历视图。"
      checked={shown.timeline}
      onChange={(timeline) => choose({ timeline })}
    />
  )
  if (jurisdiction !== 'CN') {
    return (
      <div className="grid gap-4">
        {timeline}
        <EnterpriseVerificationCard workspaceId={workspace.id} />
        <JurisdictionFeatureNotice
          jurisdiction={jurisdiction}
          title="工作区视图已按司法辖区自动适配"
          description="中国内地薪酬个税标签不适用于当前工作区；导航、税务入口和本位币均由同一司法辖区资料驱动。"
        />
        <div className="flex justify-end">{saveButton}</div>
      </div>
    )
  }
  return (
    <div className="grid gap-4">
      {timeline}
      <EnterpriseVerificationCard workspaceId={workspace.id} />
      <Alert>
        <AlertDescription>
          根据企业规模和业务特点，自定义显示的功能模块。禁用的功能将在薪酬个税页面中隐藏。
          {scale && (
            <span className="ml-1 inline-flex items-center gap-1">
              当前企业规模：<ToneBadge>{enterpriseScaleLabel(scale)}</ToneBadge>
            </span>
          )}
        </AlertDescription>
      </Alert>
      <SwitchCard
        title="跨境业务"
        description="在现有业务伙伴、交易往来、银行对账和资料页面中增加跨辖区工作上下文。"
        label="跨境业务"
        help="默认关闭。启用后只编排现有跨辖区业务上下文。"
        checked={shown.crossBorder}
        onChange={(crossBorder) => choose({ crossBorder })}
      />
      <PayrollCard
        selection={shown.payrollFeatures}
        onChange={(payrollFeatures) => choose({ payrollFeatures })}
        onReset={() => {
          choose({ payrollFeatures: defaultPayrollFeatures(scale) })
          toast('已恢复为默认配置')
        }}
      >
        {saveButton}
      </PayrollCard>
      {['📋 发票管理模块', '📊 财务报表模块'].map((title) => (
        <Card key={title} className="opacity-60">
          <CardHeader>
            <CardTitle>{title}</CardTitle>
            <CardDescription>即将推出</CardDescription>
          </CardHeader>
        </Card>
      ))}
    </div>
  )
}

interface SwitchCardProps {
  title: string
  description: string
  label: string
  help: string
  checked: boolean
  onChange: (checked: boolean) => void
}

function SwitchCard({ title, description, label, help, checked, onChange }: SwitchCardProps) {
  const id = useId()
  return (
    <Card>
      <CardHeader>
        <CardTitle>{title}</CardTitle>
        <CardDescription>{description}</CardDescription>
      </CardHeader>
      <CardContent className="flex items-start justify-between gap-4">
        <div>
          <label htmlFor={id} className="font-medium text-body">
            {label}
          </label>
          <p className="text-muted-foreground text-sm">{help}</p>
        </div>
        <Switch id={id} checked={checked} onCheckedChange={onChange} />
      </CardContent>
    </Card>
  )
}

interface PayrollCardProps {
  selection: readonly string[]
  onChange: (selection: string[]) => void
  onReset: () => void
  children: ReactNode
}

const groups = [
  { title: '核心功能', features: CorePayrollFeatures },
  { title: '高级功能', features: AdvancedPayrollFeatures },
]

function PayrollCard({ selection, onChange, onReset, children }: PayrollCardProps) {
  const toggle = (key: string) =>
    onChange(selection.includes(key) ? selection.filter((one) => one !== key) : [...selection, key])
  const isAllOn = (features: readonly PayrollFeature[]) => features.every(({ key }) => selection.includes(key))
  return (
    <Card>
      <CardHeader>
        <CardTitle>💼 薪酬个税模块</CardTitle>
        <CardDescription>管理薪酬个税页面中显示的功能标签</CardDescription>
      </CardHeader>
      <CardContent className="grid gap-5">
        <div className="flex flex-wrap items-center gap-2">
          <span className="mr-1 font-medium text-body">批量操作</span>
          {groups.map(({ title, features }) => (
            <Button
              key={title}
              type="button"
              variant="outline"
              size="sm"
              onClick={() => onChange(togglePayrollGroup(selection, features))}
            >
              {isAllOn(features) ? '禁用' : '启用'}所有{title}
            </Button>
          ))}
        </div>
        {groups.map(({ title, features }) => (
          <section key={title} className="grid gap-1">
            <h3 className="flex items-center gap-2 font-medium text-body">
              {title}
              <ToneBadge>
                {features.filter(({ key }) => selection.includes(key)).length}/{features.length} 已启用
              </ToneBadge>
            </h3>
            <ul className="grid gap-x-8 sm:grid-cols-2">
              {features.map(({ key, ...feature }) => (
                <FeatureRow key={key} {...feature} isOn={selection.includes(key)} onToggle={() => toggle(key)} />
              ))}
            </ul>
          </section>
        ))}
        <div className="flex flex-wrap justify-end gap-2">
          <Button type="button" variant="ghost" onClick={onReset}>
            恢复默认设置
          </Button>
          {children}
        </div>
      </CardContent>
    </Card>
  )
}

interface FeatureRowProps extends Omit<PayrollFeature, 'key'> {
  isOn: boolean
  onToggle: () => void
}

function FeatureRow({ label, required = false, hint, isOn, onToggle }: FeatureRowProps) {
  const id = useId()
  return (
    <li className="flex items-center justify-between gap-3 border-b py-2">
      <div className="min-w-0">
        <label htmlFor={id} className={required ? 'font-semibold text-body' : 'text-body'}>
          {label}
        </label>
        {required && <ToneBadge className="ml-2">必需</ToneBadge>}
        {hint && <p className="text-muted-foreground text-xs">{hint}</p>}
      </div>
      <Switch id={id} checked={isOn} disabled={required} onCheckedChange={onToggle} />
    </li>
  )
}
