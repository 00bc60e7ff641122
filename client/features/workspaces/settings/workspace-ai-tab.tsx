import { useId, useState } from 'react'
import { refresh } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace, useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { useUpdateWorkspace } from '#client/core/workspace-changes/update-workspace.ts'
import { ExternalLink } from '#client/shell/external-link.tsx'
import { docsPageUrl } from '#client/shell/site-links.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { HelpTip } from '#client/ui/help-tip.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageIntro } from '#client/ui/page-intro.tsx'
import { Switch } from '#client/ui/switch.tsx'
import { type AIConfiguration, aiConfigurationsApi } from '#domain/ai/api.ts'
import type { Workspace } from '#domain/workspaces/api.ts'
import { EmbeddingSyncButton, useEmbeddingSync } from './embedding-sync.tsx'
import { ModelSelector } from './model-selector.tsx'

const family = 'ai-configurations'

const useAllowedModels = () => useRead('allowed-models', aiConfigurationsApi.allowedModels)

export function WorkspaceAiTab() {
  const { currentWorkspace } = useWorkspace()
  const model = useRead(family, aiConfigurationsApi.effective, { query: { task_type: 'bookkeeping' } })
  const loading = <LoadingIndicator size="large" tone="muted" className="py-16" />
  if (!currentWorkspace) return loading
  return (
    <ListState list={model} what="AI 配置" loading={loading}>
      {(configuration) => <AiSettings workspace={currentWorkspace} configuration={configuration} />}
    </ListState>
  )
}

interface AiSettingsProps {
  workspace: Workspace
  configuration: AIConfiguration | null
}

function AiSettings({ workspace, configuration }: AiSettingsProps) {
  const isOn = workspace.ai_features_enabled !== false
  return (
    <div className="grid gap-4">
      <PageIntro title="AI 配置" text="管理 AI 模型选择和智能学习设置">
        <Button asChild variant="link" className="px-0">
          <ExternalLink href={docsPageUrl('algorithmDisclosure')}>查看算法说明</ExternalLink>
        </Button>
      </PageIntro>
      <MasterSwitch isOn={isOn} />
      <ModelCard isOn={isOn} configuration={configuration} />
      <LearningCard isOn={isOn} isLearning={workspace.embedding_enabled === true} />
    </div>
  )
}

function MasterSwitch({ isOn }: { isOn: boolean }) {
  const { canManageSettings } = usePermissions()
  const { mutate, isPending } = useUpdateWorkspace({
    successMessage: isOn ? 'AI 功能已关闭，您仍可手动记账' : 'AI 功能已启用',
  })
  return (
    <Card>
      <CardHeader className="flex-row items-start justify-between gap-4">
        <div>
          <CardTitle>AI 功能总开关</CardTitle>
          <CardDescription>控制所有 AI 功能（智能记账、OCR 识别、AI 咨询）。关闭后您仍可手动记账。</CardDescription>
        </div>
        <Switch
          aria-label="AI 功能总开关"
          disabled={!canManageSettings || isPending}
          checked={isOn}
          onCheckedChange={(ai_features_enabled) => mutate({ ai_features_enabled })}
        />
      </CardHeader>
      {!isOn && (
        <CardContent>
          <p className="rounded-card bg-warning/10 px-3 py-2 text-sm">
            AI 功能已关闭。智能记账、OCR 识别、AI 咨询等功能将不可用。您仍可以手动录入凭证。
          </p>
        </CardContent>
      )}
    </Card>
  )
}

