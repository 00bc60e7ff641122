/*
 * Shows the AI configurations that belong to single workspaces, one page at a time. The page
 * number is the only state held here: it goes into the query, the list foot changes it, and a new
 * number leads to another read. The rows lie one level down in the answer, so they are taken out
 * before the table gets them.
 */
import { useState } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import {
  aiConfigurationsAdminApi,
  companiesPerPage,
  type WorkspaceAIConfiguration,
} from '#domain/admin/ai/configurations.ts'
import { ListFoot } from '../admin-list-pagination.tsx'
import { choicesFamily } from './use-ai-config.ts'

const columns: Column<WorkspaceAIConfiguration>[] = [
  { title: '工作区', value: ({ workspace_name: name }) => name ?? '未知工作区' },
  { title: '任务类型', value: ({ task_type: task }) => task, isQuiet: true, width: 'w-40' },
  { title: '模型', value: ({ model }) => model, width: 'w-80' },
  {
    title: '状态',
    value: ({ is_active: isActive }) => (isActive ? '已启用' : '已停用'),
    show: ({ is_active: isActive }) => (
      <ToneBadge tone={isActive ? 'primary' : 'neutral'}>{isActive ? '已启用' : '已停用'}</ToneBadge>
    ),
    width: 'w-24',
  },
]

export function WorkspaceOverridesTab() {
  const [page, setPage] = useState(1)
  // Kept under the family that saving the main configuration or changing the failover chain also
  // refreshes, so these rows are read anew after such a write.
  const list = useRead(choicesFamily, aiConfigurationsAdminApi.list, { query: { is_global: 'false', page } })
  return (
    <Card>
      <CardBar title="工作区 AI 配置" note="按工作区覆盖默认模型" />
      <DataTable
        label="工作区 AI 配置"
        what="工作区配置"
        list={{ ...list, data: list.data?.data }}
        columns={columns}
        keyOf={({ id }) => id}
        empty="暂无工作区专属配置"
      />
      <ListFoot list={list.data && { page, total: list.data.total, limit: companiesPerPage }} onPageChange={setPage} />
    </Card>
  )
}
