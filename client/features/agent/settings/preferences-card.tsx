/*
 * Shows the assistant preferences of the current person and saves each change as soon as it is
 * made. The card loads them and hands the known values to the rows, which display those values and
 * keep no copy of their own. A changed row sends just its own field. The permission to change is
 * asked once and passed down, so that the rows lock together.
 */
import { type ReactNode, useId } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { SettingRow } from '#client/ui/setting-row.tsx'
import { Switch } from '#client/ui/switch.tsx'
import { type AgentPreferences, agentPreferencesApi } from '#domain/agent/api.ts'
import { optionsOf } from '#domain/options.ts'
import { useAgentPreferences, useUpdateAgentPreferences } from '../preferences.ts'
import { RetentionDays } from './retention-days.tsx'

const details = optionsOf({ concise: '简洁', balanced: '平衡', detailed: '详细' })

/**
 * The literal types kept by "as const" are what SwitchRowProps takes its field names from. A field
 * added here must therefore be a boolean of AgentPreferences, or known[field] no longer fits the
 * switch.
 */
const switches = [
  {
    field: 'streaming_enabled',
    name: '启用流式输出',
    hint: '逐字显示 AI 回复，网络中断时会保留已收到内容。',
  },
  {
    field: 'auto_resume_runs',
    name: '自动显示可恢复任务',
    hint: '重新进入会话时显示运行中或中断的 Agent 请求。',
  },
  {
    field: 'memory_enabled',
    name: '启用对话记忆',
    hint: '允许 Agent 在同一工作区内使用长期偏好辅助回答。',
  },
] as const

export function PreferencesCard() {
  const preferences = useAgentPreferences()
  return (
    <Card>
      <CardBar title="AI 对话偏好" note="管理当前工作区内你的 Agent 对话体验、记忆和安全确认。" />
      <ListState
        list={preferences}
        what="AI 对话偏好"
        loading={<p className="p-card text-muted-foreground text-sm">正在加载 AI 对话偏好...</p>}
      >
        {(known) => <Preferences known={known} />}
      </ListState>
    </Card>
  )
}

/**
 * Rendered only through the function given to ListState, so the rows can rely on having
 * preferences and need no case for missing ones.
 */
function Preferences({ known }: { known: AgentPreferences }) {
  const { may } = usePermissions()
  const isReadOnly = !may(agentPreferencesApi.change)
  return (
    <>
      <DetailRow known={known} isReadOnly={isReadOnly} />
      {switches.map((row) => (
        <PreferenceSwitchRow key={row.field} {...row} known={known} isReadOnly={isReadOnly} />
      ))}
      <ConfirmationRow />
      <RetentionDays days={known.history_retention_days} isReadOnly={isReadOnly} />
    </>
  )
}

interface RowProps {
  known: AgentPreferences
  isReadOnly: boolean
}

function DetailRow({ known, isReadOnly }: RowProps) {
  const id = useId()
  const { mutate, isPending } = useUpdateAgentPreferences()
  return (
    <SettingRow name="回答详细程度" htmlFor={id}>
      <Choice
        id={id}
        className="w-28 shrink-0"
        options={details}
        value={known.response_detail}
        disabled={isReadOnly || isPending}
        onChange={(response_detail) => mutate({ body: { response_detail } })}
      />
    </SettingRow>
  )
}

interface SwitchRowProps extends RowProps {
  field: (typeof switches)[number]['field']
  name: string
  hint: ReactNode
}

/**
 * The field name becomes the key of the request: turning off memory_enabled sends {
 * memory_enabled: false } and leaves the other preferences out. The switch shows what is known, so
 * it moves for good only once the preferences passed in have changed.
 */
function PreferenceSwitchRow({ field, name, hint, known, isReadOnly }: SwitchRowProps) {
  const id = useId()
  const { mutate, isPending } = useUpdateAgentPreferences()
  return (
    <SettingRow name={name} hint={hint} htmlFor={id}>
      <Switch
        id={id}
        checked={known[field]}
        disabled={isReadOnly || isPending}
        onCheckedChange={(isOn) => mutate({ body: { [field]: isOn } })}
      />
    </SettingRow>
  )
}

/**
 * Takes no preferences and has no handler: the switch is fixed as checked and disabled, whatever
 * the permissions are.
 */
function ConfirmationRow() {
  const id = useId()
  const why = '始终开启：附件里的文字也会进入对话，写入只能由您决定。'
  return (
    <SettingRow name="业务操作前确认" hint={`涉及凭证、合同、报销等业务写入前要求明确确认。${why}`} htmlFor={id}>
      <Switch id={id} checked disabled />
    </SettingRow>
  )
}
