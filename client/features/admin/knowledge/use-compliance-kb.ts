/*
 * Reads the knowledge list and offers the writes that change its entries. All six writes name the
 * same two families to refresh, so a change reaches both the list and the regulation candidates; a
 * new write that alters entries needs them too. Polling rests on isBeingIndexed, so indexing under
 * way is followed without a reload.
 */
import type { z } from 'zod'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { complianceKbApi, type KnowledgeListPage } from '#domain/legal/knowledge/api.ts'
import type { ComplianceKbItem } from '#domain/legal/knowledge/entry.ts'

const knowledgeFamily = 'admin-compliance-kb'
/** What has become of handed-off changes shows the entries' state, too. */
const refreshes = [knowledgeFamily, 'admin-regulation-candidates']

type Filters = Partial<z.output<NonNullable<typeof complianceKbApi.list.query>>>

export const isBeingIndexed = ({ vectorization_status: status }: ComplianceKbItem): boolean =>
  status === 'queued' || status === 'processing'

/** While an entry's index is made, the list looks again by itself. */
export const useComplianceKbList = (query: Filters) =>
  useRead(
    knowledgeFamily,
    complianceKbApi.list,
    { query },
    {
      // Looks again after 3000 ms while at least one item in the latest answer is queued or
      // processing. With none, or before any data has come, false leaves the timer off.
      refetchInterval: ({ state }) =>
        (state.data as KnowledgeListPage | undefined)?.items.some(isBeingIndexed) ? 3000 : false,
    },
  )

export const useCreateComplianceKbItem = () =>
  useWrite(complianceKbApi.create, { action: '创建合规知识库条目', done: '已创建', refreshes })
export const useUpdateComplianceKbItem = () =>
  useWrite(complianceKbApi.update, { action: '更新合规知识库条目', done: '已更新', refreshes })
export const useReviewComplianceKbItem = () =>
  useWrite(complianceKbApi.review, { action: '审核', done: '已审核，可发布', refreshes, isStep: true })
export const usePublishComplianceKbItem = () =>
  useWrite(complianceKbApi.publish, { action: '发布', done: '已发布', refreshes, isStep: true })
export const useQueueComplianceKbIndexing = () =>
  useWrite(complianceKbApi.vectorize, { action: '重新建立检索索引', done: '已加入检索索引队列', refreshes })
export const useDeleteComplianceKbItem = () =>
  useWrite(complianceKbApi.remove, { action: '删除合规知识库条目', done: '已删除', refreshes })
