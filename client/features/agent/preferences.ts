import { queryClient } from '#client/core/cache/client.ts'
import { currentWorkspaceId } from '#client/core/company/current-id.ts'
import { reading, useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { type AgentPreferences, agentPreferencesApi } from '#domain/agent/api.ts'

const family = 'agent-preferences'

const keyNow = () => reading(family, agentPreferencesApi.read, currentWorkspaceId() ?? '').queryKey

/** How this person wants the assistant to work in this company. */
export function useAgentPreferences() {
  const { data, ...query } = useRead(family, agentPreferencesApi.read)
  return { ...query, data: data?.preferences }
}

/** Takes the changed fields only. */
export const useUpdateAgentPreferences = () =>
  useWrite(agentPreferencesApi.change, {
    action: '保存 AI 偏好',
    onDone: (answer) => void queryClient.setQueryData(keyNow(), answer),
  })

/** Answers come word by word unless somebody is known not to want it. */
export const prefersStreaming = (): boolean =>
  queryClient.getQueryData<{ preferences: AgentPreferences }>(keyNow())?.preferences.streaming_enabled ?? true
