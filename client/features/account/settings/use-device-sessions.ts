import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { getTokens } from '#client/core/request/tokens.ts'
import { devicesApi } from '#domain/account/api.ts'

export const DEVICE_SESSIONS_PAGE_SIZE = 10
const family = 'profile-sessions'
const refreshes = [family, 'security-events']

export function useDeviceSessions() {
  const [page, setPage] = useState(1)
  const list = useQuery({
    queryKey: [family, page],
    queryFn: ({ signal }) => call(devicesApi.list, { query: { page, limit: DEVICE_SESSIONS_PAGE_SIZE }, signal }),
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
    revoke: useWrite(devicesApi.endOne, { action: '撤销会话', done: '会话已撤销', refreshes }),
    revokeGroup: useWrite(devicesApi.endSeveral, {
      action: '撤销设备会话',
      done: '设备会话已撤销',
      refreshes,
      recordOf: ({ body }) => body.ids.join(),
    }),
    revokeAll: useWork(
      () => call(devicesApi.endOthers, { body: { refresh_token: getTokens().refresh ?? undefined } }),
      {
        action: '退出其他设备',
        done: '已退出其他所有设备',
        refreshes,
      },
    ),
  }
}
