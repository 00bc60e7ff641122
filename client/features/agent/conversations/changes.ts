/*
 * Provides the hooks that change conversations and their folders, each with the words to report
 * and the list family to refresh. Archiving, restoring and deleting have to deal with two stores:
 * conversations kept by the service and those on this machine, told apart by isLocalSession.
 * changeSession handles one and changeSessions a mixed batch; both ask the service first and touch
 * the local store and the drafts afterwards. Creating, renaming, pinning, moving and the folder
 * changes go to their endpoints alone.
 */
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { notPossible } from '#client/core/request/api-error.ts'
import { call } from '#client/core/request/call.ts'
import {
  agentSessionListApi,
  type ConversationAction,
  type ConversationChange,
  sessionFoldersApi,
} from '#domain/agent/conversations/list.ts'
import { type AgentScope, useAgentScope } from '../local/scope.ts'
import { archiveLocalSession, deleteLocalSession, findLocalSession, restoreLocalSession } from '../local/sessions.ts'
import { dropDrafts } from '../state/state.ts'
import { isLocalSession } from './chats.ts'
import { sessionFamily } from './list.ts'

const unknown = '本地会话不存在'
/**
 * This table, outcomes and endpoints are all looked up by the same action, so a new action needs
 * an entry in each.
 */
const onThisMachine = { archive: archiveLocalSession, restore: restoreLocalSession, delete: deleteLocalSession }
const outcomes = { archive: 'archived', restore: 'active', delete: 'deleted' } as const
const endpoints = {
  archive: agentSessionListApi.archive,
  restore: agentSessionListApi.restore,
  delete: agentSessionListApi.remove,
}

async function changeSession(
  action: ConversationAction,
  scope: AgentScope | null,
  id: string,
): Promise<ConversationChange> {
  const isLocal = isLocalSession(id)
  // If the service refuses, the error leaves here, before the local copy or the drafts have
  // changed.
  const answer = isLocal ? undefined : await call(endpoints[action], { params: { id } })
  // Of a conversation that the service keeps there may be a copy here.
  const isKnownHere = onThisMachine[action](scope, id)
  // For a conversation of the service it is no matter whether a copy was found; for a local one,
  // not found means that nothing was done.
  if (isLocal && !isKnownHere) throw notPossible(unknown)
  if (action === 'delete') dropDrafts([id])
  // A local change has no answer from the service, so one of the same form is made up from
  // outcomes.
  return answer ?? { success: true, session_id: id, status: outcomes[action] }
}

/**
 * The three words are the name of the action, the short report and the longer one. The id given to
 * the hook's work also names the record concerned.
 */
function useSessionChange(action: ConversationAction, [name, done, more]: [name: string, done: string, more: string]) {
  const scope = useAgentScope()
  const outcome = { action: name, done, more, refreshes: [sessionFamily], recordOf: (id: string) => id }
  return useWork((id: string) => changeSession(action, scope, id), outcome)
}

export const useArchiveAgentSession = () => useSessionChange('archive', ['归档', '已归档', '会话已移入归档'])
export const useRestoreAgentSession = () => useSessionChange('restore', ['恢复', '已恢复', '会话已恢复到历史会话'])
export const useDeleteAgentSession = () => useSessionChange('delete', ['删除', '已删除', '会话已删除'])

interface AgentSessionBatch {
  action: ConversationAction
  sessionIds: readonly string[]
}

async function changeSessions(scope: AgentScope | null, { action, sessionIds }: AgentSessionBatch) {
  const local = sessionIds.filter(isLocalSession)
  // Checked before anything is changed, so one unknown local id stops the whole batch, including
  // the part for the service.
  if (local.some((id) => !findLocalSession(scope, id))) throw notPossible(unknown)
  const session_ids = sessionIds.filter((id) => !isLocalSession(id))
  // With only local conversations the service is not called at all.
  const { affected_session_ids: affected } =
    session_ids.length > 0
      ? await call(agentSessionListApi.batch, { body: { action, session_ids } })
      : { affected_session_ids: [] }
  // Counts what the service reports as affected, not what was asked of it: three sent with two
  // affected, plus one local, make three. Only these lose their local copies and drafts.
  const affectedSessionIds = [...affected, ...local]
  for (const id of affectedSessionIds) onThisMachine[action](scope, id)
  if (action === 'delete') dropDrafts(affectedSessionIds)
  return { success: true, action, affectedSessionIds, affectedCount: affectedSessionIds.length } as const
}

const batches = { archive: '批量归档完成', restore: '批量恢复完成', delete: '批量删除完成' }

export function useBatchAgentSessions() {
  const scope = useAgentScope()
  return useWork((batch: AgentSessionBatch) => changeSessions(scope, batch), {
    action: '批量操作',
    done: ({ action }) => batches[action],
    // The number comes from the result, so it can be lower than the number selected.
    more: ({ affectedCount }) => `已处理 ${affectedCount} 个会话`,
    refreshes: [sessionFamily],
  })
}

const refreshes = [sessionFamily]

export const useCreateAgentSession = () =>
  useWrite(agentSessionListApi.create, {
    action: '新建对话',
    done: '已新建对话',
    // The words follow the session that the service returns: without a folderId it is reported
    // simply as created.
    more: ({ session }) => (session.folderId ? '新对话已创建到文件夹中' : '新对话已创建'),
    refreshes,
  })

export const useRenameAgentSession = () =>
  useWrite(agentSessionListApi.rename, { action: '重命名', done: '已重命名', more: '会话名称已更新', refreshes })

export const usePinAgentSession = () =>
  useWrite(agentSessionListApi.pin, {
    action: '固定会话',
    // One endpoint both pins and unpins, so the returned state tells which of the two happened.
    done: ({ session }) => (session.pinned ? '已固定' : '已取消固定'),
    more: ({ session }) => (session.pinned ? '会话已固定到顶部' : '会话已取消固定'),
    refreshes,
  })

export const useMoveAgentSession = () =>
  useWrite(agentSessionListApi.move, {
    action: '移动会话',
    done: '已移动会话',
    // A session that comes back without a folderId now stands among the unfiled ones.
    more: ({ session }) => (session.folderId ? '会话已移动到文件夹' : '会话已移动到未分类'),
    refreshes,
  })

export const useCreateSessionFolder = () =>
  useWrite(sessionFoldersApi.create, {
    action: '新建文件夹',
    done: '已创建文件夹',
    more: ({ folder }) => folder.name,
    refreshes,
  })

export const useUpdateSessionFolder = () =>
  useWrite(sessionFoldersApi.update, {
    action: '重命名文件夹',
    done: '已重命名文件夹',
    more: '文件夹名称已更新',
    refreshes,
  })

/**
 * Refreshing the session family matters here beyond the folder itself, as the conversations in it
 * are reported as moved to the unfiled ones.
 */
export const useDeleteSessionFolder = () =>
  useWrite(sessionFoldersApi.remove, {
    action: '删除文件夹',
    done: '已删除文件夹',
    more: '其中的会话已移至未分类',
    refreshes,
  })
