/*
 * Fills the query cache at startup with announcements and, for members allowed to see them, the AI
 * configurations. The results of the prefetches are not awaited, so a slow answer holds nothing
 * up.
 */
import type { QueryClient } from '@tanstack/react-query'
import { CachePolicies } from '#client/core/cache/client.ts'
import { call } from '#client/core/request/call.ts'
import { getTokens } from '#client/core/request/tokens.ts'
import { workspaceStore } from '#client/core/workspace/store.ts'
import { aiConfigurationsApi } from '#domain/ai/api.ts'
import { hasPermission } from '#domain/permissions.ts'
import { announcementOptions } from './announcements.ts'

const briefly = { ...CachePolicies.SHORT, retry: false }

/** Small answers that several screens begin with. Whatever fails is read again where it is needed. */
export function prefetchStartupData(client: QueryClient): void {
  // Signed out, the requests would be refused, so none is sent.
  if (!getTokens().access) return
  void client.prefetchQuery(announcementOptions)
  const { currentMember } = workspaceStore.getState()
  // Announcements need no workspace and are already on their way; what follows needs a member with
  // ai:view.
  if (!currentMember || !hasPermission(currentMember.permissions, 'ai:view')) return
  const { workspace_id } = currentMember
  void client.prefetchQuery({
    ...briefly,
    queryKey: ['ai-configurations', workspace_id],
    // Retries are off here as well as in the query options, so a failure ends after one request.
    queryFn: ({ signal }) => call(aiConfigurationsApi.list, { query: { workspace_id }, signal, retry: false }),
  })
}
