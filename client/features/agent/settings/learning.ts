import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { workspaceLearningApi } from '#domain/learning/api.ts'

const family = 'workspace-learning'
/** What people are offered when they type a voucher follows from it, too. */
const refreshes = [family, 'bookkeeping-defaults']

export const useWorkspaceLearning = () => useRead(family, workspaceLearningApi.read)

/** Takes the one changed setting. */
export const useUpdateWorkspaceLearningSettings = () =>
  useWrite(workspaceLearningApi.changeSettings, { action: '保存学习设置', refreshes: [...refreshes, 'workspaces'] })

export const useDisableLearningItem = () =>
  useWrite(workspaceLearningApi.disable, { action: '停用学习内容', done: '已停用', refreshes })

export const useRedactLearningItem = () =>
  useWrite(workspaceLearningApi.redact, { action: '删除学习内容', done: '内容已删除', refreshes })
