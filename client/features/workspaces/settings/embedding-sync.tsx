import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { reportError, showWarning } from '#client/core/errors/report.ts'
import { appLogger } from '#client/core/logger.ts'
import { call } from '#client/core/request/call.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { dismissToast, toast } from '#client/ui/toaster.tsx'
import { Tooltip, TooltipContent, TooltipProvider, TooltipTrigger } from '#client/ui/tooltip.tsx'
import { aiConfigurationsApi, type EmbeddingBatchResult, learningCasesApi } from '#domain/ai/api.ts'

const loadingToast = 'embedding-sync'
const action = '同步向量'

export function useEmbeddingSync() {
  const [isSyncing, setSyncing] = useState(false)
  const workspace_id = useWorkspaceId()
  const { data: configurations = [] } = useQuery({
    queryKey: ['ai-configurations', workspace_id],
    queryFn: ({ signal }) => call(aiConfigurationsApi.list, { query: { workspace_id }, signal }),
    enabled: workspace_id !== '',
  })
  const canSync = configurations.some(({ task_type, is_active }) => task_type === 'embedding' && is_active)

  const syncEmbeddings = async (workspaceId: string | undefined) => {
    if (!workspaceId) return showWarning('未找到当前工作区')
    if (!canSync) {
      return showWarning('请先配置并启用 Embedding 模型', {
        description: '在 AI 配置中添加一个任务类型为 "Embedding向量化" 的配置',
        duration: 5000,
      })
    }
    setSyncing(true)
    const start = performance.now()
    toast('正在准备同步学习案例...', {
      id: loadingToast,
      description: '正在连接AI服务...',
      duration: Number.POSITIVE_INFINITY,
    })
    try {
      const body = { action: 'batch_embed', workspace_id: workspaceId } as const
      const result = await call(learningCasesApi.generateEmbeddings, { body, timeoutMs: 180_000 })
      dismissToast(loadingToast)
      tellResult(result, ((performance.now() - start) / 1000).toFixed(1))
    } catch (error) {
      dismissToast(loadingToast)
      appLogger.error('Sync embeddings exception:', error)
      reportError(error, { action })
    } finally {
      setSyncing(false)
    }
  }
  return { isSyncing, syncEmbeddings, canSync, hasConfigurations: configurations.length > 0 }
}

function tellResult({ success, error, data }: EmbeddingBatchResult, seconds: string) {
  if (!success) return reportError(new Error(error || '未知错误,请检查网络连接'), { action })
  const { processed, total, failed, model, message, errors } = data
  if (processed === 0) {
    return toast('暂无需要同步的数据', { description: message || '所有学习案例已完成向量化', duration: 4000 })
  }
  toast(`成功同步 ${processed}/${total} 条记录${failed > 0 ? `, ${failed} 条失败` : ''}`, {
    variant: 'success',
    description: `用时 ${seconds}秒 · 使用模型: ${model || 'text-embedding-3-small'}`,
    duration: 6000,
  })
  if (errors.length > 0) {
    appLogger.error('Embedding errors:', errors)
    showWarning('部分记录同步失败', { description: `${errors.length} 条记录处理失败,已记录到控制台`, duration: 5000 })
  }
}

interface EmbeddingSyncButtonProps {
  isSyncing: boolean
  hasConfigurations: boolean
  onSync: () => void
  disabled?: boolean
}

export const EmbeddingSyncButton = ({ isSyncing, hasConfigurations, onSync, disabled }: EmbeddingSyncButtonProps) => (
  <TooltipProvider>
    <Tooltip>
      {/* A disabled button has no pointer events, so its frame opens the tooltip. */}
      <TooltipTrigger asChild>
        <span>
          <Button
            type="button"
            variant="outline"
            disabled={disabled || isSyncing || !hasConfigurations}
            onClick={onSync}
          >
            {isSyncing && <LoadingIndicator />}
            {isSyncing ? '同步中...' : '同步案例'}
          </Button>
        </span>
      </TooltipTrigger>
      <TooltipContent className="grid gap-1">
        <p className="font-semibold">同步学习案例向量</p>
        <p className="text-muted-foreground">
          将你的校正记录转换为向量表示，使AI能通过相似案例学习，持续提升记账准确性
        </p>
      </TooltipContent>
    </Tooltip>
  </TooltipProvider>
)