function ModelCard({ isOn, configuration }: { isOn: boolean; configuration: AIConfiguration | null }) {
  const { canManageSettings } = usePermissions()
  const allowed = useAllowedModels()
  const [isChoosing, setChoosing] = useState(false)
  const canOverride = allowed.data?.allow_workspace_model_override === true
  const { mutate, isPending } = useWrite(aiConfigurationsApi.overrideModel, {
    action: '更新AI模型',
    done: ({ model }) => `模型已切换为 ${model}`,
    onDone: () => setChoosing(false),
    refreshes: [family],
  })
  const reason = !isOn
    ? 'AI 功能已关闭，请先启用 AI 功能'
    : canOverride
      ? undefined
      : '管理员已锁定模型选择，如需更改请联系系统管理员'
  return (
    <Card>
      <CardHeader>
        <CardTitle>模型选择</CardTitle>
        <CardDescription>选择用于智能记账的 AI 模型</CardDescription>
      </CardHeader>
      <CardContent className="grid gap-3">
        <div className="flex flex-wrap items-center justify-between gap-3 rounded-card border p-3">
          <div className="min-w-0">
            <p className="flex flex-wrap items-center gap-2 font-medium text-body">
              <span className="break-all">{configuration?.model ?? '未配置'}</span>
              {configuration?.is_active && <ToneBadge tone="success">活跃</ToneBadge>}
              {configuration?.source === 'global' && <ToneBadge>全局</ToneBadge>}
            </p>
            {configuration?.provider && (
              <p className="text-muted-foreground text-sm">Provider: {configuration.provider}</p>
            )}
          </div>
          <span title={reason}>
            <Button
              type="button"
              variant="outline"
              disabled={!canManageSettings || reason !== undefined}
              onClick={() => setChoosing(true)}
            >
              更换模型
            </Button>
          </span>
        </div>
        {!canOverride && (
          <p className="text-muted-foreground text-sm">
            模型选择已由管理员锁定。如需更改 API Key、服务商或解锁模型选择，请联系系统管理员。
          </p>
        )}
        {canOverride && !configuration && (
          <p className="text-muted-foreground text-sm">
            AI 配置由管理员统一管理。如需更改 API Key 或服务商，请联系系统管理员。
          </p>
        )}
        {isChoosing && (
          <ModelSelector
            value={configuration?.model}
            models={allowed.data?.allowed_models ?? []}
            taskType="bookkeeping"
            disabled={isPending}
            isLoading={allowed.isFetching}
            onRefresh={() => void allowed.refetch()}
            onChange={(model) => mutate({ body: { task_type: 'bookkeeping', model } })}
          />
        )}
      </CardContent>
    </Card>
  )
}

function LearningCard({ isOn, isLearning }: { isOn: boolean; isLearning: boolean }) {
  const id = useId()
  const { canManageSettings } = usePermissions()
  const { mutate, isPending } = useUpdateWorkspace({
    successMessage: isLearning ? '智能学习已禁用' : '智能学习已启用',
    onSaved: () => void refresh(['workspace-learning']),
  })
  return (
    <Card>
      <CardHeader className="flex-row items-start justify-between gap-4">
        <div>
          <CardTitle className="flex items-center gap-1">
            <label htmlFor={id}>智能学习</label>
            <HelpTip label="智能学习">启用后，AI 将自动学习您的记账习惯，匹配相似历史案例，提升记账准确性。</HelpTip>
          </CardTitle>
          <CardDescription>AI 会从历史凭证中学习，自动匹配相似交易</CardDescription>
        </div>
        <Switch
          id={id}
          disabled={!canManageSettings || !isOn || isPending}
          checked={isLearning}
          onCheckedChange={(embedding_enabled) => mutate({ embedding_enabled })}
        />
      </CardHeader>
      {isOn && isLearning && <LearningSync />}
    </Card>
  )
}

function LearningSync() {
  const workspaceId = useWorkspaceId()
  const { canManageSettings } = usePermissions()
  const { isSyncing, hasConfigurations, syncEmbeddings } = useEmbeddingSync()
  return (
    <CardContent className="flex flex-wrap items-center justify-between gap-3">
      <p className="text-muted-foreground text-sm">同步历史凭证到知识库</p>
      <EmbeddingSyncButton
        isSyncing={isSyncing}
        hasConfigurations={hasConfigurations}
        disabled={!canManageSettings}
        onSync={() => void syncEmbeddings(workspaceId)}
      />
    </CardContent>
  )
}
