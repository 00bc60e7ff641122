import { keepPreviousData, useMutation, useQuery, useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { reportError } from '#client/core/errors/report.ts'
import { call } from '#client/core/request/call.ts'
import { getTokens } from '#client/core/request/tokens.ts'
import { toast } from '#client/ui/toaster.tsx'
import { devices } from '#domain/account/api.ts'

export const DEVICE_SESSIONS_PAGE_SIZE = 10
const family = 'profile-sessions'

function useRevocation<Target>(revoke: (target: Target) => Promise<unknown>, done: string, action: string) {
  const client = useQueryClient()
  return useMutation({
    mutationFn: revoke,
    onSuccess: () => {
      void client.invalidateQueries({ queryKey: [family] })
      toast(done, { variant: 'success' })
    },
    onError: (error) => reportError(error, { action }),
  })
}

export function useDeviceSessions() {
  const [page, setPage] = useState(1)
  const list = useQuery({
    queryKey: [family, page],
    queryFn: ({ signal }) => call(devices.list, { query: { page, limit: DEVICE_SESSIONS_PAGE_SIZE }, signal }),
    placeholderData: keepPreviousData,
  })
  const { groups = [], pagination } = list.data ?? {}
  // The last group of a page may have been revoked on it.
  if (pagination && !list.isPlaceholderData && page > pagination.total_pages) setPage(pagination.total_pages)

  return {
    groups,
    pagination: pagination ?? { page: 1, limit: DEVICE_SESSIONS_PAGE_SIZE, total: 0, total_pages: 1 },
    page,
    setPage,
    isLoading: list.isLoading,
    isFailed: list.isError && !list.data,
    retry: () => void list.refetch(),
    revoke: useRevocation((id: string) => call(devices.endOne, { params: { id } }), '会话已撤销', '撤销会话'),
    revokeGroup: useRevocation(
      (ids: string[]) => call(devices.endSeveral, { body: { ids } }),
      '设备会话已撤销',
      '撤销设备会话',
    ),
    revokeAll: useRevocation(
      () => call(devices.endOthers, { body: { refresh_token: getTokens().refresh ?? undefined } }),
      '已退出其他所有设备',
      '退出其他设备',
    ),
  }
}
